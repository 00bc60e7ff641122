/*
 * Exercises closing and reopening periods through requests to one test house that all tests share.
 * Each test founds its own companies, so they don't meet in each other's books, but the clock
 * belongs to the house. The helpers look a period up by its name, step it, and write or post
 * vouchers; direct SQL sets states that requests would refuse. Races are run by sending requests
 * at once or by holding the gate in a transaction of the test's own. The expectations count on a
 * clock in December 2026.
 */
import { eq } from 'drizzle-orm'
import { describe, expect, it } from 'vitest'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { placesOfChecks } from '#domain/period/close-points.ts'
import type { ClosePreflightCheck } from '#domain/period/closing.ts'
import { periodName } from '#domain/period/periods.ts'
import { bookkeeperOf } from '../testing/books.ts'
import { type Answer, type Caller, openHouse, voucherOf } from '../testing/house.ts'
import { holdPeriods, joinPeriods } from './hold.ts'
import { accountingPeriods } from './tables.ts'

const house = await openHouse()

type Company = Required<Caller>

const list = async (caller: Caller, query = 'year=2026'): Promise<AccountingPeriod[]> =>
  (await house.request(`GET /api/accounting-periods?${query}`, caller)).body

/**
 * 'general' gives a company months, quarters and the year, 17 periods in all; 'small_scale' only
 * quarters and the year, 5. A fresh house.owner() closes by quarters, so tests about months start
 * from generalCompany.
 */
const become = (company: Company, taxpayer_type: string) =>
  house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { taxpayer_type })

const generalCompany = async (): Promise<Company> => {
  const company = await house.owner()
  await become(company, 'general')
  return company
}

const periodCalled = async (company: Company, name: string): Promise<AccountingPeriod> => {
  const found = (await list(company, '')).find((period) => periodName(period) === name)
  if (!found) throw new Error(`there is no ${name}`)
  return found
}

/**
 * Hands back refusals too, for tests that look at their codes; inTurn is for steps that have to
 * succeed, parts before the longer period around them.
 */
const step = async (company: Company, name: 'close' | 'reopen', period: string): Promise<Answer> =>
  house.request(`POST /api/rpc/${name}_accounting_period`, company, {
    p_workspace_id: company.workspaceId,
    p_period_id: (await periodCalled(company, period)).id,
  })

const inTurn = async (company: Company, name: 'close' | 'reopen', periods: readonly string[]): Promise<void> => {
  for (const period of periods) expect(await step(company, name, period)).toMatchObject({ status: 200 })
}

const reopenFrom = async (company: Company, period: string): Promise<Answer> =>
  house.request('POST /api/rpc/batch_reopen_periods_from', company, {
    p_workspace_id: company.workspaceId,
    p_from_period_id: (await periodCalled(company, period)).id,
  })

const sale: [string, string, string][] = [
  ['1122', '1.00', ''],
  ['5001', '', '1.00'],
]
/**
 * The voucher stays unposted. That is enough to learn whether the day is open, but it holds up a
 * closing until postAt has taken it through all three stages in order.
 */
const sell = async (company: Caller, day: string): Promise<Answer> =>
  house.request('POST /api/journal-entries', company, await voucherOf(house, company, sale, day))

const postAt = async (company: Caller, id: string): Promise<void> => {
  for (const name of ['submit-review', 'approve', 'post']) {
    expect((await house.request(`POST /api/journal-entries/${id}/${name}`, company)).status).toBe(200)
  }
}

it('lays out years by the calendar and the company, whoever asks for them how often', async () => {
  const company = await generalCompany()
  // Much of the row is wrong on purpose: February lies in quarter 1, ends on the 28th and, in
  // 2027, is still to come. The expectations below show that the calendar decides, not the
  // request.
  const rows = [{ period_type: 'month', year: 2027, month: 2, quarter: 4, status: 'open', end_date: '2099-01-01' }]
  const create = () => house.request('POST /api/accounting-periods/batch', company, { periods: rows })
  const answers = await Promise.all(Array.from({ length: 20 }, create))
  // Twelve months, four quarters and the year make 17. Twenty requests at once answer with 17 rows
  // between them, so each period was founded once and reported by one request only.
  expect(answers.flatMap(({ body }) => body)).toHaveLength(17)
  const february = await list(company, 'year=2027&month=2')
  expect(february.map(({ period_type }) => period_type)).toEqual(['month', 'quarter', 'year'])
  expect(february[0]).toMatchObject({ start_date: '2027-02-01', end_date: '2027-02-28', quarter: 1, status: 'future' })
  expect(await list(company, 'year=2027&limit=1')).toHaveLength(1)
  expect(await list(company, 'year=2027&month=2&status=open')).toEqual([])
  await become(company, 'small_scale')
  expect((await list(company, 'year=2027&month=2')).map(({ period_type }) => period_type)).toEqual(['quarter', 'year'])
})

