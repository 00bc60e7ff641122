/*
 * Builds and updates a bookkeeping draft from replies. `draftProposalOf` reduces a reply to those
 * of its vouchers that have lines, each with an id; `draftSessionFrom` opens a draft with the
 * first such proposal, and `mergeDraftProposal` takes in later ones, matching entries by id. A
 * correction therefore replaces a voucher only if it arrives under the same id; otherwise it is
 * added as another.
 */
import type { DraftVoucher, ReplyFields } from '../conversations/records.ts'
import type { ActionPlan } from '../plans/plans.ts'
import type { BookkeepingDraftSession, DraftEntry, DraftField } from './drafts.ts'
import { applyDraftEvent, createDraftEntry, createDraftSession } from './drafts.ts'

/** The vouchers that a reply gives, whether it gives one or several. */
export function draftVouchersOf(reply: ReplyFields): DraftVoucher[] {
  const { draft_vouchers: several, draft_entry_id: id, voucher = {}, entries = [] } = reply
  // A single voucher counts only with an id; without one the list is empty and `draftProposalOf`
  // makes up an id.
  return several ?? (id ? [{ draft_entry_id: id, voucher, entries }] : [])
}

interface DraftProposal {
  draftSessionId: string
  sourceMessageId: string
  vouchers: DraftVoucher[]
  actionPlanId?: string | undefined
}

/** What a reply says of drafts. One that names no entry stands for one of its own. */
export function draftProposalOf(
  reply: ReplyFields & { run_id?: string; actionPlan?: ActionPlan },
  now: Date,
): DraftProposal | undefined {
  const { draft_session_id: draftSessionId, run_id: runId, voucher = {}, entries = [], actionPlan } = reply
  if (!draftSessionId) return undefined
  // Replies of one run share this id, so a later one replaces the earlier voucher. Without a run
  // the time sets them apart, and two answers at different milliseconds make two entries.
  const sourceMessageId = runId ? `run:${runId}` : `draft:${draftSessionId}:${now.getTime()}`
  const named = draftVouchersOf(reply)
  const given = named.length > 0 ? named : [{ draft_entry_id: `entry:${sourceMessageId}`, voucher, entries }]
  const vouchers = given.filter((one) => one.entries.length > 0)
  return vouchers.length > 0 ? { draftSessionId, sourceMessageId, vouchers, actionPlanId: actionPlan?.id } : undefined
}

const entriesOf = ({ vouchers, sourceMessageId }: DraftProposal): DraftEntry[] =>
  vouchers.map(({ draft_entry_id: id, voucher, entries }) => createDraftEntry(sourceMessageId, voucher, entries, id))

export function draftSessionFrom(proposal: DraftProposal, conversationId: string, now: Date): BookkeepingDraftSession {
  const [first, ...others] = entriesOf(proposal)
  if (!first) throw new RangeError('a draft has at least one voucher')
  return others.reduce<BookkeepingDraftSession>(
    (session, entry) => applyDraftEvent(session, { type: 'entry_added', entry }, now),
    createDraftSession(proposal.draftSessionId, conversationId, first, now),
  )
}

/** Takes in a later reply: its vouchers replace those that they correct, but not what the user has typed. */
export function mergeDraftProposal(
  session: BookkeepingDraftSession,
  proposal: DraftProposal,
  now: Date,
): BookkeepingDraftSession {
  const { draftSessionId: id, actionPlanId } = proposal
  const incoming = new Map(entriesOf(proposal).map((entry) => [entry.id, entry]))
  // A booked entry stays untouched, even if the reply names it. The others keep their position,
  // and those that the reply names take its lines.
  const kept = session.entries.map((entry) => {
    const next = incoming.get(entry.id)
    return next && !entry.entryNumber ? { ...next, fields: withTyped(next, entry) } : entry
  })
  const known = new Set(kept.map((entry) => entry.id))
  const entries = [...kept, ...[...incoming.values()].filter((entry) => !known.has(entry.id))]
  // The reply's plan is linked only if no merge is proposed and each unbooked entry is in this
  // reply with its values unaltered; one typed date that differs from its original is enough to
  // refuse it.
  const saysTheSame =
    !session.mergeProposal &&
    entries.every(
      ({ entryNumber, id: entryId, fields }) =>
        entryNumber ||
        (incoming.has(entryId) && Object.values(fields).every(({ value, originalValue }) => value === originalValue)),
    )
  // The old plan's id goes in either case, and comes back only as the id of this reply's own plan.
  const { actionPlanId: _, ...rest } = session
  return {
    ...rest,
    id,
    entries,
    undoStack: [],
    validationIssues: session.validationIssues.filter(({ entryId }) => !incoming.has(entryId)),
    ...(actionPlanId && (saysTheSame ? { actionPlanId } : { status: 'ready_for_validation' })),
    updatedAt: now.toISOString(),
  }
}

/** The fields of the newer one, but for the values that the user has typed and that nobody has spoken of since. */
function withTyped({ fields }: DraftEntry, { fields: before }: DraftEntry): DraftEntry['fields'] {
  // With original 12-23 and typed 12-01, a reply still saying 12-23 leaves 12-01 standing, whereas
  // one saying 12-02 has spoken of the date and wins.
  const kept = <Value>(next: DraftField<Value>, typed: DraftField<Value>): DraftField<Value> =>
    typed.source === 'user' && next.value === typed.originalValue ? typed : next
  return {
    entryDate: kept(fields.entryDate, before.entryDate),
    description: kept(fields.description, before.description),
    attachmentCount: kept(fields.attachmentCount, before.attachmentCount),
  }
}
