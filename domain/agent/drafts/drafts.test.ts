/*
 * Follows drafts as replies feed them, users change them, and plans book them, all on a fixed
 * clock. `replyWith` and `planOf` make the inputs, `fed` runs replies through the create-or-merge
 * path, and `withEvents` applies edits on top. Draft 'd' and entries 'a' and 'b' recur, because
 * ids decide what replaces what.
 */
import { describe, expect, it } from 'vitest'
import { planWith } from '../../testing/action-plan.ts'
import type { ReplyFields, VoucherProposal } from '../conversations/records.ts'
import type { ActionPlan } from '../plans/plans.ts'
import { buildDraftBatch } from './draft-batch.ts'
import { replacesPlan, settleDraft } from './draft-plans.ts'
import { draftProposalOf, draftSessionFrom, mergeDraftProposal } from './draft-replies.ts'
import { applyDraftEvent, type BookkeepingDraftSession, createDraftEntry, type DraftEvent } from './drafts.ts'

const now = new Date('2026-12-23T04:00:00Z')
const whole = { entryDate: '2026-12-23', description: '支付办公费', attachmentCount: 1 }

/**
 * The two lines balance, and the first one's debit tells which reply an entry took its lines from.
 */
const replyWith = (
  amount: number,
  voucher: VoucherProposal = whole,
  more: ReplyFields & { run_id?: string; actionPlan?: ActionPlan } = {},
) => ({
  draft_session_id: 'd',
  voucher,
  entries: [
    { account_code: '5602', debit_amount: amount, credit_amount: 0 },
    { account_code: '1002', debit_amount: 0, credit_amount: amount },
  ],
  ...more,
})

const planOf = (entryIds: string[][], more: Partial<ActionPlan> = {}): ActionPlan => {
  // Each inner list is one voucher, and its item takes the id of its first entry; outcomes are
  // matched by that id.
  const items = entryIds.map((ids) => ({ id: ids[0], source_entry_ids: ids }))
  return planWith({ tool_name: 'apply_journal_entry_batch', input_payload: { draft_session_id: 'd', items }, ...more })
}

/** A draft as these replies leave it, one after the other. */
function fed(...replies: ReturnType<typeof replyWith>[]): BookkeepingDraftSession {
  const session = replies.reduce<BookkeepingDraftSession | undefined>((before, reply, index) => {
    // Each reply comes one millisecond after the last: answers that name neither run nor entry get
    // their id from the time, and at the same time the second would replace the first.
    const proposal = draftProposalOf(reply, new Date(now.getTime() + index))
    if (!proposal) return before
    return before ? mergeDraftProposal(before, proposal, now) : draftSessionFrom(proposal, 's', now)
  }, undefined)
  if (!session) throw new Error('no reply has drafted anything')
  return session
}

const withEvents = (session: BookkeepingDraftSession, ...events: DraftEvent[]) =>
  events.reduce((draft, event) => applyDraftEvent(draft, event, now), session)
const changed = (entryId: string, fieldId: 'entryDate' | 'description' | 'attachmentCount', value?: string | number) =>
  ({ type: 'field_changed', entryId, fieldId, value }) as const
const linked = { type: 'action_plan_linked', actionPlanId: 'p' } as const
const amounts = (session: BookkeepingDraftSession) =>
  session.entries.map(({ originalEntries }) => originalEntries[0]?.debit_amount)

describe('a draft that replies feed', () => {
  it('has one voucher for a run or a named entry, and one for each answer that names neither', () => {
    const entry = { draft_entry_id: 'a' }
    // Both replies yield the id entry:run:r, so the second takes the place of the first.
    expect(amounts(fed(replyWith(300, whole, { run_id: 'r' }), replyWith(500, whole, { run_id: 'r' })))).toEqual([500])
    expect(
      amounts(
        fed(replyWith(300, whole, { run_id: 'r1', ...entry }), replyWith(500, whole, { run_id: 'r2', ...entry })),
      ),
    ).toEqual([500])
    expect(amounts(fed(replyWith(300), replyWith(500)))).toEqual([300, 500])
  })

  it('keeps what the user typed, and then no plan that says something else', () => {
    const actionPlan = planOf([['a']])
    const next = draftProposalOf(replyWith(500, whole, { draft_entry_id: 'a', actionPlan }), now)
    if (!next) throw new Error('nothing was drafted')
    const first = withEvents(fed(replyWith(300, whole, { draft_entry_id: 'a' })), linked)
    // The reply repeats the date, description and count, so its plan is linked and the status
    // stays. The amount went from 300 to 500, but lines aren't compared, since they come from the
    // reply anyway.
    expect(mergeDraftProposal(first, next, now)).toMatchObject({ actionPlanId: 'p', status: 'draft_created' })
    // The plan is linked again after the change, because the change itself drops the link; the
    // merge then has one to remove.
    const typed = withEvents(first, changed('a', 'entryDate', '2026-12-01'), linked, {
      type: 'status_changed',
      status: 'ready_for_confirmation',
    })
    // The typed date differs from its original, so the reply's plan would book another day than
    // the draft shows.
    const merged = mergeDraftProposal(typed, next, now)
    expect(merged.entries[0]?.fields.entryDate).toMatchObject({ value: '2026-12-01', source: 'user' })
    expect(merged).toMatchObject({ status: 'ready_for_validation' })
    expect(merged).not.toHaveProperty('actionPlanId')
    expect(amounts(merged)).toEqual([500])

    // The typed date stood while replies said 2026-12-23; this one names another day, so it
    // prevails.
    const later = draftProposalOf(replyWith(500, { ...whole, entryDate: '2026-12-02' }, { draft_entry_id: 'a' }), now)
    if (!later) throw new Error('nothing was drafted')
    expect(mergeDraftProposal(merged, later, now).entries[0]?.fields.entryDate.value).toBe('2026-12-02')
  })
})

