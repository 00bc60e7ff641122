import type { ReactNode } from 'react'
import { Card } from '#client/ui/card.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { MoreBelow } from '#client/ui/more-below.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'

interface PagedCardProps<Row> {
  /** As `usePages` gives it. */
  list: Asked<readonly Row[]> & {
    hasMore: boolean
    hasFailedBelow: boolean
    isReading?: boolean
    loadMore: () => void
  }
  /** What the list holds: "发票". */
  what: string
  failure?: string
  /** Above the rows. */
  head?: ReactNode
  /** In their place while there are none. */
  empty: ReactNode
  className?: string
  children: (rows: readonly Row[]) => ReactNode
}

/** A phone's list of records, which goes on while one scrolls. */
export function PagedCard<Row>({ list, what, failure, head, empty, className, children }: PagedCardProps<Row>) {
  return (
    <Card className={className}>
      {head}
      <ListState list={list} failure={failure} what={what} loading={<Skeleton className="m-3 h-96" />}>
        {(rows) => (
          <>
            {rows.length > 0 ? (
              children(rows)
            ) : (
              <div className="grid justify-items-center gap-1 py-14 text-muted-foreground text-sm">{empty}</div>
            )}
            {list.hasMore && (
              <MoreBelow
                key={`${rows.length} ${list.isReading}`}
                what={what}
                hasFailed={list.hasFailedBelow}
                onReach={list.loadMore}
              />
            )}
          </>
        )}
      </ListState>
    </Card>
  )
}
