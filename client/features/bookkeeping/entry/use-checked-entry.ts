/*
 * Lets a voucher through to `onSave` only when nothing speaks against it, and otherwise tells the
 * form which field to mark. After a refusal the problem is worked out anew on each render, so the
 * message changes or goes while the user types.
 */
import { type RefObject, useId, useState } from 'react'
import { flushSync } from 'react-dom'
import { validateManualEntry } from '#domain/bookkeeping/vouchers.ts'
import { isDay } from '#domain/dates.ts'
import type { ManualEntry } from './manual-entry.ts'

interface Problem {
  at: 'date' | 'description' | 'lines'
  text: string
}

/**
 * Gives one problem at a time: the date first, then the first that validation finds. Whatever
 * isn't about the description is shown at the lines.
 */
function problemOf({ date, description, lines }: ManualEntry): Problem | undefined {
  if (!isDay(date)) return { at: 'date', text: date ? '请选择有效的日期' : '请选择日期' }
  const [problem] = validateManualEntry(description, lines)
  return problem && { at: problem.code === 'DESCRIPTION_REQUIRED' ? 'description' : 'lines', text: problem.message }
}

/** What speaks against saving stands at its field, from the first attempt until it is mended. */
export function useCheckedEntry(form: RefObject<HTMLElement | null>, entry: ManualEntry, onSave: () => void) {
  const messageId = useId()
  const [wasRefused, setRefused] = useState(false)
  const problem = wasRefused ? problemOf(entry) : undefined
  return {
    problem,
    messageId,
    /** For the control of a field. */
    toldAt: (field: Problem['at']) =>
      problem?.at === field ? { 'aria-invalid': true, 'aria-describedby': messageId } : undefined,
    save: () => {
      const found = problemOf(entry)
      // Rendered synchronously, because the search for the field to focus needs `aria-invalid` to
      // be in the DOM already.
      flushSync(() => setRefused(found !== undefined))
      if (!found) return onSave()
      form.current?.querySelector<HTMLElement>('[aria-invalid=true], [data-entry-field]')?.focus()
    },
  }
}
