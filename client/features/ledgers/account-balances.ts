import { useRead } from '#client/core/query/use-read.ts'
import type { CallInput } from '#client/core/request/call.ts'
import { type AccountBalance, reports } from '#domain/ledgers/api.ts'
import { toCents } from '#domain/money.ts'

const hasMoved = ({ total_debit, total_credit, balance }: AccountBalance): boolean =>
  [total_debit, total_credit, balance].some((amount) => toCents(amount) !== 0n)

/** The accounts that moved in the range or hold something at its end. */
export function useAccountBalances(query: CallInput<typeof reports.accountBalances>['query']) {
  const list = useRead('account-balances', reports.accountBalances, { query })
  return { ...list, data: list.data?.filter(hasMoved) }
}
