/*
 * Drives sendDraft against a served API and checks where text and attachments end up. A draft
 * belongs to a place, a session with its chat, in the shared agent state: sending takes it out at
 * once, and a failed request puts it back there, not into the conversation that happens to be open
 * by then. Replies are held back or queued so that moves and typing fall while a request is under
 * way.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { storeWorkspaceId } from '#client/core/company/current-id.ts'
import { json, type SentRequest, serve } from '#client/core/testing/service.ts'
import type { StoredFile } from '#domain/files.ts'
import { startNewConversation, switchToSession } from '../conversations/chats.ts'
import { agentState, changeDraft, draftIn, openFor, type Place, setAgentState } from '../state/state.ts'
import { canSendDraft, sendDraft } from './send-draft.ts'

const file: StoredFile = { url: '/uploads/a', fileId: 'f', sha256: 'x', name: 'a.pdf', mimeType: '', sizeBytes: 1 }
const draft = { text: '审查合同', attachments: [file], reviewFocus: '违约金' }
const nothing = { text: '', attachments: [], reviewFocus: '' }
const here = { sessionId: 's', chatId: 'c' }
const other = { sessionId: 't', chatId: 'd' }
const scope = { person: 'u:w', workspaceId: 'w', siteKey: 'cn' }
/**
 * Reads the draft of a given place, whichever conversation is open.
 */
const draftAt = (place: Place) => draftIn({ ...place, drafts: agentState().drafts })
const send = () => sendDraft('workspace', ({ text, attachments }) => ({ question: text, attachments }))

const session = ({ sessionId, chatId }: typeof here) => ({
  session: { id: sessionId, chatId, chats: [], messagesHistory: [], pending_runs: [] },
})
const histories = {
  'GET /api/agent/sessions/s': () => json(session(here)),
  'GET /api/agent/sessions/t': () => json(session(other)),
}
const refused = () => json({ code: 'AI_DISABLED', message: '当前工作区已关闭 AI 功能' }, 403)
/**
 * Rejects with a TypeError, as fetch does when the network fails.
 */
const cutOff = () => Promise.reject(new TypeError('Failed to fetch'))
/**
 * Answers in the form of the endpoint asked: an event stream that ends at once, or plain JSON.
 */
const answered = ({ path }: SentRequest) =>
  path.endsWith('/stream')
    ? new Response('data: {"type":"done"}\n\n', { headers: { 'content-type': 'text/event-stream' } })
    : json({ answer: '没有风险', session_id: 's', chat_id: 'c' })

beforeEach(() => {
  storeWorkspaceId('w')
  openFor(scope)
  setAgentState(here)
  vi.spyOn(console, 'error').mockReturnValue()
})

const goElsewhere = {
  stays: () => {},
  'opens another': () => switchToSession('t'),
  'begins anew': startNewConversation,
}

// Three fates, three ways to go and two drafts make 18 cases.
it.each(
  [
    { fate: 'refused', answer: refused, isTaken: false },
    { fate: 'cut off', answer: cutOff, isTaken: false },
    { fate: 'answered', answer: answered, isTaken: true },
  ].flatMap((one) =>
    Object.entries(goElsewhere).flatMap(([way, go]) => [
      { ...one, way, go, what: 'words', written: { ...nothing, text: '余额？' } },
      { ...one, way, go, what: 'a contract', written: draft },
    ]),
  ),
)('keeps $what where they were written if $fate, when their author $way', async ({ answer, isTaken, go, written }) => {
  // Holds the reply until `arrive` is called, so that the author can leave while the request is
  // still open.
  let arrive = () => {}
  const arrived = new Promise<void>((done) => {
    arrive = done
  })
  const reply = (request: SentRequest) => arrived.then(() => answer(request))
  // Both endpoints get the held reply, so a case works whichever of them its draft is sent to.
  serve({ ...histories, 'POST /api/agent/chat': reply, 'POST /api/agent/chat/stream': reply })
  changeDraft(written)
  const sending = send()
  // Checked before anything is awaited: the draft must be gone as soon as sending begins.
  expect(draftAt(here)).toMatchObject(nothing)
  await go()
  arrive()
  expect(await sending).toBe(isTaken)
  expect(draftAt(here)).toMatchObject(isTaken ? nothing : written)
  // A taken draft leaves no entry behind, and one that came back exists once, so no copy has
  // followed the author elsewhere.
  expect(Object.keys(agentState().drafts)).toHaveLength(isTaken ? 0 : 1)
})

it('puts what comes back before what was written meanwhile', async () => {
  serve({ 'POST /api/agent/chat': refused })
  changeDraft(draft)
  const sending = send()
  // Typed after sending has emptied the draft, so both texts claim the same place when the refusal
  // arrives.
  changeDraft({ text: '还有一件事', attachments: [{ ...file, url: '/uploads/b' }] })
  await sending
  expect(draftAt(here).text).toBe('审查合同\n还有一件事')
  expect(draftAt(here).attachments.map(({ url }) => url)).toEqual(['/uploads/a', '/uploads/b'])
})

it('brings nothing into another company', async () => {
  serve({ 'POST /api/agent/chat': refused })
  changeDraft(draft)
  const sending = send()
  openFor({ ...scope, person: 'u:other', workspaceId: 'other' })
  // The same session and chat ids are set again, so that only the person and workspace can keep
  // the old draft out.
  setAgentState(here)
  await sending
  expect(agentState().drafts).toEqual({})
})

it('sends nothing while the history is missing, and keeps what is typed meanwhile', async () => {
  // Replies for three openings in turn: refused, loaded, not found.
  const answers = [() => json({}, 403), histories['GET /api/agent/sessions/t'], () => json({}, 404)]
  serve({ 'GET /api/agent/sessions/t': () => (answers.shift() ?? refused)() })
  changeDraft({ text: '以前写的' }, other)
  const opening = switchToSession('t')
  // Typed while the conversation is still opening, so it must survive the failure that follows.
  changeDraft({ text: '刚写的' })
  expect(canSendDraft(agentState())).toBe(false)
  await opening
  expect([agentState().history, draftIn(agentState()).text, canSendDraft(agentState())]).toEqual([
    'failed',
    '刚写的',
    false,
  ])
  await switchToSession('t')
  // Once the history has loaded, the words typed meanwhile join the older draft and stand before
  // it.
  expect([draftIn(agentState()).text, canSendDraft(agentState())]).toEqual(['刚写的\n以前写的', true])

  // Leaves the conversation first, so that the next switch asks the service again and gets the
  // 404.
  startNewConversation()
  await switchToSession('t', 'd')
  // Another window has deleted it: what was written for it can still be asked.
  expect(agentState().sessionId).toBeNull()
  expect(draftIn(agentState()).text).toBe('刚写的\n以前写的')
})

it('begins a new conversation with what was written for one that another window has deleted', async () => {
  serve({ 'POST /api/agent/chat/stream': () => json({ code: 'NOT_FOUND', message: '会话不存在或已被删除' }, 404) })
  changeDraft({ text: '余额？' })
  await send()
  // The session id is cleared but the text stays, so sending again would begin a new conversation.
  expect([agentState().sessionId, draftIn(agentState()).text]).toEqual([null, '余额？'])
  expect(agentState().error?.message).toContain('已被删除')
})
