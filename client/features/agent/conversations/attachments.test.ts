/*
 * Checks how uploads find their way into composer drafts, with the upload endpoint served by the
 * test. One case changes the conversation while a file is under way, the other lets the first of
 * six files fail and tries it again. Both read the outcome through draft, which reduces a
 * conversation to its file names and open uploads.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { storeWorkspaceId } from '#client/core/company/current-id.ts'
import { json, serve } from '#client/core/testing/service.ts'
import { adopt, agentState, draftIn, openFor } from '../state/state.ts'
import { attachFiles, retryUpload } from './attachments.ts'
import { startNewConversation } from './chats.ts'

const files = (...names: string[]) => names.map((name) => new File(['x'], name))
/**
 * Without an argument it reads the open conversation. A null session gives a null chat, any other
 * the chat 'c'.
 */
const draft = (sessionId: string | null = agentState().sessionId, chatId = sessionId && 'c') => {
  const { attachments, uploads } = draftIn({ ...agentState(), sessionId, chatId })
  return [attachments.map(({ name }) => name), uploads.map(({ file, error }) => [file.name, error])]
}

beforeEach(() => {
  storeWorkspaceId('w')
  openFor({ person: 'u:w', workspaceId: 'w', siteKey: 'cn' })
  vi.spyOn(console, 'error').mockReturnValue()
})

it('puts a file to the conversation for which it was attached, whichever is open by then', async () => {
  // Replaced by the promise's resolver, so the test decides when the upload ends.
  let arrive = () => {}
  const arrived = new Promise<void>((done) => {
    arrive = done
  })
  serve({ 'POST /api/storage/upload': () => arrived.then(() => json({ url: '/uploads/a' })) })
  void attachFiles(files('a.pdf'))
  // The conversation gets its ids, then another one is begun.
  adopt({ sessionId: 's', chatId: 'c' })
  startNewConversation()
  expect(draft()).toEqual([[], []])
  arrive()
  await vi.waitFor(() => expect(draft('s')).toEqual([['a.pdf'], []]))
  expect(draft()).toEqual([[], []])
})

it('keeps what failed for another try, and takes five files at most', async () => {
  // Only the first request fails. After that shift gives undefined, and each file gets its own
  // url.
  const answers = [json({ message: '磁盘已满，请稍后重试', code: 'FULL' }, 507)]
  serve({ 'POST /api/storage/upload': () => answers.shift() ?? json({ url: crypto.randomUUID() }) })
  void attachFiles(files('1', '2', '3', '4', '5', '6'))
  // The sixth file is never taken, and the failed one does not hold up the four behind it.
  await vi.waitFor(() => expect(draft()).toEqual([['2', '3', '4', '5'], [['1', expect.stringMatching(/[一-鿿]/)]]]))
  const [failed] = draftIn(agentState()).uploads
  if (failed) retryUpload(failed)
  // A retried file joins at the end, so '1' now comes last.
  await vi.waitFor(() => expect(draft()).toEqual([['2', '3', '4', '5', '1'], []]))
})
