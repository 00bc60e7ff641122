/*
 * Checks the shared queryClient: how often a failed read is repeated, what a write to the books
 * invalidates, and when old rows may stay. The tests share one cache and one current workspace and
 * depend on their order: the last needs the 'w1' set by the first and an entry seeded by the
 * second.
 */
import { expect, test, vi } from 'vitest'
import { bookFamilies, invalidateBooks } from '../books.ts'
import { storeWorkspaceId } from '../company/current-id.ts'
import { apiFetch } from '../request/api-fetch.ts'
import { json, serve } from '../testing/service.ts'
import { keepPrevious, queryClient } from './client.ts'

// isQueryRetried allows three retries, so queryFn runs four times; twelve requests mean three per
// run of apiFetch. A 403 is repeated at neither level.
test.each([
  { status: 503, requests: 12 },
  { status: 403, requests: 1 },
])('a read answered $status makes $requests requests before the screen says so', async ({ status, requests }) => {
  vi.useFakeTimers()
  storeWorkspaceId('w1')
  const sent = serve({ 'GET /api/accounts': () => json({}, status) })
  const outcome = queryClient
    .fetchQuery({
      ...queryClient.getDefaultOptions().queries,
      queryKey: [status],
      queryFn: () => apiFetch('/api/accounts'),
    })
    .catch((error: { status: number }) => error.status)
  // Must come before awaiting the outcome, because the pauses between tries pass only when the
  // fake clock is moved.
  await vi.runAllTimersAsync()
  expect(await outcome).toBe(status)
  expect(sent).toHaveLength(requests)
  vi.useRealTimers()
})

test('a write to the books makes every figure stale, and nothing else', async () => {
  const keys = [...bookFamilies, 'notifications'].map((family) => [family, 'w1'])
  for (const key of keys) queryClient.setQueryData(key, 1)
  await invalidateBooks()
  const fresh = keys.filter((key) => !queryClient.getQueryState(key)?.isInvalidated)
  expect(fresh).toEqual([['notifications', 'w1']])
})

test('rows stay while the next page loads, but not over a switch of company', () => {
  const query = queryClient.getQueryCache().find({ queryKey: ['journal-entries', 'w1'] })
  expect(keepPrevious(['行'], query as never)).toEqual(['行'])
  storeWorkspaceId('w2')
  expect(keepPrevious(['行'], query as never)).toBeUndefined()
})
