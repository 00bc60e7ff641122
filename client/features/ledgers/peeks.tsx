import type { ReactNode } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { type FinancePeek, useFinancePeek } from './peek.ts'

const FinancePeekDrawer = lazyPart(async () => (await import('./peek-drawer.tsx')).FinancePeekDrawer)

interface Peeks {
  openPeek: (peek: FinancePeek) => void
  /** Missing for who may not see vouchers. */
  onOpenEntry: ((entryId: string) => void) | undefined
  /** To be drawn anywhere in the page. */
  drawer: ReactNode
}

/**
 * Lets a page open what is behind its lines over itself. Whatever is then shown in the drawer takes one step of the
 * browser's history, so Back closes it.
 */
export function usePeeks(days: Asked<DateRange>): Peeks {
  const { peek, openPeek, closePeek } = useFinancePeek()
  const maySeeVouchers = usePermissions().may(journalEntriesApi.one)
  const move = (peek: FinancePeek) => openPeek(peek, { replace: true })
  const entryBy = (open: (peek: FinancePeek) => void) =>
    maySeeVouchers ? (id: string) => open({ kind: 'entry', id }) : undefined
  return {
    openPeek,
    onOpenEntry: entryBy(openPeek),
    drawer: peek && (
      <FinancePeekDrawer peek={peek} days={days} onClose={closePeek} onMove={move} onOpenEntry={entryBy(move)} />
    ),
  }
}
