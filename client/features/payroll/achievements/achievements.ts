/*
 * Connects the screens for technology achievement filings to the service. The list is read per
 * achievement type, and creating, deleting or submitting a filing refreshes it through one shared
 * key. The export changes no filing, so it runs as plain work that fetches a file and saves it in
 * the browser.
 */
import { forgetPrevious } from '#client/core/cache/client.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { techAchievementsApi } from '#domain/payroll/achievements/api.ts'
import type { AchievementType } from '#domain/payroll/achievements/inputs.ts'

/**
 * Names the read and is also what the writes refresh; if the two differed, the table would go on
 * showing old rows after a write.
 */
const filings = 'tech-achievements'
const refreshes = [filings]

export const useTechAchievementFilings = (achievement_type: AchievementType) =>
  useRead(filings, techAchievementsApi.list, { query: { achievement_type } }, forgetPrevious)

export const useCreateTechAchievementFiling = () =>
  useWrite(techAchievementsApi.create, { action: '新增备案', done: '创建成功', refreshes })

export const useDeleteTechAchievementFiling = () =>
  useWrite(techAchievementsApi.remove, { action: '删除备案', done: '删除成功', refreshes })

export const useSubmitTechAchievementFiling = () =>
  useWrite(techAchievementsApi.submit, { action: '提交备案', done: '提交备案成功', refreshes })

interface Wanted {
  type: AchievementType
  label: string
  year: number
}

export const useExportTechAchievementFilings = () =>
  useWork(
    async ({ type, label, year }: Wanted) => {
      // The type and the year select the filings, while the label serves for the file name alone:
      // 现金奖励 and 2026 give 现金奖励_2026.xlsx. If the call or the reading of its body fails, the error
      // is thrown before a download starts.
      const answer = await call(techAchievementsApi.export, { query: { achievement_type: type, year } })
      downloadBlob(await answer.blob(), `${label}_${year}.xlsx`)
    },
    { action: '导出备案表', done: '导出成功' },
  )