it('closes a period once, and tells those who work with the books', async () => {
  const company = await house.owner()
  const colleague = await house.memberOf(company.workspaceId, 'finance_specialist')
  // The three wait for one another at the gate. The first closes the quarter, the others then find
  // it closed and get 409; the statuses are sorted because any of them may come first.
  const closings = await Promise.all([1, 2, 3].map(() => step(company, 'close', '2026年第1季度')))
  expect(closings.map(({ status }) => status).sort()).toEqual([200, 409, 409])
  expect(await periodCalled(company, '2026年第1季度')).toMatchObject({ status: 'closed', closed_by: company.id })
  const titles = async (caller: Caller) =>
    (await house.superuser.query('select title from notifications where user_id = $1', [caller.id])).rows
  expect(await titles(colleague)).toEqual([{ title: '2026年第1季度已结账' }])
  expect(await titles(company)).toEqual([])
})

const quarter = ['2026年1月', '2026年2月', '2026年3月']

describe('what is called closed takes no voucher', () => {
  // Each row gives a change and the periods that have to be closed after it. The body compares
  // that list and then tries a voucher on the last day of every month, so status and refusal have
  // to agree.
  it.each<[string, (company: Company) => Promise<unknown>, string[]]>([
    [
      'where a longer period is to close over open ones',
      async (company) => {
        await inTurn(company, 'close', ['2026年1月'])
        const answers = [await step(company, 'close', '2026年第1季度'), await step(company, 'close', '2026年度')]
        expect(answers.map(({ body }) => body.code)).toEqual(Array(2).fill('PERIOD_HOLDS_OPEN_ONES'))
        expect(answers[0]?.body.message).toContain('2026年2月、2026年3月')
      },
      ['2026年1月'],
    ],
    [
      'where a month opens again inside a closed quarter',
      async (company) => {
        await inTurn(company, 'close', [...quarter, '2026年第1季度'])
        // Opening the quarter alone would change nothing while its months are closed, so the
        // refusal names the months to choose from. Opening February, in turn, opens the quarter
        // around it; the year was never closed and isn't listed.
        const alone = await step(company, 'reopen', '2026年第1季度')
        expect(alone.body).toMatchObject({
          code: 'PERIOD_HOLDS_CLOSED_ONES',
          message: expect.stringContaining('2026年1月'),
        })
        const { body } = await step(company, 'reopen', '2026年2月')
        expect(body.reopened.sort()).toEqual(['2026年2月', '2026年第1季度'])
      },
      ['2026年1月', '2026年3月'],
    ],
    [
      'where all periods since an error open again',
      async (company) => {
        await inTurn(company, 'close', [...quarter, '2026年第1季度', '2026年4月'])
        const { body } = await reopenFrom(company, '2026年3月')
        // Three: March, the first quarter, which holds March although it begins earlier, and
        // April. January and February keep their standing.
        expect(body).toEqual({ success: true, reopened_count: 3, reopened_ids: expect.any(Array) })
      },
      ['2026年1月', '2026年2月'],
    ],
    [
      'where the company turns to quarters and back',
      async (company) => {
        await inTurn(company, 'close', ['2026年1月'])
        await become(company, 'small_scale')
        // April to June aren't shown to the company now, but hiddenIn closes them with their
        // quarter. Turning back to months therefore finds no open month under a closed quarter.
        await inTurn(company, 'close', ['2026年第2季度'])
        await become(company, 'general')
      },
      ['2026年1月', '2026年4月', '2026年5月', '2026年6月', '2026年第2季度'],
    ],
    [
      'where it turns to quarters in the midst of one, which it then finishes by the month',
      async (company) => {
        await inTurn(company, 'close', ['2026年1月', '2026年4月'])
        await become(company, 'small_scale')
        // The first quarter was begun by the month, so February and March stay in sight after the
        // change and have to be closed before it.
        expect((await step(company, 'close', '2026年第1季度')).body.message).toContain('2026年2月、2026年3月')
        const around = await list(company, 'year=2026&month=2&status=open')
        expect(around.map(periodName)).toEqual(['2026年2月', '2026年第1季度', '2026年度'])
        await inTurn(company, 'close', ['2026年2月', '2026年3月', '2026年第1季度'])
        await inTurn(company, 'reopen', ['2026年4月'])
        await inTurn(company, 'close', ['2026年第3季度'])
        await inTurn(company, 'reopen', ['2026年第1季度'])
      },
      ['2026年7月', '2026年8月', '2026年9月', '2026年第3季度'],
    ],
    [
      'where an ordinary member lays out months under a closed quarter of last year',
      async (company) => {
        const finance = await house.memberOf(company.workspaceId, 'finance_specialist')
        const layOut = () => house.request('POST /api/accounting-periods/batch', finance, { periods: [{ year: 2025 }] })
        await become(company, 'small_scale')
        await layOut()
        await inTurn(company, 'close', ['2025年第1季度'])
        await become(company, 'general')
        // Only the 12 months are new; the four quarters and the year exist already. The first
        // three months start out closed, as the list below expects, because their quarter is.
        expect((await layOut()).body).toHaveLength(12)
      },
      ['2025年1月', '2025年2月', '2025年3月', '2025年第1季度'],
    ],
    [
      'where a quarter was closed over open months before that was refused',
      async (company) => {
        // closePeriod refuses to bring about this state, so SQL sets it: all four quarters closed
        // over open months. Three can be reopened since their months are open; the first stays
        // closed and shuts January to March although these say open themselves.
        await house.superuser.query(
          `update accounting_periods set status = 'closed' where workspace_id = $1 and period_type = 'quarter'`,
          [company.workspaceId],
        )
        await inTurn(company, 'reopen', ['2026年第2季度', '2026年第3季度', '2026年第4季度'])
      },
      ['2026年第1季度'],
    ],
  ])('%s', async (_, change, closed) => {
    const company = await generalCompany()
    await change(company)
    const periods = await list(company, '')
    const shut = periods.filter(({ status }) => status === 'closed')
    expect(shut.map(periodName).sort()).toEqual([...closed].sort())
    for (const { start_date, end_date } of periods.filter(({ period_type }) => period_type === 'month')) {
      // A month also counts as shut when a longer closed period contains it, as assertOpen refuses
      // for any closed period around the day.
      const isShut = shut.some((period) => period.start_date <= start_date && end_date <= period.end_date)
      const { status, body } = await sell(company, end_date)
      expect([end_date, status, body.code]).toEqual([
        end_date,
        ...(isShut ? [409, 'JOURNAL_ENTRY_PERIOD_CLOSED'] : [200, undefined]),
      ])
    }
  })

  it('and a locked year stays as it is', async () => {
    const company = await house.owner()
    await inTurn(company, 'close', ['2026年第1季度'])
    // Only the year is locked; its quarters keep their own statuses. That is enough: both a
    // reopening and a voucher look at the longer periods around them. Reopening from a period on
    // isn't refused but opens nothing.
    await house.superuser.query(
      `update accounting_periods set status = 'locked' where workspace_id = $1 and period_type = 'year'`,
      [company.workspaceId],
    )
    expect((await step(company, 'reopen', '2026年第1季度')).body.code).toBe('PERIOD_LOCKED')
    expect((await reopenFrom(company, '2026年第1季度')).body).toMatchObject({ reopened_count: 0 })
    expect((await sell(company, '2026-05-01')).body.code).toBe('JOURNAL_ENTRY_PERIOD_LOCKED')
  })
})

