/*
 * Reads what a voucher can be made from or tied to: a bank transaction, the vouchers that may have
 * booked it already, and the invoices to link. The first two hooks wait until they are given a
 * transaction.
 */
import { useQuery } from '@tanstack/react-query'
import { useRead } from '#client/core/query/use-read.ts'
import { call } from '#client/core/request/call.ts'
import { detailFetchOptions, detailQueryRetryOptions } from '#client/core/request/detail-query.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import { type BankTransaction, bankTransactionsApi } from '#domain/banking/lines/api.ts'
import { reconciliationMatchesApi } from '#domain/banking/matching/api.ts'

export function useBankTransaction(id: string | null) {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: ['bank-transaction', workspaceId, id],
    // The empty string only satisfies the type, since `enabled` holds the query back while there
    // is no id.
    queryFn: ({ signal }) => call(bankTransactionsApi.one, { params: { id: id ?? '' }, signal, ...detailFetchOptions }),
    enabled: workspaceId !== '' && !!id,
    ...detailQueryRetryOptions,
  })
}

/** The voucher that has probably booked a bank line already, or else one that waits and is about to. */
export function useBookedBefore(line: BankTransaction | undefined) {
  // One candidate is enough, as only the first is looked at below.
  const query = { bank_account_id: line?.bank_account_id ?? '', bank_transaction_id: line?.id, limit: 1 }
  const { data } = useRead(
    'reconciliation-matches',
    reconciliationMatchesApi.candidates,
    { query },
    { enabled: !!line },
  )
  const [first] = data?.entries ?? []
  // A likely match goes before a waiting voucher. A first candidate that isn't likely is passed
  // over, and `waiting` is undefined until the answer is there.
  return first?.is_likely ? { booked: first } : { waiting: data?.waiting }
}

/** The invoices that a voucher can be linked to. */
export const useLinkableInvoices = () =>
  useRead('business-vat-invoices', businessVatInvoicesApi.list, { query: { status: 'normal', limit: 200 } })
