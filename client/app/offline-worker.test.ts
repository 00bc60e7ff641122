/*
 * Checks where the service worker is registered and when a waiting deployment may take over.
 * Locks, the worker registration and the site's answer are faked, and time is moved by hand. A
 * takeover shows as a message to the waiting worker together with the new build id in storage.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { readStored, StorageKeys } from '#client/core/storage.ts'
import { watchUnsavedWork } from '#client/shell/unsaved-work.ts'
import { registerServiceWorker, shouldRegisterServiceWorker } from './offline-worker.ts'

const browser = { protocol: 'https:', isSupported: true, hasDesktopBridge: false, hasPhoneBridge: false }
it.each([
  [{}, true],
  [{ protocol: 'http:' }, true],
  [{ protocol: 'file:' }, false],
  [{ isSupported: false }, false],
  [{ hasDesktopBridge: true }, false],
  [{ hasPhoneBridge: true }, false],
])('given %o the worker is registered: %s', (change, expected) =>
  expect(shouldRegisterServiceWorker({ ...browser, ...change })).toBe(expected),
)

/** How many pages hold the lock together; alone it is given only while none does. */
let holders = 0
const locks = {
  // A shared holder counts for as long as its work runs. Any other request gets null while someone
  // holds the lock, and its work runs all the same.
  request: async (_: string, { mode }: LockOptions, work: (lock: unknown) => unknown) => {
    if (mode !== 'shared') return work(holders === 0 ? {} : null)
    holders += 1
    await work({})
    holders -= 1
  },
}
const waiting = { postMessage: vi.fn() }
const registration = { waiting, update: vi.fn(async () => undefined) }
const version = vi.fn()

let visibility = 'visible'
async function become(state: string) {
  visibility = state
  document.dispatchEvent(new Event('visibilitychange'))
  // Lets a minute pass, so that timers and promises started by the change have run before anything
  // is checked.
  await vi.advanceTimersByTimeAsync(60_000)
}

beforeEach(async () => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  holders = 0
  visibility = 'visible'
  Object.defineProperty(document, 'visibilityState', { configurable: true, get: () => visibility })
  const serviceWorker = { register: async () => registration, addEventListener: () => undefined }
  Object.assign(navigator, { locks, serviceWorker })
  vi.stubGlobal('fetch', version.mockResolvedValue({ ok: true, json: async () => ({ build: 'next' }) }))
  // Records the listeners that registration adds, so they can be taken off again. The document
  // outlives a test, and leftovers would react to the next one's events.
  vi.spyOn(document, 'addEventListener')
  await registerServiceWorker('present')
  expect(waiting.postMessage).toHaveBeenLastCalledWith({ type: 'RESTORE_FILES', build: 'present' })
  waiting.postMessage.mockClear()
})
afterEach(() => {
  // Has to run before the mocks are restored, which would end the record of calls.
  for (const [type, listener] of vi.mocked(document.addEventListener).mock.calls) {
    document.removeEventListener(type, listener)
  }
  vi.restoreAllMocks()
  vi.useRealTimers()
})

it.each([
  ['waits with unsaved work', false, () => watchUnsavedWork(() => true)],
  ['waits with another page in use', false, () => void holders++],
  ['waits with the site out of reach', false, () => void version.mockRejectedValue(new TypeError('Failed to fetch'))],
  ['takes over once nobody is at work', true, () => undefined],
])('a new deployment %s', async (_, takesOver, arrange) => {
  const undo = arrange()
  await become('visible')
  expect(registration.update).toHaveBeenCalled()
  // With the page in view the new version is only looked for; hiding the page is what allows the
  // change.
  expect(waiting.postMessage).not.toHaveBeenCalled()
  await become('hidden')
  expect(waiting.postMessage.mock.calls).toEqual(takesOver ? [[{ type: 'SKIP_WAITING' }]] : [])
  // The case that stores a build comes last, so those before it find null.
  expect(readStored(StorageKeys.BUILD_VERSION)).toBe(takesOver ? 'next' : null)
  undo?.()
})
