/*
 * Runs the session store against a fake service and a fake clock: restoring at the start, renewal,
 * signing in and out, and changes made by other tabs. Each test names the routes that answer; a
 * route left out stands for a service that can't be reached. Store, tokens and timers outlive a
 * single test, so the hooks around each one reset them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CURRENT_TERMS_VERSION } from '#domain/account/terms.ts'
import { queryClient } from '../cache/client.ts'
import { currentWorkspaceId, storeWorkspaceId } from '../company/current-id.ts'
import { clearTokens, followOtherTabs, getTokens, onForeignChange, saveTokens } from '../request/tokens.ts'
import { accessToken, json, pathsOf, type SentRequest, serve } from '../testing/service.ts'
import {
  authStore,
  completeSignIn,
  endSession,
  followForeignChange,
  restoreSession,
  signIn,
  signOut,
  stopRenewals,
  takeExpiry,
} from './session.ts'
import { initialsAvatar } from './user.ts'

/**
 * Any version of the terms but the present one makes the store ask for consent.
 */
const profileOf = (id: string, terms: string | null = CURRENT_TERMS_VERSION) => ({
  id,
  email: `${id}@example.com`,
  name: null,
  terms_accepted_version: terms,
})

/** The service knows people by their token. */
const profile = ({ headers }: SentRequest) => {
  // The middle part of the token is its payload, and `sub` in it names the user. A request with
  // Bob's token is thus answered with Bob's profile, and one without a token with 401.
  const payload = headers.get('Authorization')?.split('.')[1]
  return payload ? json(profileOf((JSON.parse(atob(payload)) as { sub: string }).sub)) : json({}, 401)
}
/**
 * The two failures must not be mixed up: a 401 ends the session, a 503 only makes the service
 * unreachable.
 */
const refused = () => json({}, 401)
const down = () => json({}, 503)
/**
 * Does the part of AuthProvider, which answers the same event by ending the session.
 */
const announced = () => endSession()

beforeEach(() => {
  vi.useFakeTimers()
  window.addEventListener('auth:session-expired', announced)
  clearTokens()
  authStore.setState({ user: null, loading: true, isUnreachable: false, hasExpired: false, needsTermsConsent: false })
})
afterEach(() => {
  // A signed-in test leaves a renewal planned, which has to be called off before the real clock
  // returns.
  stopRenewals()
  window.removeEventListener('auth:session-expired', announced)
  vi.useRealTimers()
})

const state = () => {
  const { user, loading, isUnreachable, hasExpired } = authStore.getState()
  return { user: user?.id ?? null, loading, isUnreachable, hasExpired }
}
/**
 * The tests spread their differences over this state, so a field that they don't name must have
 * its value from here.
 */
const signedOut = { user: null, loading: false, isUnreachable: false, hasExpired: false }

// With a spent token the session route is refused first, and the refresh route then decides: a new
// token lets Ann in, a 401 ends her session. If neither can be reached, a profile that still
// answers is enough to show her.
test.each([
  {
    name: 'valid token',
    expiresIn: 900,
    answers: { 'GET /api/auth/profile': profile },
    is: { user: 'ann' },
    keeps: true,
  },
  {
    name: 'spent token, live session',
    expiresIn: -5,
    answers: {
      'GET /api/auth/session': refused,
      'POST /api/auth/refresh': () => json({ accessToken: accessToken('ann', 2) }),
      'GET /api/auth/profile': profile,
    },
    is: { user: 'ann' },
    keeps: true,
  },
  {
    name: 'ended session',
    expiresIn: -5,
    answers: { 'GET /api/auth/session': refused, 'POST /api/auth/refresh': refused },
    is: { hasExpired: true },
    keeps: false,
  },
  {
    name: 'service down',
    expiresIn: 900,
    answers: { 'GET /api/auth/profile': down },
    is: { isUnreachable: true },
    keeps: true,
  },
  {
    name: 'no network, profile kept by the worker',
    expiresIn: -5,
    answers: { 'GET /api/auth/profile': profile },
    is: { user: 'ann' },
    keeps: true,
  },
  { name: 'no network', expiresIn: -5, answers: {}, is: { isUnreachable: true }, keeps: true },
])('start with $name', async ({ expiresIn, answers, is, keeps }) => {
  void saveTokens(accessToken('ann', 1, expiresIn), 'r1')
  serve(answers as Parameters<typeof serve>[0])
  void restoreSession()
  // Leaves time for repeated attempts before the outcome is judged.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(state()).toEqual({ ...signedOut, ...is })
  // Only a refusal costs the refresh token; an outage keeps it, so the session can be taken up
  // again later.
  expect(getTokens().refresh).toBe(keeps ? 'r1' : null)
})

