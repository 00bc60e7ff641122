/*
 * Keeps a voucher that is being typed as React state and returns it with the functions that change
 * it. Each change builds on the present state, so several in one event add up. Lines are found by
 * ids from a counter that only goes up, so a removed line's id isn't given out again.
 */
import { useRef, useState } from 'react'
import { isBlankEntryLine, type TypedLine } from '#domain/bookkeeping/vouchers.ts'

export interface ManualEntryLine extends TypedLine {
  /** Only to tell the lines of the form apart. */
  id: string
  description: string
}

export interface ManualEntry {
  date: string
  description: string
  lines: ManualEntryLine[]
}

export type LineField = keyof Omit<ManualEntryLine, 'id'>

/** What a person types into a voucher, until it is saved. */
export function useManualEntry(today: string) {
  const count = useRef(0)
  const blankLine = (): ManualEntryLine => {
    count.current += 1
    return { id: `line-${count.current}`, account_id: '', description: '', debit_amount: '', credit_amount: '' }
  }
  const [entry, setEntry] = useState<ManualEntry>(() => ({
    date: today,
    description: '',
    lines: [blankLine(), blankLine()],
  }))

  return {
    entry,
    isTouched: entry.description.trim() !== '' || entry.lines.some((line) => !isBlankEntryLine(line)),
    setDate: (date: string) => setEntry((present) => ({ ...present, date })),
    setDescription: (description: string) => setEntry((present) => ({ ...present, description })),
    addLine: () => {
      // Made outside the updater, which React may run twice in strict mode, because blankLine
      // moves the counter.
      const line = blankLine()
      setEntry((present) => ({ ...present, lines: [...present.lines, line] }))
    },
    // The limit is checked inside the updater: two removals in one event take three lines down to
    // two, not one.
    removeLine: (id: string) =>
      setEntry((present) =>
        present.lines.length <= 2 ? present : { ...present, lines: present.lines.filter((line) => line.id !== id) },
      ),
    updateLine: (id: string, field: LineField, value: string) =>
      setEntry((present) => ({
        ...present,
        lines: present.lines.map((line) => (line.id === id ? { ...line, [field]: value } : line)),
      })),
  }
}
