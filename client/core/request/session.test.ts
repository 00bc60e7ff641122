/*
 * Checks how the page renews, takes over and loses its session, with a stubbed fetch in place of
 * the service. `saveTokens` fills page memory and storage together, while a direct write to a
 * storage key changes storage alone, as another tab would. The requests sent and what `getTokens`
 * returns afterwards show which path was taken.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { accessToken, json, pathsOf, type SentRequest, serve } from '../testing/service.ts'
import { apiFetch } from './api-fetch.ts'
import { isSessionRefreshUnavailable, refreshSession } from './refresh-session.ts'
import { clearTokens, decodeJwtPayload, followOtherTabs, getTokens, onForeignChange, saveTokens } from './tokens.ts'

const ACCESS = 'zelm_access_token'
const REFRESH = 'zelm_refresh_token'
const dead = accessToken('ann', 1)
/**
 * Same user as `dead` but another string: the number in the payload keeps the two apart, and
 * renewal compares users by `sub`.
 */
const fresh = accessToken('ann', 2)
const bobs = accessToken('bob')
const refused = () => json({}, 401)

const ended = vi.fn()
window.addEventListener('auth:session-expired', ended)

beforeEach(() => {
  // Page memory outlives a test, so emptying local storage alone would leave the last tokens in
  // force.
  clearTokens()
  localStorage.setItem('zelm_workspace_id', 'w1')
  ended.mockClear()
})

const onlyFor =
  (token: string, answer = () => json({ ok: true })) =>
  ({ headers }: SentRequest) =>
    headers.get('Authorization') === `Bearer ${token}` ? answer() : refused()

test('twenty calls with a dead token renew the session once and repeat themselves with their own bodies', async () => {
  // No await is needed: memory and storage are written before `saveTokens` first waits, which it
  // does only for the phone shell's copy.
  void saveTokens(dead, 'r1')
  const sent = serve({
    'GET /api/auth/session': refused,
    'POST /api/auth/refresh': ({ body }) =>
      (body as { token: string }).token === 'r1' ? json({ accessToken: fresh, refreshToken: 'r2' }) : refused(),
    'POST /api/journal-entries': onlyFor(fresh),
  })
  const numbers = Array.from({ length: 20 }, (_, number) => number)
  const call = (number: number) =>
    apiFetch('/api/journal-entries', { method: 'POST', body: JSON.stringify({ number }) })
  await Promise.all(numbers.map(call))

  // A second renewal would present `r1` again after it had been exchanged for `r2`.
  expect(pathsOf(sent).filter((path) => path === 'POST /api/auth/refresh')).toHaveLength(1)
  const repeated = sent.filter(({ headers }) => headers.get('Authorization') === `Bearer ${fresh}`)
  // Repeats may go out in any order, so the numbers are sorted; each of 0 to 19 must occur exactly
  // once.
  expect(repeated.map(({ body }) => (body as { number: number }).number).sort((a, b) => a - b)).toEqual(numbers)
  expect(getTokens()).toEqual({ access: fresh, refresh: 'r2' })
})

test('a refusal that arrives after the renewal takes the new token at once', async () => {
  void saveTokens(fresh, 'r2')
  const sent = serve({})
  // The second argument is the token that was refused. The page already holds another one, so that
  // is returned without a request.
  expect(await refreshSession('/api/accounts', dead)).toBe(fresh)
  expect(sent).toEqual([])
})

test('a renewal by another tab is taken over instead of spending the old refresh token', async () => {
  void saveTokens(dead, 'r1')
  // Written past `saveTokens`, so the page still remembers `dead` and `r1` until it looks into
  // storage.
  localStorage.setItem(ACCESS, fresh)
  localStorage.setItem(REFRESH, 'r2')
  const sent = serve({ 'GET /api/accounts': onlyFor(fresh) })
  expect((await apiFetch('/api/accounts')).ok).toBe(true)
  // The first call is refused with `dead`, the second succeeds with `fresh`; no refresh request
  // lies between them.
  expect(pathsOf(sent)).toEqual(['GET /api/accounts', 'GET /api/accounts'])
  expect(getTokens()).toEqual({ access: fresh, refresh: 'r2' })
})

