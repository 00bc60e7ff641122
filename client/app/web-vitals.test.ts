/*
 * Checks what is left of a referrer before it is reported, and which transport carries a metric.
 */
import { expect, test, vi } from 'vitest'
import type { Metric } from 'web-vitals'
import { referrerForReport, reportWebVital } from './web-vitals.ts'

const metric = {
  name: 'LCP',
  value: 1200,
  rating: 'good',
  delta: 1200,
  id: 'v5-1',
  navigationType: 'navigate',
} as Metric

test.each([
  ['', undefined],
  ['http://[', undefined],
  [`${location.origin}/ledger?account=1001`, '/ledger'],
  ['https://search.example/find?q=secret#x', 'https://search.example/find'],
])('came from "%s"', (referrer, reported) => expect(referrerForReport(referrer)).toBe(reported))

test('a refused beacon is posted instead, with the same document', async () => {
  // Accepts the first beacon and refuses every later one, so the same metric goes out once by
  // beacon and once by fetch.
  const beacon = vi.fn().mockReturnValueOnce(true).mockReturnValue(false)
  const fetch = vi.fn(async (..._: [string, RequestInit]) => new Response(null, { status: 204 }))
  Object.assign(navigator, { sendBeacon: beacon })
  vi.stubGlobal('fetch', fetch)

  reportWebVital(metric)
  expect(fetch).not.toHaveBeenCalled()
  reportWebVital(metric)
  expect(beacon).toHaveBeenCalledTimes(2)
  // No waiting is needed: post() runs up to its fetch call before reportWebVital returns.
  const [, request] = fetch.mock.lastCall ?? []
  expect(request).toMatchObject({ method: 'POST', keepalive: true })
  expect(JSON.parse(String(request?.body))).toMatchObject({ name: 'LCP', url: '/', id: 'v5-1' })
})
