/*
 * Checks the rules by which the service worker tells pages from service addresses, picks the
 * requests and answers it may keep, and names what it keeps. Signed-in users are stood in for by
 * headers with a test token, so no worker or cache is started. The last two tests are a pair: one
 * wants different keys, the other equal ones.
 */
import { expect, it } from 'vitest'
import { accessToken } from '#client/core/testing/service.ts'
import { cacheKey, isCachedAnswer, isCachedRequest, isPage } from './rules.ts'

/**
 * Without a second argument the company is `a`, so two calls for one user differ only where a test
 * names another company.
 */
const headersOf = (user: string, workspace = 'a') =>
  new Headers({ authorization: `Bearer ${accessToken(user)}`, 'x-workspace-id': workspace })

// `/apiary` passes because `api` must be followed by a slash or the end of the path to count as
// the service's. `/version.json` fails on the dot in its last part.
it.each([
  ['/', true],
  ['/journal-entries', true],
  ['/oauth/authorize', true],
  ['/apiary', true],
  ['/api/files/1/download', false],
  ['/ws/1', false],
  ['/health', false],
  ['/uploads/contract', false],
  ['/version.json', false],
  ['/reference/faq.html', false],
])('%s is a page of the client: %s', (path, expected) => expect(isPage(path)).toBe(expected))

// Below `/api/auth/` whole paths are compared, so `/api/auth/profile/data-export` is not let in by
// its beginning.
it.each([
  ['/api/accounts', true],
  ['/api/auth/profile', true],
  ['/api/auth/profile/preferences', true],
  ['/api/auth/profile/data-export', false],
  ['/api/auth/session', false],
  ['/health', false],
])('answers to %s may be kept: %s', (path, expected) => {
  expect(isCachedRequest(path, headersOf('ann'))).toBe(expected)
  expect(isCachedRequest(path, new Headers()), 'nobody is signed in').toBe(false)
})

it('keeps good data, no files and no failures', () => {
  const keeps = (status: number, headers: Record<string, string>) =>
    isCachedAnswer(new Response('{}', { status, headers }))
  // The charset shows that only the beginning of the content type is compared.
  const json = { 'content-type': 'application/json; charset=utf-8' }
  expect(keeps(200, json)).toBe(true)
  expect(keeps(404, json)).toBe(false)
  expect(keeps(200, { 'content-type': 'text/csv' })).toBe(false)
  expect(keeps(200, { ...json, 'content-disposition': 'attachment' })).toBe(false)
})

it('keeps apart what one address answers to users and companies', () => {
  const keyOf = (headers: Headers) => cacheKey('https://x.example/api/accounts?page=2', headers)
  const keys = [headersOf('ann'), headersOf('ann', 'b'), headersOf('bob')].map(keyOf)
  expect(new Set(keys).size).toBe(3)
  // Headers built anew give the same key: it depends on user and company, not on the object.
  expect(keyOf(headersOf('ann'))).toBe(keys[0])
})

it.each(['/api/auth/profile', '/api/auth/profile/preferences', '/api/workspaces', '/api/notifications?page=1'])(
  'finds %s again after a change of company, but for the same user only',
  (path) => {
    const [inA, inB, bobs] = [headersOf('ann'), headersOf('ann', 'b'), headersOf('bob')].map((headers) =>
      cacheKey(`https://x.example${path}`, headers),
    )
    expect(inB).toBe(inA)
    expect(bobs).not.toBe(inA)
  },
)
