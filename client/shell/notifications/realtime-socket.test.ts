/*
 * Drives the realtime connection with a fake WebSocket and fake timers, and measures reconnects by
 * the seconds until a new socket appears. Each test starts with one socket to w1, made by
 * beforeEach, and plays the service's part by calling open, close or onmessage on it. The
 * connection keeps its state in module variables, so afterEach has to disconnect.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { authStore } from '#client/core/auth/session.ts'
import { clearTokens, saveTokens } from '#client/core/request/tokens.ts'
import { accessToken, json, serve } from '#client/core/testing/service.ts'
import { connectRealtime, disconnectRealtime, onRealtimeMessage, onRealtimeStatus } from './realtime-socket.ts'

/**
 * Records each instance in creation order. Unlike a browser's socket it calls its handlers at
 * once, within open and close, so a test need not wait for events.
 */
class Socket {
  static readonly OPEN = 1
  static readonly all: Socket[] = []
  readyState = 0
  sent: string[] = []
  onopen?: () => void
  onclose?: ((event: { code: number }) => void) | null
  onmessage?: (event: { data: string }) => void
  constructor(readonly url: string) {
    Socket.all.push(this)
  }
  send = (text: string) => void this.sent.push(text)
  open() {
    // Set before the handler runs, because pings are sent on an open socket only.
    this.readyState = Socket.OPEN
    this.onopen?.()
  }
  close(code = 1000) {
    this.readyState = 3
    this.onclose?.({ code })
  }
}
const latest = () => Socket.all.at(-1) as Socket

/** How long until the next socket, in seconds; undefined when none comes. */
async function secondsToNext(): Promise<number | undefined> {
  const before = Socket.all.length
  // Forty seconds is well beyond the longest delay of 16, so undefined really means that nothing
  // is planned.
  for (let seconds = 1; seconds <= 40; seconds++) {
    await vi.advanceTimersByTimeAsync(1000)
    if (Socket.all.length > before) return seconds
  }
  return undefined
}

/**
 * Counts session renewals; it also goes into the new token, so that one renewal can be told from
 * another.
 */
let renewals = 0
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', Socket)
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  Socket.all.length = 0
  renewals = 0
  serve({ 'GET /api/auth/session': () => json({ accessToken: accessToken('ann', ++renewals + 100) }) })
  void saveTokens(accessToken('ann'), 'refresh')
  // The token "first" differs from the stored one, so a URL shows which of the two was used.
  connectRealtime('w1', 'first')
})
afterEach(() => {
  disconnectRealtime()
  vi.useRealTimers()
})

it('waits longer after each failed attempt, and starts anew after an open one', async () => {
  const waits: unknown[] = []
  for (let i = 0; i < 6; i++) {
    latest().close(1006)
    waits.push(await secondsToNext())
  }
  // Doubles from 1 second and stops at 16. The socket is not opened in between, which would set
  // the count back.
  expect(waits).toEqual([1, 2, 4, 8, 16, 16])
  latest().open()
  latest().close(1006)
  expect(await secondsToNext()).toBe(1)
  expect(renewals, 'the stored token was still good').toBe(0)
})

it('gives up after four refusals in a row, asking for a new token each time', async () => {
  const waits: unknown[] = []
  // Each socket opens before it is refused. Opening alone must not clear the count of refusals, or
  // this would go on for ever.
  for (let i = 0; i < 4; i++) {
    latest().open()
    latest().close(4401)
    waits.push(await secondsToNext())
  }
  expect(waits).toEqual([1, 2, 4, undefined])
  // Three renewals for four refusals: the fourth gives up before asking.
  expect(renewals).toBe(3)
  expect(latest().url).not.toContain('first')
})

it('takes a connection that lasted as a good token', async () => {
  for (let i = 0; i < 6; i++) {
    latest().open()
    // Exactly the time after which a connection counts as proven, so the next refusal is the first
    // again and waits 1 second, six times over.
    await vi.advanceTimersByTimeAsync(45_000)
    latest().close(4401)
    expect(await secondsToNext()).toBe(1)
  }
})

it('has one socket only, of the present company, and none after a sign-out', async () => {
  const [first] = Socket.all
  // This close plans a reconnect to w1, which the connection to w2 has to cancel.
  first?.close(1006)
  connectRealtime('w2', 'second')
  expect(latest().url).toMatch(/^ws:.*\/ws\/w2\?token=second$/)
  expect(await secondsToNext()).toBeUndefined()
  // The sign-out is noticed as a change from a user to none, so a user has to be set first.
  authStore.setState({ user: { id: 'ann' } as never })
  authStore.setState({ user: null })
  expect(latest().readyState).toBe(3)
  expect(await secondsToNext()).toBeUndefined()
})

it('stops when the session is over, and goes on when only the service is away', async () => {
  serve({})
  latest().close(4401)
  // No answer within 40 seconds, yet the attempts go on underneath, as the next socket proves once
  // the service is back.
  expect(await secondsToNext()).toBeUndefined()
  serve({ 'GET /api/auth/session': () => json({ accessToken: accessToken('ann', 7) }) })
  expect(await secondsToNext()).toBeLessThanOrEqual(4)
  clearTokens()
  // A 401 is a verdict on the session, unlike the silence above, so this time no retry follows.
  serve({ 'GET /api/auth/session': () => json({}, 401) })
  latest().close(4401)
  expect(await secondsToNext()).toBeUndefined()
})

it('hands messages to those who listen for their type, and keeps the line warm', async () => {
  const heard: string[] = []
  const stop = [
    onRealtimeMessage('notification', () => heard.push('one')),
    onRealtimeMessage('*', ({ type }) => heard.push(type)),
    onRealtimeStatus((status) => heard.push(status)),
  ]
  latest().open()
  await vi.advanceTimersByTimeAsync(60_000)
  // Two pings in 60 seconds, at 30 and at 60.
  expect(latest().sent).toEqual(['ping', 'ping'])
  // The first three frames must pass without a sound or an error: a pong, broken JSON, and JSON
  // that holds no object.
  for (const data of ['pong', '{', 'null', '{"type":"notification"}', '{"type":"other"}'])
    latest().onmessage?.({ data })
  expect(heard).toEqual(['connected', 'one', 'notification', 'other'])
  // Listeners outlive the socket, so they are taken off here or would hear the tests that follow.
  for (const end of stop) end()
})