it.each([1, 2, 3])('counts every voucher of a month that closes while twenty people post into it (%i)', async () => {
  const company = await generalCompany()
  const people = await Promise.all(Array.from({ length: 20 }, () => house.memberOf(company.workspaceId, 'admin')))
  const posted: string[] = []
  // The two with endless work only stop at a refusal, so the month has to close while they are
  // still at it. The others make 1 to 3 vouchers: index 2 makes 3, index 3 makes 1.
  const work = people.map(async (person, index) => {
    // Most have their work done some time; two go on until they are refused.
    const most = index < 2 ? Number.POSITIVE_INFINITY : (index % 3) + 1
    for (let count = 0; count < most; count += 1) {
      house.later(1)
      const { status, body } = await sell(person, '2026-11-30')
      if (status !== 200) return body.code
      // A draft is itself a blocker: the month can't close between a sale and its posting, which
      // is why postAt may insist on 200 in the midst of the race.
      await postAt(person, body.id)
      posted.push(body.id)
    }
  })
  let isClosed = false
  while (!isClosed) {
    const { status, body } = await step(company, 'close', '2026年11月')
    if (status !== 200) expect(body).toMatchObject({ code: 'PERIOD_NOT_READY', reason_code: 'unposted_vouchers' })
    isClosed = status === 200
  }
  // Only the two endless ones surely met the closed month; others may have finished before it,
  // with undefined.
  expect((await Promise.all(work)).slice(0, 2)).toEqual(Array(2).fill('JOURNAL_ENTRY_PERIOD_CLOSED'))
  const { closed_at } = await periodCalled(company, '2026年11月')
  const { rows } = await house.superuser.query(
    `select id, status, greatest(created_at, posted_at) <= $2 as "isEarlier" from journal_entries
      where workspace_id = $1 order by id`,
    [company.workspaceId, closed_at],
  )
  // The table holds exactly the vouchers that people saw posted, none of them written or posted
  // after closed_at. That time is read once the gate is held, or a voucher could carry a later
  // one.
  expect(rows).toEqual(posted.sort().map((id) => ({ id, status: 'posted', isEarlier: true })))
})

