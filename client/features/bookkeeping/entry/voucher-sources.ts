import { useQuery } from '@tanstack/react-query'
import { useRead } from '#client/core/query/use-read.ts'
import { call } from '#client/core/request/call.ts'
import { detailFetchOptions, detailQueryRetryOptions } from '#client/core/request/detail-query.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { businessVatInvoices } from '#domain/banking/invoices/api.ts'
import { bankTransactions } from '#domain/banking/lines/api.ts'

export function useBankTransaction(id: string | null) {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: ['bank-transaction', workspaceId, id],
    queryFn: ({ signal }) => call(bankTransactions.one, { params: { id: id ?? '' }, signal, ...detailFetchOptions }),
    enabled: workspaceId !== '' && !!id,
    ...detailQueryRetryOptions,
  })
}

/** The invoices that a voucher can be linked to. */
export const useLinkableInvoices = () =>
  useRead('business-vat-invoices', businessVatInvoices.list, { query: { status: 'normal', limit: 200 } })
