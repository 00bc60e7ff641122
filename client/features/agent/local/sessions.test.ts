/*
 * Checks how conversations are kept in `localStorage` for one user and workspace: their names and
 * order, how those of the service are merged, and what happens with broken or full storage. `turn`
 * appends a question with a fixed answer, and the tests read the outcome back through the store's
 * own functions. Storage is cleared before each test, so none depends on another.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import * as store from './sessions.ts'

const scope = { userId: 'u', workspaceId: 'w' }
const key = 'zelm_agent_local_sessions_v2:["u","w"]'
const turn = (localSessionId: string, question: string, more: object = {}) =>
  store.appendLocalTurn({ scope, localSessionId, question, answer: '好的', module: 'general', ...more })

beforeEach(() => localStorage.clear())

it('names a conversation by its first question, and keeps the one in use in front', () => {
  turn('a', '一'.repeat(45))
  turn('b', '别的')
  turn('a', '再问一句', { nativeSessionId: 'n' })
  // An empty native id must not replace the known one: "n" is still expected below.
  turn('a', '还有', { nativeSessionId: '' })
  const [first, second] = store.readLocalSessions(scope)
  // The name is the first 30 of the question's 45 characters, and later questions don't change it.
  expect(first).toMatchObject({ sessionName: '一'.repeat(30), totalTurns: 3, nativeSessionId: 'n' })
  expect(first?.messages).toHaveLength(6)
  expect(second?.localSessionId).toBe('b')
})

it('lists conversations of the service once, and others by their own id', () => {
  turn('a', '第一个', { cloudSessionId: 'c', cloudChatId: 'c1' })
  // Two chats of one service session become a single entry with 1 + 1 = 2 turns, named after the
  // one used last.
  turn('b', '第二个', { cloudSessionId: 'c', cloudChatId: 'c2' })
  turn('d', '只在本机')
  expect(
    store.listLocalSessions(scope).map(({ id, sessionName, totalTurns }) => [id, sessionName, totalTurns]),
  ).toEqual([
    ['local:d', '只在本机', 1],
    ['c', '第二个', 2],
  ])
  expect(store.findLocalSession(scope, 'c', 'c1')).toMatchObject({ id: 'c', localSessionId: 'a' })
  expect(store.archiveLocalSession(scope, 'local:d')).toBe(true)
  expect(store.listLocalSessions(scope, 'archived').map(({ id }) => id)).toEqual(['local:d'])
  // Removes both chats of the session, which leaves only "d".
  expect(store.deleteLocalSession(scope, 'c')).toBe(true)
  expect(store.readLocalSessions(scope)).toHaveLength(1)
  const before = localStorage.getItem(key)
  expect(store.archiveLocalSession(scope, 'unknown')).toBe(false)
  expect(localStorage.getItem(key)).toBe(before)
})

// Covers empty text, broken JSON, JSON that isn't an array, and an array whose items are no usable
// conversations.
it.each(['', '{', '{}', '[1,{"localSessionId":"x"}]'])('reads %j as nothing', (text) => {
  localStorage.setItem(key, text)
  expect(store.readLocalSessions(scope)).toEqual([])
})

it('makes room for a new turn where the storage is full', () => {
  for (const id of ['a', 'b', 'c', 'd']) turn(id, id.repeat(200))
  // The limit is exactly what four conversations take, so a fifth fits only if older ones give
  // way.
  const limited = localStorage.getItem(key)?.length ?? 0
  const { setItem } = Storage.prototype
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, name, value) {
    if (value.length > limited) throw new DOMException('full', 'QuotaExceededError')
    setItem.call(this, name, value)
  })
  turn('e', '新的问题')
  full.mockRestore()
  expect(store.readLocalSessions(scope).map(({ localSessionId }) => localSessionId)).toEqual(['e', 'd'])
})
