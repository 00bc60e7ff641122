import { useInfiniteQuery, useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { invoiceFamilies } from '#client/core/books.ts'
import { forgetPrevious, keepPrevious } from '#client/core/query/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { detailFetchOptions, detailQueryRetryOptions } from '#client/core/request/detail-query.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { businessVatInvoices } from '#domain/banking/invoices/api.ts'
import type { BusinessVatInvoice } from '#domain/banking/invoices/invoice.ts'

export type InvoiceQuery = Omit<NonNullable<CallInput<typeof businessVatInvoices.list>['query']>, 'limit' | 'offset'>

const pageSize = 50

/** An invoice that was entered meanwhile moves the others down, so one may come twice. */
const withoutRepeats = (invoices: BusinessVatInvoice[]) => [
  ...new Map(invoices.map((invoice) => [invoice.id, invoice])).values(),
]

/** The invoices that fit, fifty more each time that the end comes into view. */
export function useBusinessVatInvoices(query: InvoiceQuery = {}) {
  const workspaceId = useWorkspaceId()
  const list = useInfiniteQuery({
    queryKey: ['business-vat-invoices', workspaceId, query, 'pages'],
    queryFn: ({ pageParam, signal }) =>
      call(businessVatInvoices.list, { query: { ...query, limit: pageSize, offset: pageParam }, signal }),
    initialPageParam: 0,
    getNextPageParam: ({ items, total }, _, offset) =>
      items.length > 0 && offset + items.length < total ? offset + items.length : undefined,
    enabled: workspaceId !== '',
    placeholderData: keepPrevious,
  })
  const pages = list.data?.pages
  return {
    data: useMemo(() => pages && withoutRepeats(pages.flatMap(({ items }) => items)), [pages]),
    total: pages?.at(-1)?.total,
    error: list.error,
    refetch: list.refetch,
    hasMore: list.hasNextPage,
    hasFailedBelow: list.isFetchNextPageError,
    isReading: list.isFetching,
    /** Waits while the pages at hand are read anew, which it would break off. */
    loadMore: () => {
      if (!list.isFetching) void list.fetchNextPage()
    },
  }
}

export function useBusinessVatInvoice(id: string | undefined) {
  const workspaceId = useWorkspaceId()
  const query = useQuery({
    queryKey: ['business-vat-invoice', workspaceId, id],
    queryFn: ({ signal }) => call(businessVatInvoices.one, { params: { id: id ?? '' }, signal, ...detailFetchOptions }),
    enabled: workspaceId !== '' && !!id,
    ...detailQueryRetryOptions,
  })
  return {
    ...query,
    workspaceId: workspaceId || null,
    requestPath: id ? `/api/business-vat-invoices/${id}` : null,
    isDisabled: !id || !workspaceId,
  }
}

export const useCreateBusinessVatInvoice = () =>
  useWrite(businessVatInvoices.create, {
    action: '创建发票记录',
    done: '发票记录已创建',
    refreshes: invoiceFamilies,
  })

export const useBusinessVatInvoiceStatistics = (range: { date_from?: string; date_to?: string } = {}) =>
  useRead('business-vat-invoice-statistics', businessVatInvoices.statistics, { query: range }, forgetPrevious)
