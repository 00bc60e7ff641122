/*
 * Runs the ledgers against a real database and through HTTP requests, from posting vouchers to
 * reading sums, account pages, statement lines and opening balances. One house serves the whole
 * file, and the tests that post take a fresh company from it, so their figures don't mix. Most
 * amounts are small enough to follow by hand, as decimal strings in answers over HTTP and as
 * bigint cents where the service functions are called directly. The last test needs no company: it
 * compares the SQL source with the constants of the domain.
 */
import { readFileSync } from 'node:fs'
import { describe, expect, it } from 'vitest'
import { AccountCodes, codePattern, MoneyRoles } from '#domain/bookkeeping/chart-roles.ts'
import { addDays } from '#domain/dates.ts'
import { toCents } from '#domain/money.ts'
import { bookkeeperOf, type Company, type Lines } from '../testing/books.ts'
import { openHouse, voucherOf } from '../testing/house.ts'
import { balanceOn, statementLines, sumsByDimension } from './index.ts'

const house = await openHouse()

/**
 * In `book` the first code is debited and the second credited, as the expected balances below
 * show.
 */
const { book, post, idOf, openBelow } = bookkeeperOf(house)

/**
 * Undefined if the report has no row for the code. The query narrows the report by days.
 */
const balanceOf = async (company: Company, code: string, query = '') =>
  (await house.request(`GET /api/reports/account-balances?${query}`, company)).body.find(
    (row: { account_code: string }) => row.account_code === code,
  )

/**
 * Calls service functions directly, in a transaction that carries the company's workspace and user
 * as a request would.
 */
const within = <T>(company: Company, work: Parameters<typeof house.database.transact<T>>[1]) =>
  house.database.transact({ workspaceId: company.workspaceId, userId: company.id }, work)

it('keeps sums that equal a recount and balance to the cent, whoever posts and unposts at once', async () => {
  const company = await house.owner()
  const ids: string[] = []
  // Twelve vouchers spread over four days: those with an odd index debit 1001, the others 1002, so
  // several vouchers share a day and an account and thus compete for the same sums.
  for (let i = 0; i < 12; i++) {
    const date = addDays('2026-12-01', i % 4)
    ids.push(await book(company, i % 2 ? '1001' : '1002', '5001', `${i + 1}.37`, date))
  }
  const at = (id: string, step: string) => house.request(`POST /api/journal-entries/${id}/${step}`, company)
  // All requests are sent together. The six even vouchers are reversed once, and the six odd ones
  // are unposted twice at the same moment.
  const answers = await Promise.all(
    ids.flatMap((id, i) => (i % 2 ? [at(id, 'unpost'), at(id, 'unpost')] : [at(id, 'reverse')])),
  )
  // Six reversals and one unposting of each odd voucher succeed, which makes 12 times 200. The
  // second unposting of the same voucher finds it already changed, which makes 6 times 409.
  expect(answers.map(({ status }) => status).sort()).toEqual([...Array(12).fill(200), ...Array(6).fill(409)])
  // The full join keeps groups that stand on one side only, and coalesce counts the absent side as
  // 0. A sum left behind after its lines are gone therefore shows up as a difference, just as a
  // sum that was never kept does.
  const { rows } = await house.superuser.query(
    `select coalesce(kept.debit, 0) - coalesce(fresh.debit, 0) as debit, coalesce(kept.credit, 0) - coalesce(fresh.credit, 0) as credit,
       coalesce(kept.lines, 0) - coalesce(fresh.lines, 0) as lines
     from (select * from account_day_sums where workspace_id = $1) kept
     full join (
       select day, account_id, kind, sum(debit) as debit, sum(credit) as credit, count(*) as lines
       from ledger_lines where workspace_id = $1 group by 1, 2, 3
     ) fresh using (day, account_id, kind)`,
    [company.workspaceId],
  )
  // Without this an empty result could not be told from a thorough comparison.
  expect(rows.length).toBeGreaterThan(4)
  // The set folds equal rows into one, so a single row with any difference would add a second
  // member.
  expect(new Set(rows.map((row) => JSON.stringify(row)))).toEqual(new Set(['{"debit":"0","credit":"0","lines":"0"}']))
  const { body } = await house.request('GET /api/reports/account-balances', company)
  const total = (side: string) =>
    body.reduce((sum: bigint, row: Record<string, string>) => sum + toCents(row[side] ?? ''), 0n)
  expect(total('total_debit')).toBe(total('total_credit'))
})

