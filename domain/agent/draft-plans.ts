/*
 * Connects bookkeeping drafts with the plans that book them. `plannedDraft` reads a plan's input
 * into draft and entry ids; `replacesPlan` compares two such readings, and `settleDraft` uses one
 * to spread the plan's output over the draft's entries, as voucher numbers or as issues.
 */
import { isRecord, recordOf } from '../records.ts'
import { applyDraftEvent, type BookkeepingDraftSession, type DraftValidationIssue } from './drafts.ts'
import type { ActionPlan } from './plans.ts'

interface PlannedItem {
  id: string
  entryIds: string[]
}

/** Which vouchers of which draft a plan would book. */
export function plannedDraft({ input_payload: input }: ActionPlan): { draftSessionId: string; items: PlannedItem[] } {
  // Without a list of items the payload itself is the one voucher, so both shapes leave here as a
  // list.
  const vouchers = Array.isArray(input.items) ? input.items.filter(isRecord) : [input]
  return {
    draftSessionId: String(input.draft_session_id ?? ''),
    items: vouchers.map(({ id, source_entry_ids: entryIds }) => ({
      id: String(id ?? ''),
      entryIds: Array.isArray(entryIds) ? entryIds.map(String) : [],
    })),
  }
}

/** Whether a newer plan stands in the place of an older one, because both book the same voucher. */
export function replacesPlan(newer: ActionPlan, older: ActionPlan): boolean {
  const [one, other] = [plannedDraft(newer), plannedDraft(older)]
  const entryIds = new Set(one.items.flatMap((item) => item.entryIds))
  // An empty draft id must not match: two plans without one would otherwise seem to share a draft.
  return (
    newer.id !== older.id &&
    one.draftSessionId !== '' &&
    one.draftSessionId === other.draftSessionId &&
    other.items.some((item) => item.entryIds.some((id) => entryIds.has(id)))
  )
}

/** The draft once its plan has been carried out: booked entries are done, the others say why they aren't. */
export function settleDraft(session: BookkeepingDraftSession, plan: ActionPlan, now: Date): BookkeepingDraftSession {
  const output = recordOf(plan.output_payload)
  const outcomes = Array.isArray(output.items) ? output.items.filter(isRecord) : []
  const numbers = new Map<string, string>()
  const issues: DraftValidationIssue[] = []
  for (const { id, entryIds } of plannedDraft(plan).items) {
    // An item without an outcome of its own falls back to the whole output, where a plan for one
    // voucher can carry its number or error.
    const { entryNumber, errorMessage } = outcomes.find((outcome) => outcome.id === id) ?? output
    for (const entryId of entryIds) {
      if (typeof entryNumber === 'string') numbers.set(entryId, entryNumber)
      else if (typeof errorMessage === 'string')
        issues.push({ id: entryId, entryId, fieldId: '', message: errorMessage })
    }
  }
  const booked = applyDraftEvent(session, { type: 'entries_booked', numbers }, now)
  // Once something was booked, an entry still without a number makes the result partial even if no
  // outcome failed: with a booked and b neither booked nor failed, it is 'partially_completed'.
  const isPartial =
    output.status === 'partially_completed' ||
    outcomes.some(({ status }) => status === 'failed') ||
    (numbers.size > 0 && booked.entries.some(({ entryNumber }) => !entryNumber))
  return { ...booked, validationIssues: issues, status: isPartial ? 'partially_completed' : 'readback_verified' }
}
