/*
 * Tries the usage endpoints against a whole house: what they store, how long it stays, which
 * bodies they refuse and which other origin may report.
 */
import { expect, it } from 'vitest'
import { runJobsDue } from '../core/jobs/jobs.ts'
import { jobs } from '../jobs.ts'
import { openHouse } from '../testing/house.ts'

/**
 * The last test sends this same origin, so both must change together.
 */
const house = await openHouse({ CLIENT_ORIGINS: 'https://app.example.com' })
/**
 * A report that is accepted as it stands; the refusals below each spoil one thing in it.
 */
const vital = {
  name: 'LCP',
  value: 812.4,
  rating: 'good',
  delta: 812.4,
  id: 'v5-1',
  navigationType: 'navigate',
  url: '/accounts',
  ts: 1,
}
const count = async (table: string) => (await house.superuser.query(`select * from ${table}`)).rowCount

it('keeps measurements of pages and clicks for ninety days, and out of the audit log', async () => {
  const owner = await house.owner()
  const click = { event_name: 'global_search_click', metadata: { result_type: 'account' } }
  // Sent without a caller, as pages report before anybody has signed in too.
  expect((await house.request('POST /api/web-vitals', undefined, vital)).status).toBe(204)
  expect((await house.request('POST /api/analytics', owner, click)).status).toBe(204)
  expect([await count('web_vitals'), await count('analytics_events')]).toEqual([1, 1])
  // Looks for entries named after an address of the API, which these two requests must not leave.
  const { rows } = await house.superuser.query(`select 1 from audit_logs where entity_type like '/api/%'`)
  expect(rows).toEqual([])

  // One day more than the ninety kept, so both rows are due when the jobs run.
  house.later(91 * 86_400_000)
  await runJobsDue(house.service, jobs)
  expect([await count('web_vitals'), await count('analytics_events')]).toEqual([0, 0])
})

it('refuses what no page sends', async () => {
  const send = async (body: object) => (await house.request('POST /api/web-vitals', undefined, body)).status
  expect(await send({ ...vital, name: 'FID' })).toBe(422)
  expect(await send({ ...vital, value: null })).toBe(422)
  // The filler alone has 8,192 letters, so the size is refused with 413 before the unknown field
  // matters.
  expect(await send({ ...vital, more: 'x'.repeat(8192) })).toBe(413)
})

it('lets a page of another origin report, by its own name', async () => {
  // These are the headers of a browser's preflight, and the answer must name the origin itself.
  const asked = { origin: 'https://app.example.com', 'access-control-request-method': 'POST' }
  const { headers } = await house.request('OPTIONS /api/web-vitals', undefined, undefined, asked)
  expect(headers.get('access-control-allow-origin')).toBe('https://app.example.com')
})
