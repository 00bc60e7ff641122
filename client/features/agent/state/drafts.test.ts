/*
 * Follows bookkeeping drafts from the assistant's replies through correction, reopening, merging
 * and checking to booking, with the real agent state, session storage and a fake service. Messages
 * and drafts live in the same state and have to agree, so the tests look at the plans in the
 * messages as well as at the draft. All replies belong to the draft 'd'; the ids 'a' and 'b' tell
 * its vouchers apart.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { storeWorkspaceId } from '#client/core/company/current-id.ts'
import { json, serve } from '#client/core/testing/service.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { isOutdated } from '#domain/agent/drafts/draft-plans.ts'
import { applyDraftEvent, type BookkeepingDraftSession } from '#domain/agent/drafts/drafts.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { planWith } from '#domain/testing/action-plan.ts'
import { startNewConversation } from '../conversations/chats.ts'
import { confirmBookkeepingDraftSession, validateBookkeepingDraftSession } from '../plans/validate-drafts.ts'
import {
  applyDraftFromReply,
  draftWith,
  loadDraftSession,
  reopenDraft,
  updateBookkeepingDraftSession,
} from './drafts.ts'
import { agentState, openFor, setAgentState } from './state.ts'

/**
 * The payload ties the plan to its draft and vouchers. `more` is spread last and not merged
 * deeply, so an `input_payload` in it would replace the whole payload.
 */
const planOf = (id: string, entryIds: string[], more: Partial<ActionPlan> = {}): ActionPlan =>
  planWith({ id, input_payload: { draft_session_id: 'd', id: entryIds[0], source_entry_ids: entryIds }, ...more })

/**
 * One reply with one voucher. A plan is set under both of its names, as messages carry it twice;
 * without one, both keys are absent and not merely undefined.
 */
const answer = (runId: string, entryId: string, amount: number, actionPlan?: ActionPlan): AgentMessage => ({
  role: 'assistant',
  content: '',
  module: 'bookkeeping',
  timestamp: '',
  run_id: runId,
  draft_session_id: 'd',
  draft_entry_id: entryId,
  voucher: { entryDate: '2026-12-23', description: '支付办公费', attachmentCount: 1 },
  entries: [{ account_code: '5602', debit_amount: amount, credit_amount: 0 }],
  ...(actionPlan && { actionPlan, action_plan: actionPlan }),
})

function arrive(message: AgentMessage): void {
  setAgentState(({ messages }) => ({ messages: [...messages, message] }))
  // Receives only the run id and has to find the message in the state, so the message must be
  // added first.
  applyDraftFromReply(message.run_id ?? '')
}
/**
 * Looks the draft up at each call, since an update puts a new session in the state and one held
 * from before would be stale.
 */
const draft = () => draftWith('d') as BookkeepingDraftSession
/**
 * One line for each message, in order. A message without a plan would read "undefined undefined".
 */
const standings = () => agentState().messages.map(({ actionPlan }) => `${actionPlan?.id} ${actionPlan?.status}`)

beforeEach(() => {
  sessionStorage.clear()
  storeWorkspaceId('w')
  openFor({ person: 'u:w', workspaceId: 'w', siteKey: 'hk' })
})

it('shows a correction in the place of what it corrects, and finds the draft again in its conversation', () => {
  arrive(answer('r1', 'a', 300, planOf('p1', ['a'])))
  // Carries the same voucher id as the first reply, so it replaces the figures: one entry with 500
  // remains, not two, and the first plan loses its force.
  arrive(answer('r2', 'a', 500, planOf('p2', ['a'])))
  expect(standings()).toEqual(['p1 invalidated', 'p2 pending'])
  expect(draft().entries).toMatchObject([{ id: 'a', originalEntries: [{ debit_amount: 500 }] }])

  // Kept aside before the new conversation begins, because the draft is reopened from these
  // messages.
  const { messages } = agentState()
  startNewConversation()
  expect(agentState().activeDraftId).toBeNull()
  // Takes the draft out of memory, so that reopening cannot simply find it there.
  setAgentState({ bookkeepingDrafts: [] })
  reopenDraft(messages)
  expect([agentState().activeDraftId, draft().entries.length]).toEqual(['d', 1])

  // The first text is not JSON at all; the second is, but its entries are no list. Either is
  // treated as no draft and removed from storage.
  for (const torn of ['{', '{"id":"x","conversationId":"s","status":"draft_created","entries":{}}']) {
    sessionStorage.setItem('zelm_bookkeeping_draft:x', torn)
    expect(loadDraftSession('x', sessionStorage)).toBeUndefined()
    expect(sessionStorage.getItem('zelm_bookkeeping_draft:x')).toBeNull()
  }
})