it('answers an account by page, each line with the balance after it, together with the accounts below', async () => {
  const company = await house.owner()
  const bank = await idOf(company, '1002')
  // Booked on the bank account itself, before it has an account below it. The later payments go to
  // 1002.01, so the page of 1002 must put both together.
  await book(company, '1002', '3001', '1000', '2026-11-30')
  await openBelow(company, '1002.01', '工商银行')
  for (let i = 1; i <= 7; i++) {
    // Payments of 1 to 7 add up to 28. The division puts two on 1 December, three on the 2nd and
    // two on the 3rd, so pages of three lines cut through days.
    await book(company, '5602', '1002.01', String(i), addDays('2026-12-01', Math.floor(i / 3)))
  }
  const page = async (number: number) =>
    (
      await house.request(
        `GET /api/general-ledger/accounts/${bank}?start_date=2026-12-01&end_date=2026-12-31&page_size=3&page=${number}`,
        company,
      )
    ).body
  const pages = [await page(1), await page(2), await page(3), await page(4)]
  // From 1000 the balance falls by 1, 2, 3 to 994, by 4, 5, 6 to 979 and by 7 to 972. Later pages
  // have to carry on from where the one before ended.
  expect(pages.map(({ entries }) => entries.map(({ balance }: { balance: string }) => balance))).toEqual([
    ['999.00', '997.00', '994.00'],
    ['990.00', '985.00', '979.00'],
    ['972.00'],
    // Beyond the end: an empty page would read as an empty account.
    ['972.00'],
  ])
  // The summary is of the whole range, not of the page: page 2 still opens at 1000.00 and closes
  // at 972.00.
  expect(pages[1]).toMatchObject({
    summary: {
      opening_balance: '1000.00',
      total_credit: '28.00',
      closing_balance: '972.00',
      balance_direction: 'debit',
    },
    pagination: { total: 7, page: 2, total_pages: 3 },
  })
})

it('tells income whether or not profit was transferred, and a balance sheet that balances before and after', async () => {
  const company = await house.owner()
  await book(company, '1002', '5001', '500')
  await book(company, '5602', '1002', '120')
  await book(company, '1002', '1122', '30')
  // Codes stand for everything that begins with them, so '5' takes in both 5001 and 5602. With
  // `standing: 'debit'` a balance on the credit side is left out: 1122 stands at 30 credit, hence
  // receivables of 0.
  const formulas = {
    revenue: { side: 'credit', terms: [{ codes: ['5001'] }] },
    profit: { side: 'credit', terms: [{ codes: ['5'] }] },
    receivables: { side: 'debit', terms: [{ codes: ['1122', '2203'], standing: 'debit' }] },
    assets: { side: 'debit', terms: [{ codes: ['1', '4'] }] },
    equity: { side: 'credit', terms: [{ codes: ['3', '5'] }] },
  } as const
  const read = () => within(company, (db) => statementLines(db, formulas, { start: '2026-12-01', end: '2026-12-31' }))
  const before = await read()
  // Transfers the profit: 500 of income and 120 of expense are cleared, and the remaining 380 goes
  // to 3103.
  await post(
    company,
    [
      ['5001', '500', ''],
      ['5602', '', '120'],
      ['3103', '', '380'],
    ],
    '2026-12-31',
  )
  const after = await read()
  for (const lines of [before, after]) {
    // Assets are 500 - 120 + 30 = 410 in the bank less 30 on 1122, so 380. Equity is 380 both
    // times, first within '5' and then within '3'. The activity of revenue and profit must not be
    // undone by the transfer.
    expect(lines).toMatchObject({
      revenue: { activity: 50_000n },
      profit: { activity: 38_000n },
      receivables: { closing: 0n },
      assets: { closing: 38_000n },
      equity: { closing: 38_000n },
    })
  }
  // Unlike the activity, the closing balance of 5001 does follow the transfer: 500 before it and
  // nothing after.
  expect([before.revenue.closing, after.revenue.closing]).toEqual([50_000n, 0n])
})

