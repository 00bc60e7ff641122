import { useMutation } from '@tanstack/react-query'
import { invalidateBooks } from '#client/core/books.ts'
import { reportError, showSuccess } from '#client/core/errors/report.ts'
import { queryClient } from '#client/core/query/client.ts'
import { call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { accountingPeriodsQuery } from '#client/core/workspace/accounting-periods.ts'
import { toast } from '#client/ui/toaster.tsx'
import { accountingPeriods } from '#domain/period/api.ts'
import { periodsOfYear } from '#domain/period/periods.ts'

const refresh = (...families: string[]) => {
  for (const family of families) void queryClient.invalidateQueries({ queryKey: [family] })
}

export function useInitializeYearPeriods() {
  const today = useToday()
  return useMutation({
    mutationFn: ({
      workspaceId,
      year,
      taxpayerType,
    }: {
      workspaceId: string
      year: number
      taxpayerType: string | null
    }) =>
      call(accountingPeriods.createYear, {
        headers: { 'x-workspace-id': workspaceId },
        body: { periods: periodsOfYear(year, taxpayerType, today) },
      }),
    onSuccess: (created) => {
      if (created.length > 0) showSuccess(`已成功创建${created.length}个会计期间和期初余额`)
      else toast('所有期间已存在,无需重复初始化')
      refresh('accounting_periods', 'opening_balances', 'check_periods_initialization')
    },
    onError: (error) => reportError(error, { action: '初始化期间' }),
  })
}

const steps = {
  close: { endpoint: accountingPeriods.close, status: 'closed', action: '结账', done: '期间已成功结账' },
  reopen: { endpoint: accountingPeriods.reopen, status: 'open', action: '重新开启期间', done: '期间已重新开启' },
} as const

/** Whatever came of it, the list is read again: somebody else may have moved the period. */
export function usePeriodStep(step: keyof typeof steps) {
  const { endpoint, status, action, done } = steps[step]
  return useMutation({
    mutationFn: ({ workspaceId, periodId }: { workspaceId: string; periodId: string }) =>
      call(endpoint, { body: { p_workspace_id: workspaceId, p_period_id: periodId } }),
    onSuccess: (_, { workspaceId, periodId }) => {
      queryClient.setQueryData(accountingPeriodsQuery(workspaceId).queryKey, (list) =>
        list?.map((period) => (period.id === periodId ? { ...period, status } : period)),
      )
      showSuccess(done)
    },
    onError: (error) => reportError(error, { action }),
    onSettled: () => {
      refresh('accounting_periods', 'period_summary', 'period_can_close', 'current_open_period')
      void invalidateBooks()
    },
  })
}