test('an unreachable service is asked again by itself', async () => {
  void saveTokens(accessToken('ann'), 'r1')
  // Read anew at every request, so the service can recover in the middle of the test.
  let answer: typeof profile = down
  serve({ 'GET /api/auth/profile': (request) => answer(request) })
  void restoreSession()
  await vi.advanceTimersByTimeAsync(5000)
  expect(state().isUnreachable).toBe(true)
  answer = profile
  await vi.advanceTimersByTimeAsync(30_000)
  expect(state()).toEqual({ ...signedOut, user: 'ann' })
})

// The first token lasts 600 s, so its renewal is due at 540 s: none has happened at 538 s, one at
// 541 s. The new token is already 100 s past its end, as on a computer whose clock runs ahead.
// Renewing at once would loop without a pause, yet the next 61 s bring just two more.
test('a token is renewed a minute before its end, and on a fast clock at most twice a minute', async () => {
  const sent = serve({
    'GET /api/auth/profile': profile,
    'GET /api/auth/session': refused,
    'POST /api/auth/refresh': () => json({ accessToken: accessToken('ann', 2, -100) }),
  })
  const renewals = () => pathsOf(sent).filter((path) => path === 'POST /api/auth/refresh').length
  await completeSignIn({ accessToken: accessToken('ann', 1, 600), refreshToken: 'r1' })
  await vi.advanceTimersByTimeAsync(538_000)
  expect(renewals()).toBe(0)
  await vi.advanceTimersByTimeAsync(3000)
  expect(renewals()).toBe(1)
  await vi.advanceTimersByTimeAsync(61_000)
  expect(renewals()).toBe(3)
})

test('the same user’s record stays the same object over a renewal', async () => {
  serve({ 'GET /api/auth/profile': profile })
  await completeSignIn({ accessToken: accessToken('ann'), refreshToken: 'r1' })
  const { user } = authStore.getState()
  await restoreSession()
  // Compares identity, not content: a fresh object would rebuild the context value and render all
  // its readers again.
  expect(authStore.getState().user).toBe(user)
})

test('signing out leaves nothing for the next user, even when the service can’t be told', async () => {
  // The logout route is left out on purpose, so the clearing below can't depend on an answer.
  serve({ 'GET /api/auth/profile': () => json(profileOf('ann', 'old')) })
  await completeSignIn({ accessToken: accessToken('ann'), refreshToken: 'r1' })
  expect(authStore.getState().needsTermsConsent).toBe(true)
  storeWorkspaceId('w1')
  queryClient.setQueryData(['accounts', 'w1'], ['现金'])
  expect(await signOut()).toEqual({ error: null })
  expect(authStore.getState()).toMatchObject({ user: null, needsTermsConsent: false, hasExpired: false })
  expect(getTokens()).toEqual({ access: null, refresh: null })
  expect(currentWorkspaceId()).toBeNull()
  expect(queryClient.getQueryCache().getAll()).toEqual([])
})

