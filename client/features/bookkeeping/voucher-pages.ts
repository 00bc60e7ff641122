import { type UseQueryResult, useQueries, useQuery } from '@tanstack/react-query'
import { useCallback, useRef, useState } from 'react'
import { reading } from '#client/core/query/use-read.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { type JournalEntry, type JournalEntryList, journalEntriesApi } from '#domain/bookkeeping/api.ts'

type Filters = Omit<
  NonNullable<CallInput<typeof journalEntriesApi.list>['query']>,
  'page' | 'page_size' | 'after' | 'until'
>

const pageSize = 100
/** A page keeps its place in the list; what is entered there later makes it longer. */
const mostOnPage = 1000

/** How many vouchers there are in each status, whatever is searched among them. */
export const useVoucherCounts = ({ start_date, end_date }: Filters) =>
  useQuery({
    ...reading('journal-entries', journalEntriesApi.list, useWorkspaceId(), {
      query: { start_date, end_date, page_size: 0 },
    }),
    select: (list: JournalEntryList) => list.status_counts,
  })

interface Page {
  /** Where it begins: after this voucher, or at the top. */
  after?: string
  /** Where the next one begins, once that is known. */
  until?: string
}
const top: Page[] = [{}]

/** Made anew only when an answer has changed: a drawing while one scrolls must not cost a new list. */
const together = (pages: UseQueryResult<JournalEntryList>[]) => ({
  pages,
  entries: pages.flatMap(({ data }) => data?.entries ?? []),
  lengths: pages.map(({ data }) => data?.entries.length ?? 0),
})

/** A page that no longer reaches the next one, because so much was entered there, becomes two. */
function partOvergrown(bounds: Page[], pages: UseQueryResult<JournalEntryList>[]): Page[] | undefined {
  for (const [index, { after, until }] of bounds.entries()) {
    const end = pages[index]?.data?.next
    if (until && end && end > until) return bounds.toSpliced(index, 1, { after, until: end }, { after: end, until })
  }
  return undefined
}

/** On which page a row stands. */
function pageOf(row: number, lengths: readonly number[]): number {
  let passed = 0
  const page = lengths.findIndex((length) => {
    passed += length
    return row < passed
  })
  return page === -1 ? lengths.length - 1 : page
}

/**
 * The vouchers that fit, page by page as they are scrolled to. After a change only the pages in sight are read again,
 * each within its bounds, so that no voucher is missing or stands twice where pages meet.
 */
export function useVoucherPages(filters: Filters) {
  const workspaceId = useWorkspaceId()
  const list = JSON.stringify([workspaceId, filters])
  const [loaded, setLoaded] = useState({ list, bounds: top })
  const bounds = loaded.list === list ? loaded.bounds : top
  const [sight, setSight] = useState({ first: 0, last: 0 })
  const { pages, entries, lengths } = useQueries({
    queries: bounds.map(({ after, until }, index) => ({
      queryKey: ['journal-entries', workspaceId, filters, after ?? 'top'],
      queryFn: ({ signal }: { signal: AbortSignal }) => {
        const end = until ? { until, page_size: mostOnPage } : { page_size: pageSize }
        return call(journalEntriesApi.list, { query: { ...filters, after, ...end }, signal })
      },
      enabled: ({ state }: { state: { data: unknown } }) =>
        workspaceId !== '' &&
        (!state.data || index === bounds.length - 1 || (index >= sight.first && index <= sight.last)),
    })),
    combine: together,
  })
  const parted = partOvergrown(bounds, pages)
  if (parted) setLoaded({ list, bounds: parted })

  const [first, last] = [pages[0], pages.at(-1)]

  // While the first page of another search loads, the vouchers of the last one stay on the screen.
  const shown = useRef<{ workspaceId: string; entries: JournalEntry[] }>({ workspaceId, entries })
  if (first?.data) shown.current = { workspaceId, entries }
  const previous = shown.current.workspaceId === workspaceId ? shown.current.entries : []

  const next = last?.data?.next
  const loadMore = () => {
    if (!next) return
    const closed = bounds.map((page, index) => (index === bounds.length - 1 ? { ...page, until: next } : page))
    setLoaded({ list, bounds: [...closed, { after: next }] })
  }
  const showRows = useCallback(
    (from: number, to: number) => {
      const seen = { first: pageOf(from, lengths), last: pageOf(to, lengths) }
      setSight((now) => (now.first === seen.first && now.last === seen.last ? now : seen))
    },
    [lengths],
  )
  return {
    /** Undefined until the very first answer has come. */
    data: first?.data ? entries : previous.length > 0 && !first?.error ? previous : undefined,
    /** Of all that fit but for the search, once they have come. */
    totals: first?.data && { count: first.data.total, ...first.data.sums },
    error: first?.error ?? null,
    refetch: () => Promise.all(pages.map((page) => page.refetch())),
    hasMore: Boolean(next) || (pages.length > 1 && !last?.data),
    hasFailedBelow: pages.length > 1 && last?.isError === true,
    loadMore,
    showRows,
  }
}
