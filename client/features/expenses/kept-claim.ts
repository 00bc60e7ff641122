import { useEffect, useId, useRef, useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { useKeptDraft } from '#client/shell/use-kept-draft.ts'
import { failureFrom } from '#domain/failures.ts'
import { isRecord, recordOf } from '#domain/records.ts'
import { type DraftClaimItem, isBlankLine, newDraftClaimItem } from './draft-items.ts'

export const emptyHead = { title: '', department: '', description: '' }

/** A new claim while it is written. */
export interface WrittenClaim {
  head: typeof emptyHead
  items: DraftClaimItem[]
  /** The line that a phone has open, which becomes one of the others only when it is saved. */
  opened?: DraftClaimItem | undefined
}

const lineFrom = (kept: unknown): DraftClaimItem => ({ ...newDraftClaimItem(''), ...recordOf(kept) })

function claimFrom(content: unknown): WrittenClaim | undefined {
  const { head, items, opened } = recordOf(content)
  if (!Array.isArray(items)) return undefined
  return {
    head: { ...emptyHead, ...recordOf(head) },
    items: items.map(lineFrom),
    opened: isRecord(opened) ? lineFrom(opened) : undefined,
  }
}

/** Puts a line in its place among the others, a new one at their end. */
export const withLine = (items: readonly DraftClaimItem[], line: DraftClaimItem): DraftClaimItem[] =>
  items.some(({ key }) => key === line.key)
    ? items.map((other) => (other.key === line.key ? line : other))
    : [...items, line]

export const isTouched = ({ head, items, opened }: WrittenClaim): boolean =>
  Object.values(head).some((text) => text.trim() !== '') ||
  [...items, ...(opened ? [opened] : [])].some((line) => !isBlankLine(line))

/** Which of the two forms has written last. */
let lastForm = ''

/**
 * The phone's form and that of the page write on one draft. Whichever comes to the front after the other was used begins
 * anew with what that has left, and so does one whose claim is saved: draw it with `turn` as its key.
 */
export function useClaimTurn(isInFront: boolean) {
  const form = useId()
  const [turn, setTurn] = useState(0)
  const beginAnew = () => setTurn((number) => number + 1)
  useEffect(() => {
    if (!isInFront || !lastForm || lastForm === form) return
    lastForm = form
    setTurn((number) => number + 1)
  }, [isInFront, form])
  return { form, turn, beginAnew }
}

/** The new claim that somebody is writing; it outlives its page until it is saved or given up. */
export function useKeptClaim(form: string, start: (found: WrittenClaim | undefined) => WrittenClaim) {
  const { found, key, renewKey, keep, drop } = useKeptDraft({ address: '/expense-claims/create', read: claimFrom })
  const [claim, setClaim] = useState(() => start(found))
  const written = useRef({ claim, key })
  useEffect(() => {
    // A page that comes back to the front hasn't changed anything.
    if (written.current.claim === claim && written.current.key === key) return
    written.current = { claim, key }
    if (isTouched(claim)) {
      lastForm = form
      keep(claim)
    } else if (!lastForm || lastForm === form) drop()
  })
  return {
    claim,
    setClaim,
    drop,
    /** Under the draft's key a claim is made once, however often it is sent. */
    headers: { 'idempotency-key': key },
    /** Answers whether it has told the user why the claim wasn't saved. */
    tellFailure(error: unknown): boolean {
      if (failureFrom(error).code !== 'IDEMPOTENCY_KEY_REUSED') return false
      renewKey()
      showWarning('上次提交的报销单已经保存', { description: '请先在列表中核对。如果这是另一张报销单，请再次保存。' })
      return true
    },
  }
}
export type KeptClaim = ReturnType<typeof useKeptClaim>