it('has to be checked again after every change, and undoes one change at a time', () => {
  const start = withEvents(fed(replyWith(300, whole, { draft_entry_id: 'a' })), linked)
  // With nothing to undo, the same object comes back, not an equal copy.
  expect(withEvents(start, { type: 'change_undone' })).toBe(start)
  const once = withEvents(start, changed('a', 'description', '打印纸'))
  expect(once).toMatchObject({ status: 'ready_for_validation' })
  expect(once).not.toHaveProperty('actionPlanId')
  // The link made after the second change goes too: it was made with two attachments, and the undo
  // restores one.
  const undone = withEvents(once, changed('a', 'attachmentCount', 2), linked, { type: 'change_undone' })
  expect(undone.entries).toEqual(once.entries)
  expect(undone).not.toHaveProperty('actionPlanId')
})

describe('what is sent to be checked', () => {
  const two = (first: VoucherProposal, second: VoucherProposal) =>
    fed(replyWith(100, first, { draft_entry_id: 'a' }), replyWith(50, second, { draft_entry_id: 'b' }))
  const merge = (session: BookkeepingDraftSession) =>
    withEvents(session, {
      type: 'merge_proposed',
      proposal: { id: 'm', strategy: 'merged', sourceEntryIds: ['a', 'b'], targetDescription: '' },
    })

  it('is one voucher with all lines where entries are merged', () => {
    // The blank description adds no separator, and the counts 1 and 2 make 3.
    const draft = merge(two({ ...whole, description: ' ' }, { ...whole, attachmentCount: 2 }))
    const batch = buildDraftBatch(
      withEvents(draft, { type: 'entry_added', entry: createDraftEntry('run:r', whole, [], 'c') }),
    )
    expect(batch.items).toMatchObject([
      { id: 'm', sourceEntryIds: ['a', 'b'], input: { description: '支付办公费', attachmentCount: 3 } },
      { id: 'c', sourceEntryIds: ['c'] },
    ])
    // Each reply has a debit and a credit line, and the credit line's debit is 0.
    const debits = batch.items[0]?.input.lines.map((line) => (line as { debitAmount: number }).debitAmount)
    expect(debits).toEqual([100, 0, 50, 0])
  })

  // The first case fails on a blank description, the second on an absent attachment count.
  it.each([
    [{ ...whole, description: ' ' }, whole, 1],
    [whole, { entryDate: '2026-12-23', description: '快递费' }, 2],
  ])('names the first voucher that lacks something: %j %j', (first, second, place) => {
    expect(() => buildDraftBatch(two(first, second))).toThrow(`凭证 ${place} 仍有必填信息未完成`)
  })

  it('leaves out what is booked, which can be changed no more', () => {
    const plan = planOf([['a'], ['b']], {
      status: 'completed',
      output_payload: {
        status: 'partially_completed',
        items: [
          { id: 'a', status: 'completed', entryNumber: '记-202612-0001' },
          { id: 'b', status: 'failed', errorMessage: '期间已锁定' },
        ],
      },
    })
    const settled = settleDraft(two(whole, whole), plan, now)
    expect(settled).toMatchObject({
      status: 'partially_completed',
      validationIssues: [{ entryId: 'b', message: '期间已锁定' }],
    })
    // A booked entry refuses an edit by returning the same session.
    expect(withEvents(settled, changed('a', 'entryDate', '2026-12-01'))).toBe(settled)
    expect(buildDraftBatch(settled).items.map(({ id }) => id)).toEqual(['b'])
    // There is no list of items here: the number stands on the output itself. With a booked
    // before, no entry is left without one, and b's old issue is gone.
    const rest = planOf([['b']], { status: 'completed', output_payload: { entryNumber: '记-202612-0002' } })
    expect(settleDraft(settled, rest, now)).toMatchObject({ status: 'readback_verified', validationIssues: [] })
  })
})

// In turn: a shared voucher, the same plan id, no voucher in common, and a payload without a draft
// id.
it.each([
  [['a'], { id: 'q' }, true],
  [['a'], {}, false],
  [['c'], { id: 'q' }, false],
  [['a'], { id: 'q', input_payload: {} }, false],
])('a plan for %j %j replaces one for a and b: %s', (entryIds, more, isReplacing) => {
  expect(replacesPlan(planOf([entryIds], more), planOf([['a'], ['b']]))).toBe(isReplacing)
})
