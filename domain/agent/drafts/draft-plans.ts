import { isRecord, recordOf } from '../../records.ts'
import type { AgentMessage } from '../conversations/records.ts'
import type { ActionPlan } from '../plans/plans.ts'
import { draftProposalOf, draftSessionFrom, mergeDraftProposal } from './draft-replies.ts'
import { applyDraftEvent, type BookkeepingDraftSession, createDraftEntry, type DraftValidationIssue } from './drafts.ts'

interface PlannedItem {
  id: string
  entryIds: string[]
  head: Readonly<Record<string, unknown>>
}

/** Which vouchers of which draft a plan would book. */
function plannedDraft({ input_payload: input }: ActionPlan): { draftSessionId: string; items: PlannedItem[] } {
  const vouchers = Array.isArray(input.items) ? input.items.filter(isRecord) : [input]
  return {
    draftSessionId: String(input.draft_session_id ?? ''),
    items: vouchers.map(({ id, source_entry_ids: entryIds, ...head }) => ({
      id: String(id ?? ''),
      entryIds: Array.isArray(entryIds) ? entryIds.map(String) : [],
      head,
    })),
  }
}

/** Whether a newer plan stands in the place of an older one, because both book the same voucher. */
export function replacesPlan(newer: ActionPlan, older: ActionPlan): boolean {
  const [one, other] = [plannedDraft(newer), plannedDraft(older)]
  const entryIds = new Set(one.items.flatMap((item) => item.entryIds))
  return (
    newer.id !== older.id &&
    one.draftSessionId !== '' &&
    one.draftSessionId === other.draftSessionId &&
    other.items.some((item) => item.entryIds.some((id) => entryIds.has(id)))
  )
}

/** Whether a plan would still book what its person has changed since: then it must not be confirmed. */
export function isOutdated(plan: ActionPlan, draft: BookkeepingDraftSession): boolean {
  const { draftSessionId, items } = plannedDraft(plan)
  if (plan.status !== 'pending' || draftSessionId !== draft.id || plan.id === draft.actionPlanId) return false
  return items.some(({ entryIds, head }) => {
    const fields = draft.entries.flatMap((entry) => (entryIds.includes(entry.id) ? [entry.fields] : []))
    const count = fields.reduce((sum, { attachmentCount }) => sum + (attachmentCount.value ?? Number.NaN), 0)
    const description = fields.map((field) => field.description.value?.trim()).join('；')
    const shown = [fields[0]?.entryDate.value, description, count]
    return fields.length > 0 && [head.entry_date, head.description, head.attachment_count].join() !== shown.join()
  })
}

/** The draft as the plan would book it: its person may have changed and checked it since the answer. */
function asPlanned(session: BookkeepingDraftSession, plan: ActionPlan): BookkeepingDraftSession {
  const { items } = plannedDraft(plan)
  const entries = session.entries.map((entry) => {
    const head = items.find(({ entryIds }) => entryIds.length === 1 && entryIds[0] === entry.id)?.head
    if (!head) return entry
    const { entry_date: day, description: text, attachment_count: count } = head
    const planned = createDraftEntry(
      entry.sourceMessageId,
      {
        ...entry.originalVoucher,
        ...(typeof day === 'string' && { entryDate: day }),
        ...(typeof text === 'string' && { description: text }),
        ...(typeof count === 'number' && { attachmentCount: count }),
      },
      entry.originalEntries,
      entry.id,
    )
    return { ...entry, fields: planned.fields }
  })
  return { ...session, entries }
}

/** The draft that a conversation's answers have made, for a window that has never shown it. */
export function draftFromHistory(
  messages: readonly AgentMessage[],
  id: string,
  conversationId: string,
  now: Date,
): BookkeepingDraftSession | undefined {
  let draft: BookkeepingDraftSession | undefined
  for (const message of messages.filter(({ draft_session_id }) => draft_session_id === id)) {
    const proposal = draftProposalOf(message, now)
    if (proposal) {
      draft = draft ? mergeDraftProposal(draft, proposal, now) : draftSessionFrom(proposal, conversationId, now)
    }
    const { actionPlan: plan } = message
    if (!draft || !plan) continue
    draft = plan.status === 'completed' ? settleDraft(draft, plan, now) : asPlanned(draft, plan)
  }
  return draft
}

/** What has become of each entry, once the plan has been carried out: its voucher's number, or why it has none. */
function outcomesOf(plan: ActionPlan): Map<string, Record<string, unknown>> {
  const output = recordOf(plan.output_payload)
  const rows = Array.isArray(output.items) ? output.items.filter(isRecord) : []
  return new Map(
    plannedDraft(plan).items.flatMap(({ id, entryIds }) => {
      const outcome = rows.find((row) => row.id === id) ?? output
      return entryIds.map((entryId) => [entryId, outcome] as const)
    }),
  )
}

/** The draft once its plan has been carried out: booked entries are done, the others say why they aren't. */
export function settleDraft(session: BookkeepingDraftSession, plan: ActionPlan, now: Date): BookkeepingDraftSession {
  const outcomes = outcomesOf(plan)
  const numbers = new Map<string, string>()
  const issues: DraftValidationIssue[] = []
  for (const [entryId, { entryNumber, errorMessage }] of outcomes) {
    if (typeof entryNumber === 'string') numbers.set(entryId, entryNumber)
    else if (typeof errorMessage === 'string') issues.push({ id: entryId, entryId, fieldId: '', message: errorMessage })
  }
  const booked = applyDraftEvent(session, { type: 'entries_booked', numbers }, now)
  const isPartial =
    recordOf(plan.output_payload).status === 'partially_completed' ||
    [...outcomes.values()].some(({ status }) => status === 'failed') ||
    (numbers.size > 0 && booked.entries.some(({ entryNumber }) => !entryNumber))
  return { ...booked, validationIssues: issues, status: isPartial ? 'partially_completed' : 'readback_verified' }
}
