import { useQuery } from '@tanstack/react-query'
import { invalidateBooks } from '#client/core/books.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useAccountingPeriods } from '#client/features/period/index.ts'
import { openingBalancesApi } from '#domain/ledgers/api.ts'
import type { OpeningChange, ToldAmounts } from '#domain/ledgers/opening.ts'
import { toCents, toDecimal } from '#domain/money.ts'

/** The period in which the books begin; null while there is none. */
export function useFirstPeriod() {
  const periods = useAccountingPeriods(useWorkspaceId())
  return { ...periods, data: periods.data && (periods.data[0] ?? null) }
}

export const useOpeningBalances = (periodId: string) =>
  useRead('opening_balances', openingBalancesApi.list, { query: { period_id: periodId } }, { enabled: periodId !== '' })

export function useValidateOpeningBalances(periodId: string) {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: ['validate_trial_balance', workspaceId, periodId],
    queryFn: ({ signal }) => call(openingBalancesApi.validate, { body: { p_period_id: periodId }, signal }),
    enabled: workspaceId !== '' && periodId !== '',
  })
}

const payloadOf = ({ debit, credit, yearDebit, yearCredit }: ToldAmounts, hasYear: boolean) => ({
  opening_debit: toDecimal(debit),
  opening_credit: toDecimal(credit),
  ...(hasYear && { ytd_debit: toDecimal(yearDebit ?? 0n), ytd_credit: toDecimal(yearCredit ?? 0n) }),
})

/** Both end only when the stored rows have been read anew, so that no cell shows an old amount in between. */
export const useSaveOpeningBalances = (periodId: string) =>
  useWork(
    async (rows: readonly OpeningChange[]) => {
      const balances = rows.map(({ accountId, seen, ...row }) => {
        // Most books begin with a year, and have nothing to tell of the one before.
        const hasYear = [row, seen].some((amounts) => amounts?.yearDebit || amounts?.yearCredit)
        return { account_id: accountId, ...payloadOf(row, hasYear), seen: seen && payloadOf(seen, hasYear) }
      })
      const answer = await call(openingBalancesApi.save, { body: { period_id: periodId, balances } })
      await invalidateBooks()
      return answer
    },
    {
      action: '保存期初余额',
      done: '期初余额保存成功',
      more: ({ difference }) =>
        toCents(difference) === 0n ? undefined : `借贷相差 ${difference}：调平后才会生成期初凭证，也才能结账`,
      // Also after a refusal, which tells that somebody else has changed them.
      refreshes: ['opening_balances'],
    },
  )

export const useInitializeZeroOpeningBalances = (periodId: string) =>
  useWork(
    async () => {
      await call(openingBalancesApi.zero, { body: { period_id: periodId } })
      await invalidateBooks()
    },
    { action: '初始化期初余额', done: '已将所有科目期初余额初始化为零' },
  )