test('a cookie that belongs to another user is ignored', async () => {
  void saveTokens(dead, 'r1')
  serve({
    'GET /api/auth/session': () => json({ accessToken: bobs }),
    'POST /api/auth/refresh': () => json({ accessToken: fresh }),
  })
  expect(await refreshSession()).toBe(fresh)
  // Bob's token from the cookie is passed over for the refresh answer. That one brings no refresh
  // token, so `r1` stays.
  expect(getTokens()).toEqual({ access: fresh, refresh: 'r1' })
})

test('what another tab does to the session is followed, and never answered in the new user’s name', async () => {
  const heard = vi.fn()
  const stop = onForeignChange(heard)
  void saveTokens(dead, 'r1')
  const sent = serve({ 'POST /api/journal-entries': refused })
  localStorage.setItem(ACCESS, bobs)
  localStorage.setItem(REFRESH, 'b1')
  await expect(apiFetch('/api/journal-entries', { method: 'POST', body: '{}' })).rejects.toMatchObject({
    code: 'SESSION_EXPIRED',
  })
  // A single entry proves that the body was not sent again with Bob's token.
  expect(pathsOf(sent)).toEqual(['POST /api/journal-entries'])
  expect(heard.mock.calls).toEqual([['other-user']])
  // Ending this page's session must leave the other tab's tokens in storage.
  expect(localStorage.getItem(ACCESS)).toBe(bobs)

  localStorage.clear()
  // Memory holds Bob's tokens by now and storage is empty, which reads as the end of the session.
  followOtherTabs()
  expect(heard).toHaveBeenLastCalledWith('ended')
  expect(getTokens()).toEqual({ access: null, refresh: null })
  // Listeners live in the module and would otherwise hear the changes of later tests.
  stop()
})

test('tokens that arrive after signing out are dropped', async () => {
  void saveTokens(dead, 'r1')
  serve({
    'GET /api/auth/session': refused,
    'POST /api/auth/refresh': () => {
      // Signing out while the answer is under way raises the session number, so the tokens that
      // come back belong to an older session.
      clearTokens()
      return json({ accessToken: fresh, refreshToken: 'r2' })
    },
  })
  expect(await refreshSession()).toBeNull()
  expect(localStorage.getItem(ACCESS)).toBeNull()
})

const down = () => json({}, 503)
/**
 * Status 200 with HTML: success by its status, yet no JSON to take a token from.
 */
const wifiPage = () => new Response('<html>欢迎使用酒店网络</html>')

// Among these cases only a 401 from both addresses ends the session. A 503, a foreign page or an
// answer without a token says nothing about it, so `r1` is kept for another attempt.
test.each([
  { name: 'refused', session: refused, refresh: refused, result: null, keeps: false, announces: true },
  { name: 'service down', session: down, refresh: down, result: 'unavailable', keeps: true, announces: false },
  { name: 'page of a hotel network', session: wifiPage, refresh: wifiPage, result: 'unavailable', keeps: true },
  { name: 'answer without a token', session: refused, refresh: () => json({}), result: 'unavailable', keeps: true },
  { name: 'cookie session', session: () => json({ accessToken: fresh }), refresh: down, result: fresh, keeps: true },
])('renewal: $name', async ({ session, refresh, result, keeps, announces = false }) => {
  void saveTokens(dead, 'r1')
  serve({ 'GET /api/auth/session': session, 'POST /api/auth/refresh': refresh })
  const outcome = await refreshSession('/api/accounts').catch((error: unknown) =>
    isSessionRefreshUnavailable(error) ? 'unavailable' : error,
  )
  expect(outcome).toBe(result)
  expect(getTokens().refresh).toBe(keeps ? 'r1' : null)
  expect(ended).toHaveBeenCalledTimes(announces ? 1 : 0)
})

test('a visitor has no session to lose', async () => {
  serve({ 'GET /api/auth/session': refused })
  expect(await refreshSession('/api/auth/profile')).toBeNull()
  expect(ended).not.toHaveBeenCalled()
})

test('payloads are read as base64url', () => {
  // The characters `:"?` encode to `OiI/`, so this payload really contains a `/` that has to
  // travel as `_` and be turned back.
  expect(decodeJwtPayload(`x.${btoa('{"sub":"?>~"}').replace(/\+/g, '-').replace(/\//g, '_')}`)).toEqual({ sub: '?>~' })
  expect(decodeJwtPayload('no token')).toBeNull()
})
