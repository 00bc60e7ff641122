import { useMemo, useState } from 'react'
import { type JournalEntry, voucherPlace } from '#domain/bookkeeping/api.ts'

const none: readonly JournalEntry[] = []

interface Taken {
  /** The list in which they were ticked. */
  list: string
  vouchers: readonly JournalEntry[]
}

/**
 * A batch step takes vouchers out of a list of drafts. Those that are still ticked stay in it all the same, so that the
 * next step needs no new choice; `keepOnly` lets go of the others.
 */
export function useTakenOn(entries: readonly JournalEntry[], list: string) {
  const [taken, setTaken] = useState<Taken>({ list, vouchers: [] })
  const vouchers = taken.list === list ? taken.vouchers : none
  const shown = useMemo(() => {
    const listed = new Set(entries.map(({ id }) => id))
    const missing = vouchers.filter(({ id }) => !listed.has(id))
    if (missing.length === 0) return entries
    return [...entries, ...missing].sort((one, other) => (voucherPlace(one) < voucherPlace(other) ? 1 : -1))
  }, [entries, vouchers])
  return {
    shown,
    take: (voucher: JournalEntry) =>
      setTaken((last) => ({
        list,
        vouchers: [...(last.list === list ? last.vouchers : none).filter(({ id }) => id !== voucher.id), voucher],
      })),
    keepOnly: (ticked: ReadonlySet<string>) => {
      if (vouchers.some(({ id }) => !ticked.has(id)))
        setTaken({ list, vouchers: vouchers.filter(({ id }) => ticked.has(id)) })
    },
  }
}
