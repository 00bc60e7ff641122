/*
 * Checks which of address and open conversation leads the other, and how a request for a new
 * conversation is taken out of the query. Both work on plain values, without router or store.
 */
import { expect, it } from 'vitest'
import { resolveConversationUrlAction, takeNewConversationRequest } from './address.ts'

/** "a1": conversation a, chat 1. */
const at = (text: string) => ({ sessionId: text[0] ?? null, chatId: text[1] ?? null })

// Columns after the name: address, open, agreed, action. With address 'a' and both others 'a1' the
// address has changed, but without a chat it fits the open conversation, so nothing is loaded
// again.
it.each([
  ['the first showing of a link', 'b', 'a1', null, 'restore-state'],
  ['the first showing without one', '', 'a1', null, 'sync-url'],
  ['a link followed while another is open', 'b1', 'a1', 'a1', 'restore-state'],
  ['a link to another chat', 'a2', 'a1', 'a1', 'restore-state'],
  ['a link to the open conversation', 'a', 'a1', 'a1', 'sync-url'],
  ['the menu, which names none', '', 'a1', 'a1', 'sync-url'],
  ['a conversation opened from the list', 'a1', 'b1', 'a1', 'sync-url'],
  ['a chat that has become known', 'a', 'a1', 'a', 'sync-url'],
  ['a new conversation', 'a1', '', 'a1', 'sync-url'],
  ['a link followed after another was opened beside a page', 'c1', 'b1', 'a1', 'restore-state'],
  ['both where they were', 'a1', 'a1', 'a1', 'none'],
])('follows %s', (_what, address, open, agreed, action) => {
  const standing = { address: at(address), open: at(open), agreed: agreed === null ? null : at(agreed) }
  expect(resolveConversationUrlAction(standing)).toBe(action)
})

it('takes a request for a new conversation out of the address, and leaves the task', () => {
  const taken = (query: string) => {
    const { isRequested, parameters } = takeNewConversationRequest(new URLSearchParams(query))
    return `${isRequested} ${parameters}`
  }
  // Only the exact value 1 counts; with 2 the query comes back whole, session included.
  expect(taken('new=1&session=a&chat=b&task=t')).toBe('true task=t')
  expect(taken('new=2&session=a')).toBe('false new=2&session=a')
})