test('a sign-out holds though the service only hears of it at the next start', async () => {
  serve({ 'GET /api/auth/profile': profile })
  await completeSignIn({ accessToken: accessToken('ann'), refreshToken: 'r1' })
  await signOut()
  // The old session is still alive for the service and would let Ann in again; the sign-out that
  // it hasn't heard of must win.
  const live = {
    'GET /api/auth/session': () => json({ accessToken: accessToken('ann') }),
    'GET /api/auth/profile': profile,
  }
  serve(live)
  await restoreSession()
  expect(state()).toEqual(signedOut)
  const sent = serve({ ...live, 'GET /api/auth/session': refused, 'POST /api/auth/logout': () => json({}) })
  await restoreSession()
  // The overdue logout goes first, because asking for the session before it could bring the old
  // one back.
  expect(pathsOf(sent)).toEqual(['POST /api/auth/logout', 'GET /api/auth/session'])
  expect(state()).toEqual(signedOut)
})

test('another tab lets in somebody else: this page follows and forgets the first user', async () => {
  serve({ 'GET /api/auth/profile': profile })
  await completeSignIn({ accessToken: accessToken('ann'), refreshToken: 'r1' })
  queryClient.setQueryData(['payroll', 'w1'], ['工资'])
  const stop = onForeignChange(followForeignChange)
  // Written straight to the storage, as another tab would do it. A page gets no storage event for
  // its own writes, so followOtherTabs is called by hand.
  localStorage.setItem('zelm_access_token', accessToken('bob'))
  localStorage.setItem('zelm_refresh_token', 'b1')
  followOtherTabs()
  // Ann and her cached data are gone at once, before Bob's profile has arrived.
  expect(state()).toEqual({ ...signedOut, loading: true })
  expect(queryClient.getQueryCache().getAll()).toEqual([])
  await vi.advanceTimersByTimeAsync(10)
  expect(state()).toEqual({ ...signedOut, user: 'bob' })

  localStorage.clear()
  followOtherTabs()
  expect(state()).toEqual({ ...signedOut, hasExpired: true })
  // The notice of expiry is handed out once; taking it also clears it.
  expect([takeExpiry(), takeExpiry()]).toEqual([true, false])
  stop()
})

test.each([
  { how: 'their user signs out elsewhere', leave: signOut, hasExpired: false },
  { how: 'they are over', leave: () => clearTokens(), hasExpired: true },
])('sessions end in other tabs since $how: expired is $hasExpired', async ({ leave, hasExpired }) => {
  serve({ 'GET /api/auth/profile': profile, 'POST /api/auth/logout': () => json({}) })
  await completeSignIn({ accessToken: accessToken('ann'), refreshToken: 'r1' })
  // Leaving and then putting the old state back makes this page look like a second tab that still
  // shows Ann. Only what was left outside the store can then tell a wished sign-out from an
  // expiry.
  const here = authStore.getState()
  await leave()
  authStore.setState(here)
  followForeignChange('ended')
  expect(state()).toEqual({ ...signedOut, hasExpired })
})

test('a refused password and an unreadable profile both come back as the error', async () => {
  serve({ 'POST /api/auth/login': () => json({ code: 'INVALID_CREDENTIALS', message: '邮箱或密码错误' }, 400) })
  expect((await signIn('ann@example.com', 'x')).error).toMatchObject({ message: '邮箱或密码错误' })
  serve({
    'POST /api/auth/login': () => json({ accessToken: accessToken('ann'), refreshToken: 'r1' }),
    'GET /api/auth/profile': () => json({}, 500),
  })
  // Not awaited yet: the attempts to read the profile pause on the fake clock, which has to be
  // moved on first.
  const outcome = signIn('ann@example.com', 'x')
  await vi.advanceTimersByTimeAsync(5000)
  expect((await outcome).error).toMatchObject({ status: 500 })
  // The sign-in itself succeeded, so its tokens stay although the profile couldn't be read.
  expect(getTokens().refresh).toBe('r1')
})

test('initials take the place of a missing picture', () => {
  // The picture is an encoded SVG, so it is decoded before its text is taken out. Two words give
  // the first letter of each, as in AL; a single word gives its first two characters.
  const drawn = (name: string) => />([^<]*)<\/text>/.exec(decodeURIComponent(initialsAvatar(name)))?.[1]
  expect(['Ann Lee', '王小明', 'ann', ''].map(drawn)).toEqual(['AL', '王小', 'AN', ''])
})
