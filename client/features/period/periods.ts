import { queryOptions, useQuery } from '@tanstack/react-query'
import { bookFamilies } from '#client/core/books.ts'
import { queryClient } from '#client/core/cache/client.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { toast } from '#client/ui/toaster.tsx'
import { accountingPeriodsApi } from '#domain/period/api.ts'
import { periodsOfYear } from '#domain/period/periods.ts'

const accountingPeriodsQuery = (workspace_id: string) =>
  queryOptions({
    queryKey: ['accounting_periods', workspace_id],
    queryFn: ({ signal }) => call(accountingPeriodsApi.list, { query: { workspace_id }, signal }),
    enabled: workspace_id !== '',
  })

/** In the order of their days, the shorter first. */
export const useAccountingPeriods = (workspaceId: string) => useQuery(accountingPeriodsQuery(workspaceId))

/** The smallest open period around today, or null where none is open. */
export function useCurrentOpenPeriod(workspace_id: string) {
  const [year, month] = useToday().split('-').map(Number)
  return useQuery({
    queryKey: ['current_open_period', workspace_id, year, month],
    queryFn: async ({ signal }) => {
      const open = await call(accountingPeriodsApi.list, {
        query: { workspace_id, year, month, status: 'open' },
        signal,
      })
      return open[0] ?? null
    },
    enabled: workspace_id !== '',
  })
}

/** For every write that changes periods: with them changes what the books take, and what keeps one from being closed. */
export const periodFamilies = ['accounting_periods', 'current_open_period', ...bookFamilies]

interface YearToOpen {
  workspaceId: string
  year: number
  taxpayerType: string | null
}

export function useInitializeYearPeriods() {
  const today = useToday()
  return useWork(
    ({ workspaceId, year, taxpayerType }: YearToOpen) =>
      call(accountingPeriodsApi.createYear, {
        headers: { 'x-workspace-id': workspaceId },
        body: { periods: periodsOfYear(year, taxpayerType, today) },
      }),
    {
      action: '初始化期间',
      done: ({ length }) => (length > 0 ? `已成功创建${length}个会计期间和期初余额` : undefined),
      onDone: ({ length }) => length === 0 && toast('所有期间已存在,无需重复初始化'),
      refreshes: periodFamilies,
    },
  )
}

/** The periods that this page's user has closed or opened again, until a page has gone on with it. */
const ownSteps = { close: new Set<string>(), reopen: new Set<string>() }

/** Whether it is by their own act that somebody has `next` to close in place of `shown`. */
export const isOwnTurn = (shown: string, next: string | undefined): boolean =>
  ownSteps.close.has(shown) || (next !== undefined && ownSteps.reopen.has(next))

export function forgetOwnSteps(): void {
  for (const periods of Object.values(ownSteps)) periods.clear()
}

const steps = {
  close: { endpoint: accountingPeriodsApi.close, status: 'closed', action: '结账', done: '期间已成功结账' },
  reopen: { endpoint: accountingPeriodsApi.reopen, status: 'open', action: '重新开启期间', done: '期间已重新开启' },
} as const

export function usePeriodStep(step: keyof typeof steps) {
  const { endpoint, status, action, done } = steps[step]
  return useWrite(endpoint, {
    action,
    done,
    more: (answer) =>
      'reopened' in answer && answer.reopened.length > 1
        ? `共 ${answer.reopened.length} 个期间：${answer.reopened.join('、')}`
        : undefined,
    recordOf: ({ body }) => body.p_period_id,
    onDone: (_, { body }) => {
      ownSteps[step].add(body.p_period_id)
      queryClient.setQueryData(accountingPeriodsQuery(body.p_workspace_id ?? '').queryKey, (list) =>
        list?.map((period) => (period.id === body.p_period_id ? { ...period, status } : period)),
      )
    },
    refreshes: periodFamilies,
    isStep: true,
  })
}

export const useBatchReopenPeriodsFrom = () =>
  useWrite(accountingPeriodsApi.reopenFrom, {
    action: '批量重新开启期间',
    done: ({ reopened_count }) => `已批量重新开启 ${reopened_count} 个会计期间，请从最早期间开始逐期更正`,
    onDone: (_, { body }) => ownSteps.reopen.add(body.p_from_period_id),
    refreshes: periodFamilies,
  })
