/*
 * Checks through requests how dashboard layouts are kept and which overdue filings the compliance
 * dashboard names. Both tests use one house; the second moves its clock and runs the due jobs at
 * each stop, because the warnings depend on the day.
 */
import { expect, it } from 'vitest'
import type { DashboardLayoutEntry } from '#domain/dashboard/layout.ts'
import { runJobsDue } from '../core/jobs/jobs.ts'
import { jobs } from '../jobs.ts'
import { type Caller, openHouse } from '../testing/house.ts'

const house = await openHouse()

it('keeps a layout for each member, until it is reset or the member leaves', async () => {
  const owner = await house.owner()
  const viewer = await house.memberOf(owner.workspaceId, 'viewer')
  const layoutOf = async (member: Caller): Promise<DashboardLayoutEntry[] | null> =>
    (await house.request('GET /api/dashboard/layout', member)).body.layout
  const save = (member: Caller, layout: object[]) => house.request('PUT /api/dashboard/layout', member, { layout })

  // No ledger with this id was made here; the layout must still be accepted and come back
  // unchanged.
  const deletedLedger = 'custom-ledger:0197f6a0-1111-7222-8333-444455556666'
  const layout = [
    { id: 'todos', visible: false, order: 3 },
    { id: deletedLedger, visible: true, order: 4 },
  ]
  expect((await save(viewer, [])).status).toBe(200)
  expect((await save(viewer, layout)).status).toBe(200)
  expect([await layoutOf(viewer), await layoutOf(owner)]).toEqual([layout, null])
  // The same ids twice are refused, and the refused save leaves the stored layout alone.
  expect((await save(viewer, [...layout, ...layout])).status).toBe(422)
  expect(await layoutOf(viewer)).toEqual(layout)

  await save(owner, layout)
  await house.request('POST /api/dashboard/layout/reset', owner)
  expect([await layoutOf(viewer), await layoutOf(owner)]).toEqual([layout, null])

  expect((await house.request(`DELETE /api/workspace-members/${viewer.id}`, owner)).status).toBe(200)
  // Counts the rows of the whole table, so it proves both that the reset left none for the owner
  // and that the viewer's went with the membership.
  expect((await house.superuser.query('select from dashboard_layouts')).rowCount).toBe(0)
})

it('names filings that are overdue in one line, but none from before the company had its calendar', async () => {
  const at = async (time: string) => {
    house.clock.now = new Date(`${time}:00+08:00`)
    await runJobsDue(house.service, jobs)
  }
  const warningsOf = async (company: Caller) => {
    // A new token for each question, since the clock has moved since the company was opened.
    const token = await house.tokenFor(company.id)
    return (await house.request('GET /api/tax-compliance/dashboard', { ...company, token })).body.warnings
  }

  await at('2027-01-04T12:00')
  const old = await house.owner()
  await at('2027-01-05T01:00')
  // An hour before the due day ends in China nothing is overdue yet.
  await at('2027-01-15T23:00')
  expect(await warningsOf(old)).toEqual([])
  const young = await house.owner()
  // In UTC this is still 17:00 on the 15th, so the filings are overdue only if the day is taken in
  // Chinese time.
  await at('2027-01-16T01:00')
  const [warning, ...more] = await warningsOf(old)
  expect(warning).toMatchObject({ type: 'error', due_date: '2027-01-15' })
  expect(warning.message).toMatch(/^有 3 项申报已逾期，最早的是.*（2027-01-15截止）/)
  expect(more).toEqual([])
  // Opened an hour before that midnight, this company must not be blamed for the filings the older
  // one missed.
  expect(await warningsOf(young)).toEqual([])
  expect(await warningsOf(await house.owner('HK'))).toEqual([])
})