it('makes a draft anew from its conversation for a window that has never shown it', () => {
  const reopened = (plan: ActionPlan) => {
    // With storage and state both emptied, the messages are the only source left.
    sessionStorage.clear()
    setAgentState({ bookkeepingDrafts: [], activeDraftId: null })
    reopenDraft([answer('r1', 'a', 300), answer('r2', 'b', 500, plan)])
    return draft().entries.map(({ fields, entryNumber }) => [fields.description.value, entryNumber])
  }
  // Its person had changed the second voucher and had it checked.
  const checked = planOf('p', ['b'])
  // What was checked is in the plan's payload and goes before the reply: the second voucher comes
  // back as 购买打印纸, though its message still says 支付办公费.
  Object.assign(checked.input_payload, { entry_date: '2026-12-23', description: '购买打印纸', attachment_count: 1 })
  expect(reopened(checked)).toEqual([
    ['支付办公费', undefined],
    ['购买打印纸', undefined],
  ])
  // The rebuilt draft matches the plan's payload, so the check made earlier still holds.
  expect(isOutdated(checked, draft())).toBe(false)
  // The number of a completed plan reaches the voucher it names and leaves the first one without.
  const booked = { ...checked, status: 'completed', output_payload: { entryNumber: '记-202612-0001' } } as ActionPlan
  expect(reopened(booked).at(-1)).toEqual(['支付办公费', '记-202612-0001'])
})

it('has merged entries checked as one voucher, and books them with one confirmation', async () => {
  arrive(answer('r1', 'a', 100, planOf('p1', ['a'])))
  // Arrives without a plan. The check of the merged voucher later gives this message p2, as the
  // standings show.
  arrive(answer('r2', 'b', 50))
  const proposal = { id: 'm', strategy: 'merged', sourceEntryIds: ['a', 'b'], targetDescription: '' }
  updateBookkeepingDraftSession(applyDraftEvent(draft(), { type: 'merge_proposed', proposal }, new Date()))
  const done = planOf('p2', ['a', 'b'], { status: 'completed', output_payload: { entryNumber: '记-202612-0001' } })
  const sent = serve({
    'POST /api/agent/tools/propose_journal_entry/invoke': () => json({ action_plan: planOf('p2', ['a', 'b']) }),
    'POST /api/agent/action-plans/p2/confirm': () => json({ action_plan: done }),
  })
  // Refused before anything is sent: the first request recorded below is that of the check.
  await expect(confirmBookkeepingDraftSession(draft())).rejects.toThrow('当前草稿尚未通过最新校验')
  const ready = await validateBookkeepingDraftSession(draft())
  // Merging adds up the attachments, 1 and 1 to 2, but keeps the lines apart: 100 and 50, not 150.
  expect(sent[0]?.body).toMatchObject({
    arguments: {
      draftSessionId: 'd',
      sourceEntryIds: ['a', 'b'],
      attachmentCount: 2,
      lines: [{ debitAmount: 100 }, { debitAmount: 50 }],
    },
  })
  expect(ready).toMatchObject({ status: 'ready_for_confirmation', actionPlanId: 'p2' })
  // The plan for the first voucher alone must not stay open beside the merged one, or the same
  // amount could be confirmed twice.
  expect(standings()).toEqual(['p1 invalidated', 'p2 pending'])
  await confirmBookkeepingDraftSession(ready)
  // The single number is expected on the first entry. The empty object asks only that the second
  // entry is still there.
  expect(draft()).toMatchObject({ status: 'readback_verified', entries: [{ entryNumber: '记-202612-0001' }, {}] })
})

it('tells in the draft what stands in its way, and links no plan to figures that were changed meanwhile', async () => {
  arrive(answer('r1', 'a', 100))
  const change = (value?: string) => {
    const event = { type: 'field_changed', entryId: 'a', fieldId: 'description', value } as const
    updateBookkeepingDraftSession(applyDraftEvent(draft(), event, new Date()))
  }
  // Called without a value, this empties the required description. Nothing is served yet, so the
  // refusal comes from the draft itself, which counts its vouchers from 1.
  change()
  await expect(validateBookkeepingDraftSession(draft())).rejects.toThrow('凭证 1 仍有必填信息未完成')
  expect(draft()).toMatchObject({
    status: 'needs_input',
    validationIssues: [{ entryId: 'a', fieldId: 'description' }],
  })

  change('打印纸')
  // Used up in this order, one for each check: a refusal with a reason, a reply with neither
  // reason nor plan, and a plan.
  const answers = [{ error: '2026-12-23 所在的会计期间已锁定' }, {}, { action_plan: planOf('p', ['a']) }]
  const release = vi.fn()
  serve({
    'POST /api/agent/tools/propose_journal_entry/invoke': () => {
      // One answer is left only in the third check, so `release` runs while that request is under
      // way and not in the two before.
      if (answers.length === 1) release()
      return json(answers.shift())
    },
  })
  await expect(validateBookkeepingDraftSession(draft())).rejects.toThrow('已锁定')
  expect(draft()).toMatchObject({
    status: 'validation_failed',
    validationIssues: [{ message: expect.stringMatching('已锁定') }],
  })
  // Without a reason from the service the general message is thrown.
  await expect(validateBookkeepingDraftSession(draft())).rejects.toThrow('凭证草稿校验失败')

  // From now on `release` changes the description in the middle of the check, before its plan
  // arrives.
  release.mockImplementation(() => change('打印机'))
  const present = await validateBookkeepingDraftSession(draft())
  // The very session in the state is returned, with the later change in it. The plan was made for
  // 打印纸 and the draft now says 打印机, so the plan is not linked and the draft waits for another
  // check.
  expect(present).toBe(draft())
  expect(present).toMatchObject({ status: 'ready_for_validation' })
  expect(present).not.toHaveProperty('actionPlanId')
})