const preflight = async (company: Company) =>
  (await house.request('POST /api/period-end/preflight-close', company)).body

describe('the period whose turn it is', () => {
  // Overwrites the opening date if the company has books already. The day itself belongs to the
  // opening, so 2026-08-31 makes September the first month to close.
  const startBooks = async ({ workspaceId }: Company, day: string) =>
    house.superuser.query(
      'insert into books (workspace_id, opening_date) values ($1, $2) on conflict (workspace_id) do update set opening_date = $2',
      [workspaceId, day],
    )
  it.each<[string, (company: Company) => Promise<unknown>, string | null]>([
    ['is the present one while there is no voucher', async () => {}, '2026年12月'],
    ['is the one of the first voucher', (company) => sell(company, '2026-06-15'), '2026年6月'],
    [
      'lies after the opening balances',
      async (company) => {
        await sell(company, '2026-06-15')
        await startBooks(company, '2026-08-31')
      },
      '2026年9月',
    ],
    [
      'is the oldest that is open, also where later ones are closed',
      async (company) => {
        await postAt(company, (await sell(company, '2026-09-15')).body.id)
        await inTurn(company, 'close', ['2026年9月', '2026年10月', '2026年11月'])
        await inTurn(company, 'reopen', ['2026年10月'])
      },
      '2026年10月',
    ],
    ['is none once the present one is closed', (company) => inTurn(company, 'close', ['2026年12月']), null],
  ])('%s', async (_, change, expected) => {
    const company = await generalCompany()
    await change(company)
    const { period } = await preflight(company)
    expect(period && periodName(period)).toBe(expected)
  })
})

it('lists every period, however many years somebody has laid out', async () => {
  const company = await generalCompany()
  const periods = Array.from({ length: 60 }, (_, index) => ({ year: 2030 + index }))
  const laid = await house.request('POST /api/accounting-periods/batch', company, { periods })
  expect([laid.status, laid.body.length]).toEqual([200, 60 * 17])
  // More than 1020, because the company's present year is listed besides the 60 new ones; nothing
  // cuts the list when the query names no limit.
  expect((await list(company, '')).length).toBeGreaterThan(60 * 17)
})

