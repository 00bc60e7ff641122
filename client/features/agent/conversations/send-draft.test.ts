// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest'
import { storeWorkspaceId } from '#client/core/company/current-id.ts'
import { json, serve } from '#client/core/testing/service.ts'
import type { StoredFile } from '#domain/files.ts'
import { agentState, changeDraft, draftIn, openFor, type Place, setAgentState } from '../state/state.ts'
import { startNewConversation, switchToSession } from './chats.ts'
import { canSendDraft, sendDraft } from './send-draft.ts'

const file: StoredFile = { url: '/uploads/a', fileId: 'f', sha256: 'x', name: 'a.pdf', mimeType: '', sizeBytes: 1 }
const draft = { text: '审查合同', attachments: [file], reviewFocus: '违约金' }
/**
 * Also serves as a marker: the cases below compare `left` with this very object to know that the
 * question was taken.
 */
const nothing = { text: '', attachments: [], reviewFocus: '' }
const here = { sessionId: 's', chatId: 'c' }
const other = { sessionId: 't', chatId: 'd' }
const scope = { person: 'u:w', workspaceId: 'w', siteKey: 'cn' }
/**
 * Looks up the draft of a given place, whichever conversation is open at the time.
 */
const draftAt = (place: Place) => draftIn({ ...place, drafts: agentState().drafts })
const send = () => sendDraft('workspace', ({ text, attachments }) => ({ question: text, attachments }))

/**
 * The ids match those of the place, so opening this history leads to the same draft place.
 */
const session = ({ sessionId, chatId }: typeof here) => ({
  session: { id: sessionId, chatId, chats: [], messagesHistory: [], pending_runs: [] },
})
const histories = {
  'GET /api/agent/sessions/s': () => json(session(here)),
  'GET /api/agent/sessions/t': () => json(session(other)),
}
const refused = () => json({ code: 'AI_DISABLED', message: '当前工作区已关闭 AI 功能' }, 403)
/**
 * Rejects as fetch does when the network fails: unlike a refusal, it brings no status and no code.
 */
const cutOff = () => Promise.reject(new TypeError('Failed to fetch'))
const answered = () => json({ answer: '没有风险', session_id: 's', chat_id: 'c' })

beforeEach(() => {
  storeWorkspaceId('w')
  openFor(scope)
  setAgentState(here)
  vi.spyOn(console, 'error').mockReturnValue()
})

/**
 * What the author does while the question is on its way. With three fates and three ways, the
 * table below runs nine cases.
 */
const goElsewhere = {
  stays: () => {},
  'opens another': () => switchToSession('t'),
  'begins anew': startNewConversation,
}

it.each(
  [
    { fate: 'refused', answer: refused, left: draft },
    { fate: 'cut off', answer: cutOff, left: draft },
    { fate: 'answered', answer: answered, left: nothing },
  ].flatMap((one) => Object.entries(goElsewhere).map(([way, go]) => ({ ...one, way, go }))),
)('keeps a question that is $fate where it was written, when its author $way', async ({ answer, left, go }) => {
  // Holds the service's answer back until `arrive` is called, so that the author has already gone
  // elsewhere when it comes.
  let arrive = () => {}
  const arrived = new Promise<void>((done) => {
    arrive = done
  })
  serve({ ...histories, 'POST /api/agent/chat': () => arrived.then(answer) })
  changeDraft(draft)
  const sending = send()
  // The draft is emptied as soon as sending starts, before any answer.
  expect(draftAt(here)).toMatchObject(nothing)
  await go()
  arrive()
  expect(await sending).toBe(left === nothing)
  expect(draftAt(here)).toMatchObject(left)
  // A returned draft lies under its old place alone, and a sent one leaves no empty entry behind.
  expect(Object.keys(agentState().drafts)).toHaveLength(left === nothing ? 0 : 1)
})

it('puts what comes back before what was written meanwhile', async () => {
  serve({ 'POST /api/agent/chat': refused })
  changeDraft(draft)
  const sending = send()
  // Written while the first question is still under way, so a refusal has to merge two drafts,
  // texts and attachments alike.
  changeDraft({ text: '还有一件事', attachments: [{ ...file, url: '/uploads/b' }] })
  await sending
  expect(draftAt(here).text).toBe('审查合同\n还有一件事')
  expect(draftAt(here).attachments.map(({ url }) => url)).toEqual(['/uploads/a', '/uploads/b'])
})

it('brings nothing into another company', async () => {
  serve({ 'POST /api/agent/chat': refused })
  changeDraft(draft)
  const sending = send()
  // The same session and chat ids are set again, so the places look alike and only the person and
  // workspace differ. The refused draft must still not turn up here.
  openFor({ ...scope, person: 'u:other', workspaceId: 'other' })
  setAgentState(here)
  await sending
  expect(agentState().drafts).toEqual({})
})

it('sends nothing while the history is missing, and keeps what is typed meanwhile', async () => {
  // Used up one per opening of `t`: the first is refused, the second brings the history, the third
  // says that the conversation is gone.
  const answers = [() => json({}, 403), histories['GET /api/agent/sessions/t'], () => json({}, 404)]
  serve({ 'GET /api/agent/sessions/t': () => (answers.shift() ?? refused)() })
  changeDraft({ text: '以前写的' }, other)
  const opening = switchToSession('t')
  // Typed while the history is still loading, when `t` already has an older draft of its own.
  changeDraft({ text: '刚写的' })
  expect(canSendDraft(agentState())).toBe(false)
  await opening
  // After the failed opening only the new text shows, and it can't be sent.
  expect([agentState().history, draftIn(agentState()).text, canSendDraft(agentState())]).toEqual([
    'failed',
    '刚写的',
    false,
  ])
  await switchToSession('t')
  // Once the history is there, both drafts are joined, this time with the newer text first.
  expect([draftIn(agentState()).text, canSendDraft(agentState())]).toEqual(['刚写的\n以前写的', true])

  startNewConversation()
  await switchToSession('t', 'd')
  // Another window has deleted it: what was written for it can still be asked.
  expect(agentState().sessionId).toBeNull()
  // The merged draft outlives the conversation and now belongs to one that has no session yet.
  expect(draftIn(agentState()).text).toBe('刚写的\n以前写的')
})
