import { queryOptions, useQuery } from '@tanstack/react-query'
import { keepPrevious } from '#client/core/query/client.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { type AccountBalance, reports } from '#domain/ledgers/api.ts'
import { toCents } from '#domain/money.ts'

export type BalanceQuery = NonNullable<CallInput<typeof reports.accountBalances>['query']>

const accountBalancesQuery = (workspaceId: string, query: BalanceQuery) =>
  queryOptions({
    queryKey: ['account-balances', workspaceId, query],
    queryFn: ({ signal }) => call(reports.accountBalances, { query, signal }),
    enabled: workspaceId !== '',
    placeholderData: keepPrevious,
  })

const hasMoved = ({ total_debit, total_credit, balance }: AccountBalance): boolean =>
  [total_debit, total_credit, balance].some((amount) => toCents(amount) !== 0n)

/** The accounts that moved in the range or hold something at its end. */
export const useAccountBalances = (query: BalanceQuery) =>
  useQuery({ ...accountBalancesQuery(useWorkspaceId(), query), select: (rows) => rows.filter(hasMoved) })
