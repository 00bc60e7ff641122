/*
 * Checks when a phone's push token reaches the service and when it is taken back. `phone` plays
 * the bridge with a given permission and a list of events, and `show` renders a component that
 * does nothing but use the hook. What the service received is then compared, before and after
 * `unregisterPush`.
 */
import { act, createElement } from 'react'
import { createRoot } from 'react-dom/client'
import { beforeEach, expect, it, vi } from 'vitest'
import type { PhoneBridge, PushBridge } from '../platform/bridges.ts'
import { storeTokens } from '../request/tokens.ts'
import { accessToken, json, pathsOf, serve } from '../testing/service.ts'
import { unregisterPush, usePushRegistration } from './push.ts'

// Tells React that `act` is used here; it warns otherwise.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

const Shell = () => {
  usePushRegistration()
  return null
}
const preferences: PhoneBridge['preferences'] = { get: async () => null, set: async () => {}, remove: async () => {} }

/** A phone that answers a registration with these events, in this order. */
function phone(
  permission: 'undecided' | 'granted' | 'denied',
  events: ['registered' | 'failed', string][],
): PushBridge {
  // One listener for each event; a later one replaces the earlier.
  const listeners = new Map<string, (details: never) => void>()
  return {
    readPermission: async () => permission,
    // Would always grant, so the case of a denied permission also shows that a refusal isn't asked
    // about again.
    askPermission: async () => 'granted',
    on: (event, heard) => void listeners.set(event, heard),
    // Fires at once, to those who listen already. A hook that registered before it listened would
    // miss the token.
    register: async () => {
      for (const [event, details] of events) listeners.get(event)?.(details as never)
    },
    forgetListeners: vi.fn(async () => listeners.clear()),
  }
}

async function show(push?: PushBridge): Promise<void> {
  // Without a push bridge there is no phone at all, as in a browser.
  window.zelmoraPhone = push && { platform: 'ios', preferences, push }
  await act(async () => {
    createRoot(document.createElement('div')).render(createElement(Shell))
    // Permission, registration and request follow each other as promises; this gives them time to
    // finish inside `act`.
    await new Promise((done) => setTimeout(done, 20))
  })
}

beforeEach(() => {
  storeTokens(accessToken('ann'))
})
const service = { 'POST /api/push-tokens': () => json({}), 'DELETE /api/push-tokens': () => json({}) }

it('hands the token over once it has been allowed, and takes it back', async () => {
  const sent = serve(service)
  const push = phone('undecided', [['registered', 'abc']])
  await show(push)
  const body = { token: 'abc', platform: 'ios', device_info: { platform: 'ios', version: 'native' } }
  expect(sent.map((request) => request.body)).toEqual([body])
  await unregisterPush()
  // The second call must find nothing left: one DELETE, and the listeners forgotten once.
  await unregisterPush()
  expect(pathsOf(sent)).toEqual(['POST /api/push-tokens', 'DELETE /api/push-tokens'])
  expect(push.forgetListeners).toHaveBeenCalledOnce()
})

it.each([
  ['in a browser', undefined],
  ['without permission', phone('denied', [['registered', 'abc']])],
  [
    'after a failed registration, however late a token comes',
    phone('granted', [
      ['failed', 'x'],
      ['registered', 'abc'],
    ]),
  ],
])('sends nothing %s', async (_, push) => {
  const sent = serve(service)
  await show(push)
  // No token was handed over, so there is none to take back and no DELETE either.
  await unregisterPush()
  expect(sent).toEqual([])
})
