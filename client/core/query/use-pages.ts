import { useInfiniteQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { keepPrevious } from '../cache/client.ts'
import { useWorkspaceId } from '../workspace/workspace-provider.tsx'

interface Place {
  limit: number
  offset: number
  signal: AbortSignal
}

const pageSize = 50

/** What was entered meanwhile moves the others down, so one may come twice. */
const withoutRepeats = <Row extends { id: string }>(rows: readonly Row[]): Row[] => [
  ...new Map(rows.map((row) => [row.id, row])).values(),
]

/** The rows of a long list that fit a query, fifty more each time that the end comes into view. */
export function usePages<Row extends { id: string }>(
  family: string,
  query: object,
  read: (place: Place) => Promise<{ rows: Row[]; total: number }>,
) {
  const workspaceId = useWorkspaceId()
  const list = useInfiniteQuery({
    queryKey: [family, workspaceId, query, 'pages'],
    queryFn: ({ pageParam: offset, signal }) => read({ limit: pageSize, offset, signal }),
    initialPageParam: 0,
    getNextPageParam: ({ rows, total }, _, offset) =>
      rows.length > 0 && offset + rows.length < total ? offset + rows.length : undefined,
    enabled: workspaceId !== '',
    placeholderData: keepPrevious,
  })
  const pages = list.data?.pages
  return {
    data: useMemo(() => pages && withoutRepeats(pages.flatMap(({ rows }) => rows)), [pages]),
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
