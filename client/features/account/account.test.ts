/*
 * Checks the small decisions around signing in: where a finished sign-in may lead, which path
 * carries an invitation, what the email field offers, how a device is described, how a picture is
 * cropped and when a pending authorization is accepted. Most cases call plain functions with fixed
 * input; the last one works through sessionStorage, which is emptied before each test.
 */
import { beforeEach, expect, it, test, vi } from 'vitest'

// The stubs must stand before the modules load, hence the awaited imports below: a static import
// would be evaluated ahead of these calls.
vi.stubEnv('VITE_EXTERNAL_SIGN_IN_HOSTS', 'law.example.com')
vi.stubEnv('VITE_PRODUCT_DOMAIN', 'example.com')
const { confirmSignInTarget, resolveSignInTarget } = await import('./sign-in-target.ts')
const { pendingInviteTokenOf } = await import('./accept-pending-invite.ts')
const { suggestEmails } = await import('./email-input.tsx')
const { checkPendingFlow, forgetPendingFlow } = await import('./zuzezu-oauth.ts')
const { formatLastActive, deviceKindOf } = await import('./settings/last-active.ts')
const { centredSquare, jpegName, sourceArea } = await import('./settings/crop-picture.ts')

// Only https on the listed host, at the default port and without user info, counts as external.
// The URL parser reads a backslash as a slash and drops tabs, so those spellings name another host
// just as // does, and they end at the dashboard. In the last row the parser has lowered the host
// and removed :443.
test.each([
  ['/', 'internal', '/dashboard'],
  ['/journal-entries?id=1', 'internal', '/journal-entries?id=1'],
  ['/auth?reason=session-expired', 'internal', '/dashboard'],
  ['//law.example.com/', 'internal', '/dashboard'],
  ['/\\law.example.com/', 'internal', '/dashboard'],
  ['/\t/law.example.com/', 'internal', '/dashboard'],
  ['javascript:alert(1)', 'internal', '/dashboard'],
  ['http://law.example.com/', 'internal', '/dashboard'],
  ['https://me@law.example.com/', 'internal', '/dashboard'],
  ['https://law.example.com:8443/', 'internal', '/dashboard'],
  ['https://evil.example.com/', 'internal', '/dashboard'],
  ['https://LAW.example.com:443/a', 'external', 'https://law.example.com/a'],
])('a finished sign-in for %s leads %s to %s', (target, kind, url) =>
  expect(resolveSignInTarget(target)).toEqual({ kind, url }),
)

it('begins at the first page of the site that somebody signs in on', () => {
  vi.stubGlobal('location', { hostname: 'hk.example.com' })
  expect(resolveSignInTarget('/').url).toBe('/hk-profits-tax-workpapers')
  // Gives the real location back to the tests that follow.
  vi.unstubAllGlobals()
})

it('goes to another site only when that finds the session too', async () => {
  const target = 'https://law.example.com/a'
  expect(await confirmSignInTarget(target, async () => true)).toMatchObject({ kind: 'external' })
  expect(await confirmSignInTarget(target, async () => false)).toBeNull()
  // A check that rejects counts like one that finds no session.
  expect(await confirmSignInTarget(target, () => Promise.reject(new Error('offline')))).toBeNull()
  expect(await confirmSignInTarget('/ledger', async () => false)).toMatchObject({ url: '/ledger' })
})

test.each([
  ['/join?token=abc', 'abc'],
  ['/join', null],
  ['/join/more?token=abc', null],
  ['/auth?token=abc', null],
  ['http://', null],
])('the invitation in %s is %s', (path, token) => expect(pendingInviteTokenOf(path)).toBe(token))

it('completes addresses by the domains that people use', () => {
  expect(suggestEmails('li')).toEqual([])
  // With nothing typed after the @, the whole list is offered.
  expect(suggestEmails('li@')).toHaveLength(10)
  expect(suggestEmails('@')[0]).toMatch(/^@/)
  expect(suggestEmails('li@fox')).toEqual(['li@foxmail.com'])
  // An address that is already complete is not offered again.
  expect(suggestEmails('li@foxmail.com')).toEqual([])
})

const minute = 60_000
// Units are rounded down and change exactly at their limit: one millisecond short of a day is
// still 23 hours. A time in the future, as from a clock that runs ahead, reads as just now.
test.each([
  [-5 * minute, '刚刚'],
  [59 * minute, '59 分钟前'],
  [60 * minute, '1 小时前'],
  [24 * 60 * minute - 1, '23 小时前'],
  [24 * 60 * minute, '1 天前'],
])('a device used %i ms ago was active %s', (ago, text) => {
  const now = Date.now()
  expect(formatLastActive(new Date(now - ago).toISOString(), now)).toBe(text)
})

it('tells phones from computers', () => {
  expect(['Chrome · ANDROID', 'Safari · macOS', ''].map(deviceKindOf)).toEqual(['phone', 'computer', 'computer'])
})

it('cuts the square that is shown out of the picture itself', () => {
  const shown = { width: 800, height: 600, naturalWidth: 4000, naturalHeight: 3000 }
  const square = centredSquare(shown)
  // The side is nine tenths of the shorter edge, 600 × 0.9 = 540, and the rest is halved: (800 −
  // 540) / 2 = 130 and (600 − 540) / 2 = 30.
  expect(square).toMatchObject({ x: 130, y: 30, width: 540, height: 540 })
  // The picture is five times as large as it is shown (4000 / 800), so each number grows fivefold:
  // 130 becomes 650 and 540 becomes 2700.
  expect(sourceArea(square, shown)).toEqual({ x: 650, y: 150, width: 2700, height: 2700 })
  expect(['photo.final.png', 'avatar'].map(jpegName)).toEqual(['photo.final.jpg', 'avatar'])
})

const started = (ts: number, state = 'mine') =>
  sessionStorage.setItem('zelm_zuzezu_oauth_state', JSON.stringify({ state, ts }))
beforeEach(forgetPendingFlow)

it('takes back only what this tab has begun, within ten minutes, and once', () => {
  expect(checkPendingFlow('mine')).toEqual({ problem: '授权状态已过期，请重新登录' })
  // One second more than the ten minutes allowed.
  started(Date.now() - 601_000)
  expect(checkPendingFlow('mine')).toMatchObject({ problem: expect.stringContaining('校验失败') })
  started(Date.now())
  expect(checkPendingFlow('other')).toMatchObject({ problem: expect.stringContaining('校验失败') })
  // The same entry still serves after the wrong state was refused above, so a mismatch must not
  // use it up.
  expect(checkPendingFlow('mine')).toEqual({ target: '/' })
  sessionStorage.setItem('zelm_zuzezu_oauth_state', 'broken')
  expect(checkPendingFlow('mine')).toEqual({ problem: '授权状态无效' })
})
