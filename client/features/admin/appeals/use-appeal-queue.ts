/*
 * Reads the appeal queue and writes its two kinds of change, a step in status and a final
 * decision. Both writes refresh the family under which the lists are kept, so rows and counts
 * follow.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { type AppealPriority, type AppealStatus, appealQueueApi } from '#domain/governance/appeals.ts'

const family = 'admin-appeals'

interface AppealFilter {
  status?: AppealStatus
  priority?: AppealPriority
  page: number
}

export const useAppealQueue = (query: AppealFilter) => useRead(family, appealQueueApi.list, { query })

export const useChangeAppealStatus = () =>
  useWrite(appealQueueApi.changeStatus, {
    action: '更新申诉状态',
    done: '状态已更新',
    refreshes: [family],
    isStep: true,
  })

export const useResolveAppeal = () =>
  useWrite(appealQueueApi.resolve, { action: '处理申诉', done: '申诉已处理', refreshes: [family] })
