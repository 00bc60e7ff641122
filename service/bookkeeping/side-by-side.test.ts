/*
 * Sends requests that overlap, to show that numbers, closings and new years come out right when
 * many work at once. Each test founds its own companies, but house, database and clock are shared.
 * The last test moves the clock to the turn of the year and leaves a constraint on the periods, so
 * a test added after it would start from there.
 */
import { expect, it } from 'vitest'
import { runJobsDue } from '../core/jobs/jobs.ts'
import { jobs } from '../jobs.ts'
import { type Caller, openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()
/**
 * Account code, debit and credit of each line. Both sides are 113.00, so the voucher balances.
 */
const sale: [string, string, string][] = [
  ['1122', '113.00', ''],
  ['5001', '', '113.00'],
]
const save = async (caller: Caller, date = '2026-12-23') =>
  house.request('POST /api/journal-entries', caller, await voucherOf(house, caller, sale, date))
/**
 * Starts all calls before waiting for any, which is what makes them overlap.
 */
const times = <T>(count: number, work: (index: number) => Promise<T>) =>
  Promise.all(Array.from({ length: count }, (_, index) => work(index)))

it('drafts leave a month while colleagues save in it, and its numbers stay without gaps', async () => {
  const company = await house.owner()
  const leaving = await times(6, () => save(company))
  const away = await voucherOf(house, company, sale, '2026-10-08')
  // Three of the six drafts are deleted and three move to October, while ten new ones arrive in
  // December and six in October.
  const answers = await Promise.all([
    ...leaving.slice(0, 3).map(({ body }) => house.request(`DELETE /api/journal-entries/${body.id}`, company)),
    ...leaving.slice(3).map(({ body }) => house.request(`PUT /api/journal-entries/${body.id}`, company, away)),
    times(10, () => save(company)),
    times(6, () => save(company, '2026-10-09')),
  ])
  expect(new Set(answers.flat().map(({ status }) => status))).toEqual(new Set([200]))
  await times(6, () => save(company))
  const { entries } = (await house.request('GET /api/journal-entries?start_date=2026-12-01', company)).body
  const serials = entries.map(({ entry_number }: { entry_number: string }) => Number(entry_number.slice(-4))).sort()
  expect(new Set(serials).size).toBe(serials.length)
  // December saw 6 + 10 + 6 = 22 saves and lost 6 vouchers, so no serial may exceed 22, and none
  // may occur twice.
  expect(Math.max(...serials)).toBeLessThanOrEqual(22)
})

it('a period closes while others go on saving', async () => {
  const company = await house.owner()
  const periods = (await house.request('GET /api/accounting-periods', company)).body
  const quarter = periods.find(({ quarter }: { quarter: number }) => quarter === 4)
  let isClosed = false
  const saving = times(10, async () => {
    let saved = 0
    // A refused save adds 200, which ends the loop and fails the check on the maximum below. The
    // date lies in the third quarter while the fourth is being closed, so none of these should be
    // refused.
    while (!isClosed && saved < 200) saved += (await save(company, '2026-09-30')).status === 200 ? 1 : 200
    return saved
  })
  // Waiting for one save of its own lets the loops get going before the closing is sent.
  await save(company, '2026-09-30')
  const close = { p_workspace_id: company.workspaceId, p_period_id: quarter.id }
  const closing = await house.request('POST /api/rpc/close_accounting_period', company, close)
  isClosed = true
  expect(closing.status).toBe(200)
  // It didn't have to wait until they had nothing more to save.
  expect(Math.max(...(await saving))).toBeLessThan(200)
  expect((await save(company)).body.code).toBe('JOURNAL_ENTRY_PERIOD_CLOSED')
})

it('closes a period after those who came before, at a time that says so, and refuses those who came later', async () => {
  const company = await house.owner()
  const periods = async () => (await house.request('GET /api/accounting-periods', company)).body
  const { id } = (await periods()).find(({ quarter }: { quarter: number }) => quarter === 4)
  const colleague = await house.memberOf(company.workspaceId, 'finance_specialist')
  const voucher = await voucherOf(house, company, sale)
  const post = (by = company) => house.request('POST /api/journal-entries', by, voucher)
  // Polls until that many are waiting, which fixes the order of the queue before the next request
  // joins.
  const areWaiting = (count: number) => expect.poll(house.countWaiting).toBe(count)
  const at = `/api/journal-entries/${(await post()).body.id}`
  for (const step of ['submit-review', 'approve']) await house.request(`POST ${at}/${step}`, company)
  await house.superuser.query('begin')
  // The open transaction holds the company's vouchers, so the posting waits for it. The closing
  // and five saves queue up after it, which makes 1, 2 and then 7 waiting, until the commit lets
  // them go.
  await house.superuser.query('select from journal_entries where workspace_id = $1 for update', [company.workspaceId])
  const before = house.request(`POST ${at}/post`, company)
  await areWaiting(1)
  const close = { p_workspace_id: company.workspaceId, p_period_id: id }
  const closing = house.request('POST /api/rpc/close_accounting_period', company, close)
  await areWaiting(2)
  const after = times(5, () => post(colleague))
  await areWaiting(7)
  // Called while the closing still waits: closed_at has to match the clock as it reads at the end,
  // not as it read when the closing was asked for.
  house.later(8000)
  await house.superuser.query('commit')
  expect([(await before).status, (await closing).status]).toEqual([200, 200])
  expect((await after).map(({ body }) => body.code)).toEqual(Array(5).fill('JOURNAL_ENTRY_PERIOD_CLOSED'))
  const closed = (await periods()).find((period: { id: string }) => period.id === id)
  expect(closed.closed_at).toBe(house.clock.now.toISOString())
})

it('lets nobody approve what could no longer be posted', async () => {
  const company = await house.owner()
  const { body } = await save(company, '2026-08-15')
  await house.request(`POST /api/journal-entries/${body.id}/submit-review`, company)
  // Closed directly in the table, so the voucher is still under review when its period ends and
  // the approval itself has to notice.
  await house.superuser.query(
    `update accounting_periods set status = 'closed' where workspace_id = $1 and '2026-08-15' between start_date and end_date`,
    [company.workspaceId],
  )
  const approval = await house.request(`POST /api/journal-entries/${body.id}/approve`, company)
  expect(approval.body.code).toBe('JOURNAL_ENTRY_PERIOD_CLOSED')
})

it('opens the new year by itself, and none that was only mistyped', async () => {
  // In China this is 23:58 on the last day of 2026, so 2027 cannot be booked yet.
  house.clock.now = new Date('2026-12-31T15:58:00Z')
  const { workspaceId: broken } = await house.owner()
  const [early, late, overseas] = [await house.owner(), await house.owner(), await house.owner('US')]
  expect((await save(early, '2027-01-02')).body.code).toBe('JOURNAL_ENTRY_PERIOD_NOT_INITIALIZED')
  // Now 00:01 on 1 January 2027 in China, but still 31 December in the US, which is why the
  // overseas company is refused below.
  house.clock.now = new Date('2026-12-31T16:01:00Z')
  const first = await times(20, () => save(early, '2027-01-02'))
  // Twenty saves meet a year not yet opened. Had any two been refused, their missing numbers would
  // coincide and the set would be smaller than 20.
  expect(new Set(first.map(({ body }) => body.entry_number)).size).toBe(20)
  expect((await save(early, '2028-01-02')).body.code).toBe('JOURNAL_ENTRY_PERIOD_NOT_INITIALIZED')
  expect((await save(overseas, '2027-01-02')).body.code).toBe('JOURNAL_ENTRY_PERIOD_NOT_INITIALIZED')
  // Whose year can't be opened keeps nobody else from theirs.
  await house.superuser.query(`alter table accounting_periods add check (workspace_id <> '${broken}' or year < 2027)`)
  // The constraint makes opening 2027 fail for the broken company. The late one has saved nothing,
  // so no save has opened its year as it did for the early one.
  await runJobsDue(house.service, jobs)
  const years = (await house.request('GET /api/accounting-periods?year=2027', late)).body
  expect(years.length).toBeGreaterThan(0)
})