it('tells what is left to do for a period, and lets every task be finished', async () => {
  const company = await house.owner()
  const { body: draft } = await sell(company, '2026-10-15')
  const states = ({ tasks }: { tasks: { id: string; status: string }[] }) =>
    Object.fromEntries(tasks.map(({ id, status }) => [id, status]))
  const failing = ({ checks }: { checks: { checkKey: string; status: string }[] }) =>
    checks.filter(({ status }) => status === 'fail').map(({ checkKey }) => checkKey)

  // The October draft blocks the closing. That the quarter still runs is only a warning, so
  // canClose turns true further down once the draft is posted, without waiting for the quarter's
  // end.
  const before = await preflight(company)
  expect(before).toMatchObject({ canClose: false, period: { quarter: 4 } })
  expect(failing(before)).toEqual(expect.arrayContaining(['unposted_vouchers', 'period_over']))
  expect(states(before)).toMatchObject({
    'voucher-review': 'in-progress',
    'trial-balance': 'completed',
    'fixed-assets': 'completed',
    'vat-settlement': 'completed',
    'generate-reports': 'in-progress',
  })
  await postAt(company, draft.id)
  const visit = (id: string) =>
    house.request(`PUT /api/period-end/tasks/${id}`, company, { period_id: before.period.id })
  expect((await visit('nonsense')).status).toBe(404)
  for (const id of ['generate-reports', 'generate-reports']) expect((await visit(id)).body).toEqual({ id })
  const after = await preflight(company)
  expect(after.canClose).toBe(true)
  expect(states(after)).toMatchObject({ 'voucher-review': 'completed', 'generate-reports': 'completed' })
  // The quarter goes on after the month in which the machine came.
  await bookkeeperOf(house).book(company, '1601', '1002', '2800', '2026-11-05')
  // Asked anew after each voucher: the task follows the books, completed by the entry of 70 and in
  // progress again once that is reversed.
  const depreciation = async () => states(await preflight(company))['fixed-assets']
  expect(await depreciation()).toBe('in-progress')
  const voucher = await bookkeeperOf(house).book(company, '5602', '1602', '70', '2026-12-20')
  expect(await depreciation()).toBe('completed')
  await bookkeeperOf(house).reverse(company, voucher)
  expect(await depreciation()).toBe('in-progress')
})

it('takes somebody’s word where no figure tells, but no visit', async () => {
  const company = await house.owner()
  const { book } = bookkeeperOf(house)
  await book(company, '1601', '1002', '2800', '2026-11-05')
  const { id: period_id } = (await preflight(company)).period
  const standing = async (id: string) => (await preflight(company)).tasks.find((task: { id: string }) => task.id === id)
  const say = (id: string, is_none_needed: boolean) =>
    house.request(`PUT /api/period-end/tasks/${id}/none-needed`, company, { period_id, is_none_needed })
  // Neither task is done by a visit, unlike generate-reports above. Saying that none is needed
  // completes it and keeps who said so and when; taking it back leaves no trace in the answer.
  for (const id of ['fixed-assets', 'payroll-iit']) {
    const open = { id, status: 'in-progress', none_needed: null }
    await house.request(`PUT /api/period-end/tasks/${id}`, company, { period_id })
    expect(await standing(id)).toEqual(open)
    expect((await say(id, true)).status).toBe(200)
    const none_needed = { by: expect.any(String), at: house.clock.now.toISOString() }
    expect(await standing(id)).toEqual({ id, status: 'completed', none_needed })
    await say(id, false)
    expect(await standing(id)).toEqual(open)
  }
  // Figures outrank the word: once the entry of 70 is booked, the task is completed without
  // none_needed, and giving the word again is refused with 409. A task that takes no such word
  // answers 404.
  await say('fixed-assets', true)
  await book(company, '5602', '1602', '70', '2026-12-20')
  expect(await standing('fixed-assets')).toEqual({ id: 'fixed-assets', status: 'completed' })
  expect((await say('fixed-assets', true)).status).toBe(409)
  expect((await say('voucher-review', true)).status).toBe(404)
})

it('hears from every area before a company of the mainland closes a period', async () => {
  const { checks }: { checks: ClosePreflightCheck[] } = await preflight(await house.owner())
  // Whoever writes a check names its place on the page, and then lists it in "service/happenings.ts".
  expect(checks.map(({ checkKey }) => checkKey).sort()).toEqual(Object.keys(placesOfChecks).sort())
  // The order counts here: examine sorts blockers before warnings before info, and inside one
  // severity the sort keeps the order in which the checks were registered.
  expect(checks.map(({ checkKey, severity }) => `${severity} ${checkKey}`)).toEqual([
    'blocker unposted_vouchers',
    'blocker trial_balance',
    'warning earlier_periods',
    'warning period_over',
    'warning unbooked_invoices',
    'warning unmatched_bank_lines',
    'warning vat_return',
    'warning vat_relief',
    'warning income_tax_booked',
    'warning income_drafts',
    'warning profit_transferred',
    'warning duplicate_vouchers',
    'warning balance_sides',
    'info withheld_tax',
    'info missing_evidence',
  ])
})

