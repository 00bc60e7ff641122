import type { ReactNode } from 'react'
import { cn } from './cn.ts'
import { useSplitViewAvailable } from './page-place.tsx'

interface ListBesideDetailProps {
  list: ReactNode
  /** The open record, if there is one. */
  detail: ReactNode
  /** Two lines in the record's place until one is open. */
  hint: readonly [string, string]
}

/** On a tablet a record stands beside its list, each scrolling by itself; on a phone the list waits behind it. */
export function ListBesideDetail({ list, detail, hint }: ListBesideDetailProps) {
  const isSplit = useSplitViewAvailable()
  const empty = (
    <div className="grid h-full place-content-center justify-items-center gap-1 text-center text-sm">
      <p className="font-medium text-base">{hint[0]}</p>
      <p className="text-muted-foreground">{hint[1]}</p>
    </div>
  )
  // The same elements at every width, or a turned tablet would empty the list's search. Behind a record the list keeps
  // its place in the layout, and with it how far it was scrolled.
  return (
    <div className="relative flex h-full">
      <div
        className={cn(
          'overflow-y-auto overscroll-contain',
          isSplit ? 'w-2/5 max-w-100 shrink-0 border-r' : 'absolute inset-0',
          !isSplit && detail && 'invisible',
        )}
      >
        {list}
      </div>
      {(isSplit || detail) && (
        <div className="relative min-w-0 flex-1 overflow-y-auto overscroll-contain">{detail || empty}</div>
      )}
    </div>
  )
}
