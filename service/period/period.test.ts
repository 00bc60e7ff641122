import { eq } from 'drizzle-orm'
import { expect, it } from 'vitest'
import { periodsOfYear } from '#domain/period/periods.ts'
import { type Caller, openHouse, voucherOf } from '../testing/house.ts'
import { holdPeriods } from './hold.ts'
import { accountingPeriods } from './tables.ts'

const house = await openHouse()

it('lays out a year by the calendar, closes a period once and opens the next by itself', async () => {
  const owner = await house.owner()
  const list = async (query = '') => (await house.request(`GET /api/accounting-periods?${query}`, owner)).body
  const periods = periodsOfYear(2027, 'general', '2030-01-01').map((period) => ({ ...period, end_date: '2099-01-01' }))
  const create = () => house.request('POST /api/accounting-periods/batch', owner, { periods })
  expect((await create()).body).toHaveLength(17)
  expect((await create()).body).toEqual([])
  expect(await list('year=2027&month=2&status=open')).toEqual([])
  const find = async (start: string, end: string) =>
    (await list()).find(
      (period: { start_date: string; end_date: string }) => period.start_date === start && period.end_date === end,
    )
  expect(await find('2027-02-01', '2027-02-28')).toMatchObject({ period_type: 'month', quarter: 1, status: 'future' })

  await house.superuser.query(`update accounting_periods set start_date = '2026-12-01' where month = 1`)
  const january = await find('2026-12-01', '2027-01-31')
  expect(january.status).toBe('open')
  const step = (name: string) =>
    house.request(`POST /api/rpc/${name}_accounting_period`, owner, {
      p_workspace_id: owner.workspaceId,
      p_period_id: january.id,
    })
  const closings = await Promise.all([step('close'), step('close'), step('close')])
  expect(closings.map(({ status }) => status).sort()).toEqual([200, 409, 409])
  expect(await find('2026-12-01', '2027-01-31')).toMatchObject({ status: 'closed', closed_by: owner.id })
  expect((await step('reopen')).body).toEqual({ success: true })
})

it('gives a general taxpayer its months, and lets them follow their quarter when the company closes by quarters', async () => {
  const owner = await house.owner()
  const list = async () => (await house.request('GET /api/accounting-periods?year=2026', owner)).body
  const become = (taxpayer_type: string) =>
    house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, { taxpayer_type })
  const [first] = await list()
  const quarter = { p_workspace_id: owner.workspaceId, p_period_id: first.id }
  await house.request('POST /api/rpc/close_accounting_period', owner, quarter)
  await become('general')
  await become('small_scale')
  await become('general')
  expect(await list()).toHaveLength(17)
  const closedMonths = async () =>
    (await list()).filter(
      ({ period_type, status }: { period_type: string; status: string }) =>
        period_type === 'month' && status === 'closed',
    )
  expect(await closedMonths()).toHaveLength(3)

  await become('small_scale')
  await house.request('POST /api/rpc/reopen_accounting_period', owner, quarter)
  expect(await closedMonths()).toEqual([])
})

it('opens every closed period from one on, and leaves locked ones', async () => {
  const owner = await house.owner()
  const list = async () => (await house.request('GET /api/accounting-periods?year=2026', owner)).body
  const [, ...others] = (await list()).filter(({ period_type }: { period_type: string }) => period_type === 'quarter')
  await house.superuser.query(
    `update accounting_periods set status = case quarter when 3 then 'locked' else 'closed' end, closed_at = now()
      where workspace_id = $1`,
    [owner.workspaceId],
  )
  const ask = (caller: Caller) =>
    house.request('POST /api/rpc/batch_reopen_periods_from', caller, {
      p_workspace_id: owner.workspaceId,
      p_from_period_id: others[0].id,
    })
  expect((await ask(await house.memberOf(owner.workspaceId, 'finance_specialist'))).status).toBe(403)
  expect((await ask(owner)).body).toEqual({
    success: true,
    reopened_count: 2,
    reopened_ids: expect.arrayContaining([others[0].id, others[2].id]),
  })
  expect((await list()).map(({ status }: { status: string }) => status)).toEqual([
    'closed',
    'closed',
    'open',
    'locked',
    'open',
  ])
})

const months = periodsOfYear(2026, 'general', '2026-12-23').filter(({ period_type }) => period_type === 'month')

it.each<[string, (owner: Required<Caller>) => Promise<unknown>]>([
  [
    'is given months',
    async ({ workspaceId }) => {
      const finance = await house.memberOf(workspaceId, 'finance_specialist')
      return house.request('POST /api/accounting-periods/batch', finance, { periods: months })
    },
  ],
  [
    'turns to months',
    (owner) => house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, { taxpayer_type: 'general' }),
  ],
])('keeps a quarter closed that is just being closed when the company %s', async (_, change) => {
  const owner = await house.owner()
  const voucher = await voucherOf(house, owner, [
    ['1122', '1.00', ''],
    ['5001', '', '1.00'],
  ])
  let changing: Promise<unknown> = Promise.resolve()
  await house.database.transact(owner, async (db) => {
    await holdPeriods(db)
    let isDone = false
    changing = change(owner).finally(() => {
      isDone = true
    })
    await expect.poll(async () => isDone || (await house.countWaiting()) > 0, { timeout: 10_000 }).toBe(true)
    await db.update(accountingPeriods).set({ status: 'closed' }).where(eq(accountingPeriods.periodType, 'quarter'))
  })
  expect(await changing).toMatchObject({ status: 200 })
  const { body } = await house.request('GET /api/accounting-periods?year=2026&month=12', owner)
  expect(body.map(({ status }: { status: string }) => status).sort()).toEqual(['closed', 'closed', 'open'])
  const refused = await house.request('POST /api/journal-entries', owner, voucher)
  expect(refused.body.code).toBe('JOURNAL_ENTRY_PERIOD_CLOSED')
})
