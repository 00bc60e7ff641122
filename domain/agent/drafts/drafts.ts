/*
 * Holds the state of voucher drafts as plain values and works out each next state with a reducer.
 * createDraftEntry turns a proposal into an entry, createDraftSession wraps the first one, and
 * applyDraftEvent carries the session on from there. It builds new objects and leaves the given
 * session untouched, so the undo stack can share entries with the current state. Adding, editing,
 * undoing and proposing a merge pass through withoutPlan, which drops a linked plan.
 */
import type { VoucherLineProposal, VoucherProposal } from '../conversations/records.ts'
import type { VoucherField } from './slots.ts'

/**
 * An edit keeps originalValue and turns source to 'user', even where the typed value equals the
 * proposed one: source tells who set the value, not whether it differs.
 */
export interface DraftField<Value = string | number> {
  id: VoucherField
  value?: Value | undefined
  /** As the assistant proposed it. */
  originalValue?: Value | undefined
  source: 'ai' | 'user'
}

interface DraftFields {
  entryDate: DraftField<string>
  description: DraftField<string>
  attachmentCount: DraftField<number>
}

export interface DraftEntry {
  id: string
  sourceMessageId: string
  originalVoucher: VoucherProposal
  originalEntries: VoucherLineProposal[]
  fields: DraftFields
  /** The voucher that it has become. From then on it is neither changed nor booked here. */
  entryNumber?: string
}

export interface DraftValidationIssue {
  id: string
  entryId: string
  fieldId: string
  message: string
}

export interface DraftMergeProposal {
  id: string
  strategy: string
  sourceEntryIds: string[]
  targetDescription: string
}

export type DraftStatus =
  | 'draft_created'
  | 'ready_for_validation'
  | 'needs_input'
  | 'validation_failed'
  | 'ready_for_confirmation'
  | 'partially_completed'
  | 'readback_verified'

/** The vouchers of a conversation that their person still looks through. */
export interface BookkeepingDraftSession {
  id: string
  conversationId: string
  status: DraftStatus
  entries: DraftEntry[]
  validationIssues: DraftValidationIssue[]
  /** Earlier states of the entries, the newest last. */
  undoStack: DraftEntry[][]
  mergeProposal?: DraftMergeProposal
  actionPlanId?: string
  updatedAt: string
}

/**
 * Without an explicit id, message "m1" gives "entry:m1". A second entry from that message would
 * share the id and be ignored by applyDraftEvent, so several vouchers from one message need ids
 * from the caller.
 */
export function createDraftEntry(
  sourceMessageId: string,
  voucher: VoucherProposal,
  lines: readonly VoucherLineProposal[],
  id = `entry:${sourceMessageId}`,
): DraftEntry {
  const { entryDate, description, attachmentCount } = voucher
  const field = <Value>(name: VoucherField, value: Value | undefined): DraftField<Value> => ({
    id: name,
    value,
    originalValue: value,
    source: 'ai',
  })
  return {
    id,
    sourceMessageId,
    originalVoucher: { ...voucher },
    originalEntries: lines.map((line) => ({ ...line })),
    fields: {
      entryDate: field('entryDate', entryDate),
      description: field('description', description),
      attachmentCount: field('attachmentCount', attachmentCount),
    },
  }
}

export const createDraftSession = (
  id: string,
  conversationId: string,
  entry: DraftEntry,
  now: Date,
): BookkeepingDraftSession => ({
  id,
  conversationId,
  status: 'draft_created',
  entries: [entry],
  validationIssues: [],
  undoStack: [],
  updatedAt: now.toISOString(),
})

export type DraftEvent =
  | { type: 'entry_added'; entry: DraftEntry }
  | { type: 'field_changed'; entryId: string; fieldId: VoucherField; value: string | number | undefined }
  | { type: 'change_undone' }
  | { type: 'merge_proposed'; proposal: DraftMergeProposal }
  | { type: 'status_changed'; status: DraftStatus }
  | { type: 'validation_updated'; issues: DraftValidationIssue[] }
  | { type: 'action_plan_linked'; actionPlanId: string }
  | { type: 'entries_booked'; numbers: ReadonlyMap<string, string> }

/** A plan that no longer says what is shown must not be confirmed. */
function withoutPlan(session: BookkeepingDraftSession): BookkeepingDraftSession {
  // The status moves back just where a plan was linked; a session in 'needs_input' without one
  // keeps that status.
  const { actionPlanId, ...rest } = session
  return actionPlanId ? { ...rest, status: 'ready_for_validation' } : rest
}

export function applyDraftEvent(
  before: BookkeepingDraftSession,
  event: DraftEvent,
  now: Date,
): BookkeepingDraftSession {
  const session = { ...before, updatedAt: now.toISOString() }
  const { entries, undoStack, validationIssues } = session
  switch (event.type) {
    case 'entry_added':
      // Handing back before itself, not the copy with the new updatedAt, leaves the session
      // identical when an entry is repeated.
      if (entries.some(({ id }) => id === event.entry.id)) return before
      return { ...withoutPlan(session), entries: [...entries, event.entry] }
    case 'field_changed': {
      const { entryId, fieldId, value } = event
      const changed = entries.find(({ id }) => id === entryId)
      if (!changed || changed.entryNumber) return before
      const fields = { ...changed.fields, [fieldId]: { ...changed.fields[fieldId], value, source: 'user' } }
      // The stack takes the array from before the edit: after A became B and then C it holds [A,
      // B]. The status is set here as well, since withoutPlan leaves it alone where no plan was
      // linked. Issues of the edited field go; those of other fields and entries stay.
      return {
        ...withoutPlan(session),
        status: 'ready_for_validation',
        entries: entries.map((entry) => (entry === changed ? { ...entry, fields } : entry)),
        undoStack: [...undoStack, entries],
        validationIssues: validationIssues.filter((issue) => issue.entryId !== entryId || issue.fieldId !== fieldId),
      }
    }
    case 'change_undone': {
      // From C with the stack [A, B] this restores B and leaves [A]. On an empty stack at(-1) is
      // undefined and nothing changes.
      const newest = undoStack.at(-1)
      return newest ? { ...withoutPlan(session), entries: newest, undoStack: undoStack.slice(0, -1) } : before
    }
    case 'merge_proposed':
      return { ...withoutPlan(session), mergeProposal: event.proposal }
    case 'status_changed':
      return { ...session, status: event.status }
    case 'validation_updated': {
      // Issues outweigh a linked plan; with a plan and an empty list the draft becomes ready for
      // confirmation.
      const ready = session.actionPlanId ? 'ready_for_confirmation' : session.status
      return {
        ...session,
        validationIssues: event.issues,
        status: event.issues.length > 0 ? 'validation_failed' : ready,
      }
    }
    case 'action_plan_linked':
      return { ...session, actionPlanId: event.actionPlanId }
    case 'entries_booked':
      // The stack has to be emptied here: its entries lack the new entryNumber, so an undo would
      // bring booked vouchers back as editable ones.
      return {
        ...session,
        entries: entries.map((entry) => {
          const entryNumber = event.numbers.get(entry.id)
          return entryNumber ? { ...entry, entryNumber } : entry
        }),
        undoStack: [],
      }
  }
}
