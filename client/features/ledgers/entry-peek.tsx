import type { ReactNode } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { journalEntries } from '#domain/bookkeeping/api.ts'
import { useFinancePeek } from './peek.ts'

const EntryPeekDrawer = lazyPart(async () => (await import('./entry-peek-drawer.tsx')).EntryPeekDrawer)

/** Lets a page open the vouchers behind its lines over itself: draw the drawer anywhere in it. */
export function useEntryPeek(): { onOpenEntry: ((entryId: string) => void) | undefined; drawer: ReactNode } {
  const { peek, openPeek, closePeek } = useFinancePeek()
  const maySeeVouchers = usePermissions().may(journalEntries.one)
  return {
    onOpenEntry: maySeeVouchers ? (id) => openPeek({ kind: 'entry', id }) : undefined,
    drawer: peek?.kind === 'entry' && <EntryPeekDrawer entryId={peek.id} onClose={closePeek} />,
  }
}
