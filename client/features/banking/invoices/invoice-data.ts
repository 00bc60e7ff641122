/*
 * Connects the VAT invoice API to the client's cached reads and writes. Lists, single invoices and
 * statistics are read through hooks with cache names of their own, and both writes refresh
 * `invoiceFamilies`.
 */
import { useQuery } from '@tanstack/react-query'
import { invoiceFamilies } from '#client/core/books.ts'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { usePages } from '#client/core/query/use-pages.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { detailFetchOptions, detailQueryRetryOptions } from '#client/core/request/detail-query.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'

/**
 * The paging fields are taken out because `usePages` deals with them, not the caller.
 */
export type InvoiceQuery = Omit<NonNullable<CallInput<typeof businessVatInvoicesApi.list>['query']>, 'limit' | 'offset'>

/** The invoices that fit, the newest first. */
export const useBusinessVatInvoices = (query: InvoiceQuery = {}) =>
  usePages('business-vat-invoices', query, async ({ signal, ...place }) => {
    // `place` is spread last, so its values win over fields of the same name in `query`.
    const { items: rows, total } = await call(businessVatInvoicesApi.list, { query: { ...query, ...place }, signal })
    return { rows, total }
  })

export function useBusinessVatInvoice(id: string | undefined) {
  const workspaceId = useWorkspaceId()
  const query = useQuery({
    queryKey: ['business-vat-invoice', workspaceId, id],
    // The empty id only satisfies the type, as `enabled` keeps the query from starting by itself
    // without one.
    queryFn: ({ signal }) =>
      call(businessVatInvoicesApi.one, { params: { id: id ?? '' }, signal, ...detailFetchOptions }),
    enabled: workspaceId !== '' && !!id,
    ...detailQueryRetryOptions,
  })
  // A disabled query without data looks as if it were still loading; `isDisabled` lets the caller
  // tell the two apart.
  return {
    ...query,
    workspaceId: workspaceId || null,
    requestPath: id ? `/api/business-vat-invoices/${id}` : null,
    isDisabled: !id || !workspaceId,
  }
}

export const useCreateBusinessVatInvoice = () =>
  useWrite(businessVatInvoicesApi.create, {
    action: '创建发票记录',
    done: '发票记录已创建',
    refreshes: invoiceFamilies,
  })

export const useChangeBusinessVatInvoice = () =>
  useWrite(businessVatInvoicesApi.update, { action: '更正发票', done: '发票已更正', refreshes: invoiceFamilies })

export const useBusinessVatInvoiceStatistics = (range: { date_from?: string; date_to?: string } = {}) =>
  useRead('business-vat-invoice-statistics', businessVatInvoicesApi.statistics, { query: range }, forgetPrevious)