it('is done by the assistant as by the page, once the person has confirmed it', async () => {
  const company = await house.owner()
  const propose = async (act: string, given: object) =>
    (await house.request(`POST /api/agent/tools/accounting_periods.${act}/invoke`, company, { arguments: given })).body
  const confirm = async ({ action_plan }: { action_plan: { id: string } }) =>
    (await house.request(`POST /api/agent/action-plans/${action_plan.id}/confirm`, company)).status
  expect(await confirm(await propose('initialize', { year: 2025 }))).toBe(200)
  expect(await list(company, 'year=2025')).toHaveLength(5)

  const { body: draft } = await sell(company, '2026-12-23')
  // A blocker turns up at the proposal already, before there is a plan to confirm. Warnings travel
  // with the plan instead, as for the quarter that hasn't ended.
  expect((await propose('close', {})).error).toContain('1 张凭证未过账')
  await postAt(company, draft.id)
  const closing = await propose('close', {})
  expect(closing.action_plan.preview_payload).toMatchObject({
    summary: expect.stringContaining('2026年第4季度'),
    warnings: expect.arrayContaining([expect.stringContaining('尚未结束')]),
  })
  // Somebody still writes to the books when the closing begins.
  let closed: Promise<number> | undefined
  await house.database.transact(company, async (db) => {
    await joinPeriods(db)
    // Not awaited here: the closing waits at the gate for this transaction, so waiting for it
    // inside would never end. The poll makes sure that it is queued before the clock moves on.
    closed = confirm(closing)
    await expect.poll(house.countWaiting).toBeGreaterThan(0)
    house.later(1000)
  })
  expect(await closed).toBe(200)
  const { id, status, closed_at } = await periodCalled(company, '2026年第4季度')
  // closed_at is the moved time, which shows that the clock is read after the wait and not when
  // the request came in.
  expect([status, closed_at]).toEqual(['closed', house.clock.now.toISOString()])
  expect(await confirm(await propose('reopen', { periodId: id }))).toBe(200)
  expect(await periodCalled(company, '2026年第4季度')).toMatchObject({ status: 'open', closed_at: null })
})

it.each<[string, (owner: Required<Caller>) => Promise<unknown>]>([
  [
    'is given months',
    async (owner) => {
      const finance = await house.memberOf(owner.workspaceId, 'finance_specialist')
      await become(owner, 'general')
      return house.request('POST /api/accounting-periods/batch', finance, { periods: [{ year: 2026 }] })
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
    // Started but not awaited, because it may need the gate that this transaction holds. The poll
    // goes on once the change waits or has finished; one that didn't wait would leave open months
    // under the closed quarter, which the expectations below would catch.
    changing = change(owner).finally(() => {
      isDone = true
    })
    await expect.poll(async () => isDone || (await house.countWaiting()) > 0).toBe(true)
    await db.update(accountingPeriods).set({ status: 'closed' }).where(eq(accountingPeriods.periodType, 'quarter'))
  })
  expect(await changing).toMatchObject({ status: 200 })
  const { body } = await house.request('GET /api/accounting-periods?year=2026&month=12', owner)
  // December has its month, its quarter and the year around it. The new month took over the closed
  // standing of its quarter; only the year is open.
  expect(body.map(({ status }: { status: string }) => status).sort()).toEqual(['closed', 'closed', 'open'])
  const refused = await house.request('POST /api/journal-entries', owner, voucher)
  expect(refused.body.code).toBe('JOURNAL_ENTRY_PERIOD_CLOSED')
})

it('tells companies from elsewhere nothing of taxes that only the mainland has', async () => {
  const company = await house.owner('HK')
  const { checks } = (await house.request('POST /api/period-end/preflight-close', company)).body
  const keys = checks.map(({ checkKey }: { checkKey: string }) => checkKey)
  // Shows that the checks ran at all, so that the two missing ones mean something.
  expect(keys).toContain('trial_balance')
  expect(keys).not.toContain('vat_return')
  expect(keys).not.toContain('withheld_tax')
})