it('tells an account in its own currency, and what a department moved', async () => {
  const company = await house.owner()
  const id = await book(company, '1002', '5001', '700', '2026-12-10')
  const { workspaceId } = company
  // Writes the currency and the department straight into the posted bank line, with the update
  // trigger off for that long. It is all one transaction, so the trigger is on again when others
  // see the change. Several statements in one query can't take bound parameters, hence the ids in
  // the text.
  await house.superuser.query(
    `begin; alter table journal_entry_lines disable trigger journal_entry_lines_updated;
     insert into departments (workspace_id, id, code, name) values ('${workspaceId}', gen_random_uuid(), 'D1', '市场部');
     update journal_entry_lines set transaction_currency = 'USD', transaction_debit = 10000, transaction_credit = 0,
       department_id = (select id from departments where workspace_id = '${workspaceId}') where entry_id = '${id}' and line_order = 1;
     alter table journal_entry_lines enable trigger journal_entry_lines_updated; commit`,
  )
  const bank = await idOf(company, '1002')
  const on = (day: string) => within(company, (db) => balanceOn(db, bank, day))
  // The day asked for is included: the day before the voucher has neither a balance nor a
  // currency, and its own day has 700.00 in the books and 100.00 in USD.
  expect(await on('2026-12-09')).toEqual({ balance: 0n, currencies: {} })
  expect(await on('2026-12-10')).toEqual({ balance: 70_000n, currencies: { USD: 10_000n } })
  const departments = await within(company, (db) =>
    sumsByDimension(db, { code: '1002', type: 'asset' }, 'department', {}),
  )
  expect(departments).toMatchObject([{ name: '市场部', debit: 70_000n, credit: 0n, lines: 1 }])
})

