import { beforeEach, expect, test, vi } from 'vitest'
import { z } from 'zod'
import { endpoint, reply } from '#domain/endpoint.ts'
import { MAYBE_DONE } from '#domain/failures.ts'
import { leaveWorkspace, storeWorkspaceId } from '../company/current-id.ts'
import { accessToken, json, pathsOf, serve } from '../testing/service.ts'
import { apiFetch, requestTimeoutFor } from './api-fetch.ts'
import { call } from './call.ts'
import { storeTokens } from './tokens.ts'

beforeEach(() => {
  // Tests below switch or leave the company, so each starts again from `w1`, the value expected
  // wherever a request names no company itself.
  storeWorkspaceId('w1')
})

/**
 * Gives a handler that walks through the statuses, one for each request. Past the end of the list
 * it answers 200, so one send too many would show as a success where a failure is expected.
 */
const answers = (...statuses: number[]) => {
  let next = 0
  return () => json({ code: 'BUSY', message: '服务繁忙' }, statuses[next++] ?? 200)
}

// The waits are 1000 × 1 and 1000 × 2, hence 3000 ms for three sends. A third failure adds no
// wait, because the attempt limit is checked before the pause.
test.each([
  { name: 'reads repeat after 1 s and 2 s', method: 'GET', statuses: [503, 503, 200], sends: 3, after: 3000 },
  {
    name: 'the third failure is the last',
    method: 'GET',
    statuses: [503, 408, 500],
    sends: 3,
    after: 3000,
    fails: 500,
  },
  { name: 'writes are sent once', method: 'POST', statuses: [503, 200], sends: 1, after: 0, fails: 503 },
  { name: 'refusals are final', method: 'GET', statuses: [404, 200], sends: 1, after: 0, fails: 404 },
])('$name', async ({ method, statuses, sends, after, fails }) => {
  // Must come before the call, so that its pauses and `Date.now` both run on the faked clock.
  vi.useFakeTimers()
  const sent = serve({ [`${method} /api/accounts`]: answers(...statuses) })
  const begin = Date.now()
  // Both outcomes are handled before the timers run, so a rejection during the run has somebody to
  // receive it. Success gives `undefined`, which matches the rows without `fails`.
  const outcome = apiFetch('/api/accounts', { method }).then(
    () => undefined,
    (error: { status: number }) => error.status,
  )
  await vi.runAllTimersAsync()
  expect(await outcome).toBe(fails)
  expect(sent).toHaveLength(sends)
  expect(Date.now() - begin).toBe(after)
  vi.useRealTimers()
})

// The numbers are the final status and the count of sends. In the last row the second answer is a
// 409 with `MAYBE_DONE`, and the caller gets the earlier 502 instead.
test.each<[string, ('cut off' | number)[], number, number]>([
  ['is sent again with its key', ['cut off', 'cut off', 200], 200, 3],
  ['is sent again when a proxy has lost the process', [502, 200], 200, 2],
  ['fails where the service can’t tell whether it is done', [502, 409], 502, 2],
])('a write whose answer was lost %s', async (_, answers, status, sends) => {
  // A keyed write is repeated only when the access token names a user.
  storeTokens(accessToken('u'))
  const sent = serve({
    'POST /api/accounts': () => {
      const answer = answers.shift() ?? 500
      // This is how `fetch` reports a broken connection: a `TypeError` with no status.
      if (answer === 'cut off') throw new TypeError('Failed to fetch')
      return json({ code: answer === 409 ? MAYBE_DONE : 'X', message: '请核对' }, answer)
    },
  })
  // `retry` is left out on purpose, since setting it either way turns off the repeat by key.
  const options = { method: 'POST', headers: { 'idempotency-key': 'k' }, retryDelay: 1 }
  const outcome = await apiFetch('/api/accounts', options).catch((error: { status: number }) => error)
  expect(outcome.status).toBe(status)
  // Three sends give `[k, null]`, `[k, 1]`, `[k, 1]`: the mark is added after the first loss and
  // stays on later sends, while the key never changes.
  const marks = sent.map(({ headers }) => [headers.get('idempotency-key'), headers.get('x-sent-before')])
  expect(marks).toEqual([['k', null], ...Array(sends - 1).fill(['k', '1'])])
})

test('the caller’s abort ends a call at once; only the timer speaks of a time-out', async () => {
  const never = () => new Promise<Response>(() => undefined)
  // This `fetch` settles only when its signal aborts, so the rejection comes from either the
  // caller or the timer.
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) =>
    Promise.race([never(), new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)))]),
  )
  const caller = new AbortController()
  const given = apiFetch('/api/accounts', { signal: caller.signal })
  // `apiFetch` runs without a break up to `fetch`, so the abort listener is already in place here.
  caller.abort()
  await expect(given).rejects.toMatchObject({ name: 'AbortError' })
  // A time-out counts as worth repeating on a read, so repeats are switched off to keep this to
  // one wait of 5 ms.
  await expect(apiFetch('/api/accounts', { timeoutMs: 5, retry: false })).rejects.toThrow('请求超时，请稍后重试')
})

