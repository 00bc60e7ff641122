import { useMutation, useQuery } from '@tanstack/react-query'
import { invalidateBooks } from '#client/core/books.ts'
import { reportError } from '#client/core/errors/report.ts'
import { call } from '#client/core/request/call.ts'
import { useAccountingPeriods } from '#client/core/workspace/accounting-periods.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { openingBalances } from '#domain/ledgers/api.ts'
import type { OpeningRow } from '#domain/ledgers/opening.ts'
import { toDecimal } from '#domain/money.ts'

/** The period in which the books begin; null while there is none. */
export function useFirstPeriod() {
  const periods = useAccountingPeriods(useWorkspaceId())
  return { ...periods, data: periods.data && (periods.data[0] ?? null) }
}

export function useOpeningBalances(periodId: string) {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: ['opening_balances', workspaceId, periodId],
    queryFn: ({ signal }) => call(openingBalances.list, { query: { period_id: periodId }, signal }),
    enabled: workspaceId !== '' && periodId !== '',
  })
}

export function useValidateOpeningBalances(periodId: string) {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: ['validate_trial_balance', workspaceId, periodId],
    queryFn: ({ signal }) => call(openingBalances.validate, { body: { p_period_id: periodId }, signal }),
    enabled: workspaceId !== '' && periodId !== '',
  })
}

export const useSaveOpeningBalances = (periodId: string) =>
  useMutation({
    mutationFn: (rows: readonly OpeningRow[]) => {
      const balances = rows.map(({ accountId, debit, credit }) => ({
        account_id: accountId,
        opening_debit: toDecimal(debit),
        opening_credit: toDecimal(credit),
      }))
      return call(openingBalances.save, { body: { period_id: periodId, balances } })
    },
    onSuccess: () => {
      toast('期初余额保存成功', { variant: 'success' })
      return invalidateBooks()
    },
    onError: (error) => reportError(error, { action: '保存期初余额' }),
  })

export const useInitializeZeroOpeningBalances = (periodId: string) =>
  useMutation({
    mutationFn: () => call(openingBalances.zero, { body: { period_id: periodId } }),
    onSuccess: () => {
      toast('已将所有科目期初余额初始化为零', { variant: 'success' })
      return invalidateBooks()
    },
    onError: (error) => reportError(error, { action: '初始化期初余额' }),
  })
