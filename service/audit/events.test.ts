/*
 * Checks paging, filters and export of the agent's events over HTTP, with rows put straight into
 * the table. The second test counts on the rows that the first one left behind.
 */
import { expect, it } from 'vitest'
import { newId } from '../core/ids.ts'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()
const run = newId()

/**
 * Rows lie one millisecond apart after the clock's time and are named 'tool 1', 'tool 2' and so
 * on. Only denied ones carry the run.
 */
const add = (count: number, decision = 'allow') =>
  house.superuser.query(
    `insert into agent_audit_events
       (workspace_id, id, site_key, action, resource_type, decision, run_id, policy_version, created_at)
     select $1, gen_random_uuid(), 'main', 'tool ' || n, 'agent_tool', $3, $4, '1', $5::timestamptz + n * interval '1 ms'
     from generate_series(1, $2::int) n`,
    [owner.workspaceId, count, decision, decision === 'deny' ? run : null, house.clock.now],
  )
const read = async (query = '') => (await house.request(`GET /api/audit-logs/agent-events?${query}`, owner)).body

it('goes on behind the last row, whatever has happened meanwhile', async () => {
  await add(250)
  const seen = new Set<string>()
  let cursor: string | null = ''
  for (let pages = 0; cursor !== null; pages++) {
    const { items, pagination }: Awaited<ReturnType<typeof read>> = await read(cursor && `cursor=${cursor}`)
    for (const { id } of items) seen.add(id)
    // Also ends the loop should the cursor never become null.
    expect(pages).toBeLessThan(3)
    cursor = pagination.next_cursor
    // The ten new rows are later than those already read, so they lie before the cursor and
    // mustn't turn up.
    house.later(1000)
    await add(10)
  }
  expect(seen.size).toBe(250)
  expect((await house.request('GET /api/audit-logs/agent-events?cursor=2026', owner)).status).toBe(422)
})

it('finds by decision, run and words, and exports all that it finds', async () => {
  house.later(1000)
  await add(3, 'deny')
  expect((await read('decision=deny')).items).toHaveLength(3)
  expect((await read(`run=${run}&search=${encodeURIComponent('tool 2')}`)).items).toMatchObject([{ action: 'tool 2' }])
  expect((await read('site=hk')).items).toEqual([])
  const { body, headers } = await house.request('GET /api/audit-logs/agent-events/export', owner)
  // 250 and 3 rows, and 10 for each of the three pages read above, make 283.
  expect([body.events.length, headers.get('content-disposition')]).toEqual([283, expect.stringContaining('.json')])
})