test('a repeat stays with the company it was asked for', async () => {
  const sent = serve({
    'GET /api/accounts': () => {
      // The company changes while the first request is being answered, before the repeat goes out.
      storeWorkspaceId('w2')
      return json({}, sent.length === 1 ? 503 : 200)
    },
  })
  await apiFetch('/api/accounts', { retryDelay: 1 })
  expect(sent.map(({ headers }) => headers.get('x-workspace-id'))).toEqual(['w1', 'w1'])
})

// The rows follow the order of precedence: a header of the caller's own, then the company named in
// address or body, then the current one. `null` means sent without a company, `refused` means not
// sent.
test.each([
  { path: '/api/accounts', sends: 'w1' },
  { path: '/api/accounts?workspace_id=%20w7%20', sends: 'w7' },
  { path: '/api/workspaces/w%2F8/transfer-owner', sends: 'w/8' },
  { path: '/api/workspaces/smart-fill', sends: 'w1' },
  { path: '/api/accounts', body: '{"workspace_id":"w9"}', sends: 'w9' },
  { path: '/api/accounts', headers: { 'x-workspace-id': 'own' }, body: '{"workspace_id":"w9"}', sends: 'own' },
  { path: '/api/accounts', isNowhere: true, sends: 'refused' },
  { path: '/api/workspaces', isNowhere: true, sends: null },
  { path: '/api/invitations/accept', isNowhere: true, sends: null },
])('company of $path: $sends', async ({ path, body, headers, isNowhere, sends }) => {
  if (isNowhere) leaveWorkspace()
  const sent = serve({ [`POST ${path.split('?')[0]}`]: () => json({}) })
  // `refused` needs both the right code and an empty list of requests. Another failure gives a
  // different value and fails the row.
  const outcome = await apiFetch(path, { method: 'POST', body, headers }).then(
    () => sent[0]?.headers.get('x-workspace-id'),
    ({ code }: { code: string }) => code === 'WORKSPACE_MISSING' && sent.length === 0 && 'refused',
  )
  expect(outcome).toBe(sends)
})

// A `solution` is kept only beside a `code`. Without a readable body the message is made from the
// status line, as in `404 Not Found`.
test.each([
  {
    answer: json({ code: 'X', message: '科目已停用', solution: '请换一个科目', reason_code: 'R' }, 422),
    error: { message: '科目已停用', code: 'X', solution: '请换一个科目', reasonCode: 'R', status: 422 },
  },
  {
    answer: json({ message: '科目已停用', solution: '没有代码' }, 422),
    error: { message: '科目已停用', code: 'UNKNOWN_ERROR', solution: undefined },
  },
  { answer: json({ error: { issues: [{ message: '请填写摘要' }] } }, 400), error: { message: '请填写摘要' } },
  { answer: json({ error: '余额不足' }, 400), error: { message: '余额不足' } },
  {
    answer: new Response('<html>', { status: 404, statusText: 'Not Found' }),
    error: { message: '404 Not Found', data: undefined },
  },
])('a refusal becomes an error: $error.message', async ({ answer, error }) => {
  // One `Response` can be read only once. That is enough here, as none of these statuses is
  // repeated.
  serve({ 'GET /api/accounts': () => answer })
  await expect(apiFetch('/api/accounts')).rejects.toMatchObject(error)
})

test('thinking takes longer than reading', () => {
  // The longer limit applies because the path contains `/api/agent/chat`.
  expect(requestTimeoutFor('/api/agent/chats/1')).toBe(180_000)
  expect(requestTimeoutFor('/api/accounts')).toBe(15_000)
})

test('an endpoint is called with its parameters, query and body', async () => {
  const update = endpoint('PUT /api/things/:id', 'member', {
    isLogged: false,
    query: z.object({ start_date: z.string().optional(), kinds: z.array(z.string()) }),
    body: z.object({ name: z.string() }),
    reply: reply<{ id: string }>(),
  })
  // The slash inside the id must arrive as `%2F`, or it would split the path into another segment.
  const sent = serve({ 'PUT /api/things/a%2Fb': () => json({ id: 'a/b' }) })
  const query = { start_date: undefined, kinds: ['x', 'y'] }
  expect(await call(update, { params: { id: 'a/b' }, query, body: { name: '名称' } })).toEqual({ id: 'a/b' })
  expect(pathsOf(sent)).toEqual(['PUT /api/things/a%2Fb?kinds=x&kinds=y'])
  expect(sent[0]?.body).toEqual({ name: '名称' })
})