describe('opening balances', () => {
  // Helpers around the company's first period. The chart is read once, so `save` knows only the
  // accounts that existed by then. Without `seen` the key drops out of the JSON, and the figures
  // are saved unchecked. The voucher is looked for up to 2025-12-31, the day before the books
  // begin.
  const openingOf = async (company: Company) => {
    const { body: periods } = await house.request('GET /api/accounting-periods', company)
    const accounts = (await house.request('GET /api/accounts', company)).body
    const periodId = periods[0].id
    const save = (rows: Lines, seen?: object) =>
      house.request('POST /api/opening-balances/batch', company, {
        period_id: periodId,
        balances: rows.map(([code, debit, credit]) => ({
          account_id: accounts.find((account: { code: string }) => account.code === code).id,
          opening_debit: Number(debit),
          opening_credit: credit,
          seen,
        })),
      })
    const check = async () =>
      (await house.request('POST /api/rpc/validate_opening_balance_trial_balance', company, { p_period_id: periodId }))
        .body
    const voucher = async () =>
      (await house.request('GET /api/journal-entries?end_date=2025-12-31', company)).body.entries[0]
    return { periods, periodId, save, check, voucher }
  }

  it('count once, carry on into every balance, and are mirrored by a voucher while they balance', async () => {
    const company = await house.owner()
    const { periodId, save, check, voucher } = await openingOf(company)
    // Debits of 1050.10 stand against credits of 900.10, so 150.00 is lacking and there is no
    // voucher yet.
    await save([
      ['1002', '1000.10', '0'],
      ['4001', '50', '0'],
      ['3001', '0', '900.10'],
    ])
    expect(await check()).toMatchObject({ is_balanced: false, difference: '150.00' })
    expect(await voucher()).toBeUndefined()
    // Names one account only; the three saved before must stay. The credits then reach 900.10 +
    // 150 = 1050.10, which also is the sum of the assets on 1002 and 4001.
    await save([['5001', '0', '150']])
    expect(await check()).toMatchObject({ is_balanced: true, debit_credit_balanced: true, asset_total: '1050.10' })
    const mirror = await voucher()
    expect(mirror).toMatchObject({
      status: 'posted',
      voucher_type: 'opening',
      total_debit: '1050.10',
      entry_date: '2025-12-31',
    })
    // The voucher follows from the balances, so it can't be unposted or reversed by itself.
    for (const step of ['unpost', 'reverse']) {
      const refusal = await house.request(`POST /api/journal-entries/${mirror.id}/${step}`, company)
      expect(refusal.body.code).toBe('JOURNAL_ENTRY_OPENING')
    }
    await book(company, '1002', '5001', '0.90')
    // The opening counts once, though it stands in the balances and in the voucher: 1000.10 + 0.90
    // = 1001.00. Twice would give 2001.10.
    expect(await balanceOf(company, '1002', 'start_date=2026-12-01')).toMatchObject({
      opening_balance: '1000.10',
      balance: '1001.00',
    })
    // Even a range that ends long before the opening day tells the opening balance.
    expect(await balanceOf(company, '1002', 'end_date=2020-01-01')).toMatchObject({ balance: '1000.10' })
    expect(
      (await house.request('POST /api/opening-balances/initialize-zero', company, { period_id: periodId })).status,
    ).toBe(200)
    // Setting the balances to zero takes the mirroring voucher away, while the 0.90 booked in
    // between stays.
    expect(await voucher()).toBeUndefined()
    expect(await balanceOf(company, '1002')).toMatchObject({ opening_balance: '0.00', balance: '0.90' })
  })

  it('stay as they are once the first period is closed; later periods begin with what follows from them', async () => {
    const company = await house.owner()
    const { periods, save } = await openingOf(company)
    await save([
      ['1001', '10', '0'],
      ['3001', '0', '10'],
    ])
    await book(company, '5602', '1001', '4', '2026-02-02')
    // Looked up by its start, in April, so that the February voucher lies before it.
    const second = periods.find((period: { start_date: string }) => period.start_date === '2026-04-01')
    const { body } = await house.request(`GET /api/opening-balances?period_id=${second.id}`, company)
    // The 10 of the opening less the 4 paid in February leave 6.00, and the payment shows as
    // credit of the year so far.
    expect(body[0]).toMatchObject({
      opening_debit: '6.00',
      opening_credit: '0.00',
      ytd_debit: '0.00',
      ytd_credit: '4.00',
    })
    // Only built here, not posted. Its day is that of the opening itself, so posting has to be
    // refused.
    const early = await voucherOf(
      house,
      company,
      [
        ['1001', '1', ''],
        ['5001', '', '1'],
      ],
      '2025-12-31',
    )
    // Whether or not the year has periods.
    expect((await house.request('POST /api/journal-entries', company, early)).body.code).toBe(
      'JOURNAL_ENTRY_BEFORE_OPENING',
    )
    await house.request('POST /api/rpc/close_accounting_period', company, {
      p_workspace_id: company.workspaceId,
      p_period_id: periods[0].id,
    })
    // Once the first period is closed, the balances that it began with can't be changed.
    expect((await save([['1001', '11', '0']])).body.code).toBe('OPENING_PERIOD_CLOSED')
  })

  it('hold no period closed over them while they differ, and no figure that their writer has not seen', async () => {
    const company = await house.owner()
    const { periods, save } = await openingOf(company)
    const close = () =>
      house.request('POST /api/rpc/close_accounting_period', company, {
        p_workspace_id: company.workspaceId,
        p_period_id: periods[0].id,
      })
    // What a writer claims to have seen before saving; the claim is true for an account without an
    // opening balance.
    const nothing = { opening_debit: '0', opening_credit: '0' }
    expect((await save([['1001', '10', '0']], nothing)).body.difference).toBe('10.00')
    expect((await close()).body).toMatchObject({
      code: 'PERIOD_NOT_READY',
      message: expect.stringContaining('10.00'),
    })
    // The account stands at 10.00 by now, so the claim of zero no longer holds. The refusal names
    // the account with its present figures, and nothing is overwritten.
    const overwriting = await save([['1001', '12', '0']], nothing)
    expect(overwriting.body).toMatchObject({
      code: 'CHANGED_MEANWHILE',
      message: expect.stringContaining('1001（借 10.00，贷 0.00）'),
    })
    // The same claim passes for 3001, which had no balance yet. Its credit of 10 evens out the
    // debit, and the period can then be closed.
    expect((await save([['3001', '0', '10']], nothing)).body.difference).toBe('0.00')
    expect((await close()).status).toBe(200)
  })
})

it('takes the same accounts for cash and for taxes in the database as everywhere else', () => {
  // The SQL spells these codes out by itself, so a change to the constants alone fails here until
  // the SQL follows.
  const functions = readFileSync(new URL('functions.sql', import.meta.url), 'utf8')
  expect(functions).toContain(`account.code ~ '${codePattern(...MoneyRoles)}' as is_cash`)
  expect(functions).toContain(`account.code like '${AccountCodes.taxes}%' as is_tax`)
})
