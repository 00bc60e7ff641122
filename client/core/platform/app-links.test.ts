/*
 * Checks how links from outside become paths of the client, and how a follower hands them on. A
 * table runs single links through the parser. The last test drives a fake phone bridge, whose
 * start link resolves at once and whose later links are sent by calling the recorded listener.
 */
import { beforeEach, expect, it, vi } from 'vitest'

vi.mock('../settings.ts', async (original) => ({
  ...(await original<object>()),
  apiBaseUrl: 'https://work.example.com',
}))
const { followAppLinks, parseAppLink } = await import('./app-links.ts')

const heard: ((url: string) => void)[] = []
const links = {
  launchUrl: async () => 'https://work.example.com/join?token=1',
  onOpen: (listener: (url: string) => void) => {
    heard.push(listener)
    return () => undefined
  },
}
const preferences = { get: async () => null, set: async () => undefined, remove: async () => undefined }

beforeEach(() => {
  window.zelmoraPhone = { platform: 'ios', pageScheme: 'shell:', preferences, links }
})

it.each([
  ['https://work.example.com/join?token=1#top', '/join?token=1#top'],
  ['https://work.example.com/join-workspace?token=1', '/join?token=1'],
  ['https://work.example.com/join-workspace/a', '/join/a'],
  ['https://work.example.com/join-workspaces', '/join-workspaces'],
  ['zelm://join/whatever?token=1', '/join?token=1'],
  ['zelm://ledger', null],
  ['shell://dashboard/', '/dashboard'],
  ['shell://invoices/7?tab=a', '/invoices/7?tab=a'],
  ['http://work.example.com/join', null],
  ['https://work.example.com.evil.test/join', null],
  ['join', null],
])('%s opens %s', (link, path) => expect(parseAppLink(link)).toBe(path))

it('opens the link that started the app and later ones, but no page that is there already', async () => {
  const open = vi.fn()
  const stop = followAppLinks(open)
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith('/join?token=1'))
  // With the page now at `/ledger`, the loop's first link equals the present address and is
  // dropped, while `/accounts` goes through.
  history.replaceState(null, '', '/ledger')
  for (const path of ['/ledger', '/accounts']) heard[0]?.(`https://work.example.com${path}`)
  stop()
  // The fake's own unsubscribing does nothing, so this link still reaches the listener; the
  // follower's `isOver` flag alone keeps it from `open`.
  heard[0]?.('https://work.example.com/settings')
  expect(open.mock.calls).toEqual([['/join?token=1'], ['/accounts']])
})
