import { useQuery } from '@tanstack/react-query'
import { call } from '#client/core/request/call.ts'
import { detailFetchOptions, detailQueryRetryOptions } from '#client/core/request/detail-query.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { bankTransactions, businessVatInvoices } from '#domain/banking/api.ts'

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
export function useLinkableInvoices() {
  const workspaceId = useWorkspaceId()
  const filter = { status: 'normal', limit: 200 } as const
  return useQuery({
    queryKey: ['business-vat-invoices', workspaceId, filter],
    queryFn: ({ signal }) => call(businessVatInvoices.list, { query: filter, signal }),
    enabled: workspaceId !== '',
  })
}
