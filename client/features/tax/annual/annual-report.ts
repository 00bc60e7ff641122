/*
 * Reads the annual report of one year and provides what can be done with it: saving a workbook,
 * saving the data as JSON and asking for an analysis. Both files are named after the current
 * workspace and the report's year. An analysis is not stored here but handed to the caller's
 * callback together with the year it was asked for. Failures of the workbook and the analysis
 * share one way of being told, a toast.
 */
import { downloadBlob } from '#client/core/files/download.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { ownWords } from '#domain/failures.ts'
import { type TaxAnnualReport, taxAnnualReportApi } from '#domain/tax/annual/api.ts'
import { saveAnnualWorkbook } from '../returns/workbook.ts'

/** One year's figures under another year's title would be wrong. */
export const useTaxAnnualReport = (year: number) =>
  useRead('tax-annual-report', taxAnnualReportApi.one, { query: { year } }, { placeholderData: undefined })

/**
 * Takes the title first and gives back the handler, so it serves both as a write's `tellFailure`
 * option and as a direct call with an error in hand. The constant `true` says that the failure has
 * been told.
 */
export const tellFailure = (title: string) => (error: unknown) => {
  toast(title, { variant: 'error', description: ownWords(error, '请稍后重试') })
  return true
}

/**
 * `||` also catches an empty name, which would otherwise leave a hole in the file names, as in
 * `企业所得税年报--2025年度.json`.
 */
const useCompanyName = (): string => useWorkspace().currentWorkspace?.name || '工作区'

export function useAnnualFiles() {
  const company = useCompanyName()
  // Just the year goes to the workbook's maker; the figures of the report in hand are not passed
  // on. The JSON file, by contrast, is written from that very report.
  const workbook = useWork(
    ({ year }: TaxAnnualReport) => saveAnnualWorkbook(year, `企业所得税年度纳税申报表-${company}-${year}.xlsx`),
    {
      action: '下载申报表',
      done: '下载成功',
      more: '已按税局官方模板生成 16 张表的年度申报表',
      tellFailure: tellFailure('下载失败'),
    },
  )
  function saveData(report: TaxAnnualReport) {
    const type = 'application/json;charset=utf-8'
    // Indented by two spaces so that people can read it too. No request is made: what is saved is
    // exactly the report passed in.
    const data = new Blob([JSON.stringify(report, null, 2)], { type })
    downloadBlob(data, `企业所得税年报-${company}-${report.year}年度.json`)
    toast('下载成功', { variant: 'success', description: '税务年报数据已保存（JSON格式）' })
  }
  return { workbook, saveData }
}

/**
 * The year travels with the text so that a preview can tell whether the analysis belongs to the
 * report it is showing.
 */
export interface HeldAnalysis {
  year: number
  text: string
  isByModel: boolean
}

export const useAnnualAnalysis = (onAnalysis: (analysis: HeldAnalysis) => void) =>
  useWrite(taxAnnualReportApi.analyse, {
    action: 'AI 分析',
    done: 'AI 分析完成',
    more: '已生成纳税调整建议和风险提示',
    // The year is taken from the request, not from the answer or the current choice, since another
    // year may have been chosen while the analysis was being made. Any `generated_by` other than
    // `rules` counts as a model's work.
    onDone: ({ analysis, generated_by }, { body }) =>
      onAnalysis({ year: Number(body.year), text: analysis, isByModel: generated_by !== 'rules' }),
    tellFailure: tellFailure('AI 分析失败'),
  })
