/*
 * Checks the financial statements against each other and against figures worked out by hand.
 * Vouchers go in through post or, in bulk, through bringIn; the statements are then asked for by
 * period and compared. The largest test generates 3000 vouchers and needs no expected amounts,
 * since it asks whether balance sheet, income, cash flow, equity and line trace tell the same
 * story. The others pin down single rules, such as how cash is split, what a reversal undoes and
 * how books that begin in mid-year are read.
 */
import { readFileSync } from 'node:fs'
import readWorkbook from 'read-excel-file/node'
import { expect, it } from 'vitest'
import { chanceFrom } from '#domain/chance.ts'
import { addDays } from '#domain/dates.ts'
import type { EquityLine, ReportLineTrace } from '#domain/ledgers/statements/api.ts'
import { newId } from '../core/ids.ts'
import { bookkeeperOf, type Company, type Lines } from '../testing/books.ts'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()

const { post, idOf } = bookkeeperOf(house)

/**
 * Periods are found by type and first day, as a quarter and a year can start on the same date. If
 * none matches, reading id throws and the test stops here.
 */
const periodId = async (company: Company, type: string, start: string): Promise<string> =>
  (await house.request('GET /api/accounting-periods', company)).body.find(
    (period: { period_type: string; start_date: string }) => period.period_type === type && period.start_date === start,
  ).id

const ask = async (company: Company, procedure: string, period: string) =>
  (
    await house.request(`POST /api/rpc/${procedure}`, company, {
      p_workspace_id: company.workspaceId,
      p_period_id: period,
    })
  ).body

/**
 * The part of a statement line that amounts reads. It flattens the values of a sheet by one level,
 * so lists of lines and single lines are both found, while headers, flags and lines without a
 * number fall away.
 */
interface Line {
  line_no: number
  current_amount: string
}
/** Lines that aren't empty, by number. */
const amounts = (sheet: object): Record<number, string> =>
  Object.fromEntries(
    Object.values(sheet)
      .flat()
      .filter((line): line is Line => typeof line === 'object' && !!line?.line_no && line.current_amount !== '0.00')
      .map(({ line_no, current_amount }) => [line_no, current_amount]),
  )

it.each<[name: string, vouchers: Lines[], lines: Record<number, string>]>([
  [
    'a sale goes with its tax',
    [
      [
        ['1002', '113', ''],
        ['5001', '', '100'],
        ['2221', '', '13'],
      ],
    ],
    { 1: '113.00' },
  ],
  [
    'wages are what was paid of them',
    [
      [
        ['2211', '100', ''],
        ['2241', '', '10'],
        ['2221', '', '5'],
        ['1002', '', '85'],
      ],
    ],
    { 4: '85.00' },
  ],
  [
    'wages that come to be owed in the same voucher are wages',
    [
      [
        ['5602', '100', ''],
        ['2211', '', '100'],
        ['2211', '100', ''],
        ['2221', '', '15'],
        ['1002', '', '85'],
      ],
    ],
    { 4: '85.00' },
  ],
  [
    'a refund lowers what customers paid',
    [
      [
        ['1002', '50', ''],
        ['1122', '', '50'],
      ],
      [
        ['1122', '20', ''],
        ['1001', '', '20'],
      ],
    ],
    { 1: '30.00' },
  ],
  [
    'tax alone is tax',
    [
      [
        ['2221', '40', ''],
        ['1002', '', '40'],
      ],
    ],
    { 5: '40.00' },
  ],
  [
    'cash stays cash',
    [
      [
        ['1001', '7', ''],
        ['1002', '', '7'],
      ],
    ],
    {},
  ],
  [
    'thirds lose no cent',
    [
      [
        ['1002', '100', ''],
        ['1122', '200', ''],
        ['5001', '', '100'],
        ['1606', '', '100'],
        ['2001', '', '100'],
      ],
    ],
    { 1: '33.33', 10: '33.34', 14: '33.33' },
  ],
])('cash flow: %s', async (_, vouchers, lines) => {
  const company = await house.owner()
  for (const voucher of vouchers) await post(company, voucher, '2026-12-02')
  const sheet = await ask(company, 'generate_cash_flow_statement', await periodId(company, 'quarter', '2026-10-01'))
  // These five numbers are set aside before comparing. Any other line that is filled but not named
  // in the case fails the test.
  const { 7: _1, 13: _2, 19: _3, 20: _4, 22: _5, ...found } = amounts(sheet)
  expect(found).toEqual(lines)
})

/**
 * Amounts are signed: a positive one is a debit, a negative one a credit, so a voucher balances
 * when its cents add up to zero.
 */
type Amounts = [code: string, cents: number][]
interface Sample {
  day: string
  type: 'general' | 'closing'
  lines: Amounts
  /** Which earlier one it takes back. */
  reverses?: number
}

/**
 * Closing vouchers draw their lines from this list, with the balancing line on 3103. 6999 here,
 * and 1987 and 2999 below, are not in the books until the test creates them.
 */
const income = ['5001', '5301', '5402', '5601', '5603', '5801', '6999']
const others = ['1001', '1002', '1012', '1122', '1123', '1405', '1601', '1606', '1987', '2001', '2202', '2203', '2211']
/**
 * 2221 is listed twice, which gives it two places to be picked from.
 */
const everything = [...income, ...others, '2221', '2221', '2241', '2999', '3001', '3002', '3101', '3104']

/** Between any accounts, with transfers of profit and vouchers that take others back, or take that back again. */
function sampleVouchers(count: number): Sample[] {
  // All chance comes from this one source, so an added or moved draw changes the vouchers that
  // follow.
  const { between, pick } = chanceFrom(7)
  const upTo = (most: number) => Math.floor(between(0, most))
  const vouchers: Sample[] = []
  for (let n = 0; n < count; n++) {
    // Spreads the vouchers over 2026 in order of date. Of 3000, number 1500 falls 182 days after 1
    // January and the last one 364 days after, on 31 December.
    const day = addDays('2026-01-01', Math.floor((n * 365) / count))
    // At least 1 is passed, so that the first voucher, which has none before it, still gets a
    // valid range.
    const earlier = upTo(Math.max(1, n))
    // A voucher may be taken back once at most. The one that takes it back can itself be picked
    // later, which gives chains of reversals.
    const isFree = vouchers.every(({ reverses }) => reverses !== earlier)
    // If the chosen voucher has already been taken back, this turn falls through and makes an
    // ordinary one.
    if (n > 0 && n % 9 === 0 && isFree) {
      // The reversal keeps the type of what it reverses, so a closing transfer is undone by
      // another closing voucher, with the signs turned round.
      const { type, lines = [] } = vouchers[earlier] ?? {}
      vouchers.push({
        day,
        type: type ?? 'general',
        lines: lines.map(([code, cents]) => [code, -cents]),
        reverses: earlier,
      })
      continue
    }
    const type = n % 40 === 0 ? 'closing' : 'general'
    // One to four lines, each of 1 to 1,000,000 cents on either side; adding 1 rules out lines of
    // zero.
    const lines = Array.from({ length: 1 + upTo(4) }, (): [string, number] => [
      pick(type === 'closing' ? income : everything),
      pick([-1, 1]) * (1 + upTo(1_000_000)),
    ])
    // Whatever is missing goes on one more line: 500 and -200 leave a rest of -300, a credit. If
    // the lines already balance, none is added, as it would be empty.
    const rest = -lines.reduce((sum, [, cents]) => sum + cents, 0)
    vouchers.push({
      day,
      type,
      lines: rest ? [...lines, [type === 'closing' ? '3103' : pick(everything), rest]] : lines,
    })
  }
  return vouchers
}

/**
 * Gives one side of a signed amount and, called with the sign turned, the other: -700 becomes a
 * debit of 0 and a credit of 700.
 */
const debit = (cents: number) => Math.max(0, cents)

/** As from another program: posted at once, their lines in parts that end anywhere. */
async function bringIn({ workspaceId }: Company, samples: Sample[]): Promise<void> {
  // All ids are made beforehand, so a reversal can name the voucher at the index in reverses.
  const ids = samples.map(() => newId())
  // Sends all rows as a single JSON parameter, so their number is not bound by the limit on
  // parameters. Columns that are not named take the defaults of the table.
  const insert = (table: string, columns: string, rows: object[]) =>
    house.superuser.query(
      `insert into ${table} (${columns}) select ${columns} from json_populate_recordset(null::${table}, $1::json)`,
      [JSON.stringify(rows)],
    )
  const { rows: accounts } = await house.superuser.query('select id, code from accounts where workspace_id = $1', [
    workspaceId,
  ])
  // Accounts must exist by now: a code that is missing here gives a line without an account id.
  const accountIds = new Map(accounts.map(({ id, code }) => [code, id]))
  await insert(
    'journal_entries',
    'workspace_id, id, entry_number, entry_date, description, status, source_type, voucher_type, attachment_count, total_debit, total_credit, reverses_entry_id',
    samples.map(({ day, type, lines, reverses }, n) => {
      // Summing the debits is enough for both totals, because the samples balance.
      const total = lines.reduce((sum, [, cents]) => sum + debit(cents), 0)
      return {
        workspace_id: workspaceId,
        id: ids[n],
        entry_number: `记-${day.slice(0, 7)}-${n}`,
        entry_date: day,
        description: '随机凭证',
        status: 'posted',
        source_type: 'import',
        voucher_type: type,
        attachment_count: 0,
        total_debit: total,
        total_credit: total,
        reverses_entry_id: reverses === undefined ? null : ids[reverses],
      }
    }),
  )
  const lines = samples.flatMap((sample, n) =>
    sample.lines.map(([code, cents], place) => ({
      workspace_id: workspaceId,
      entry_id: ids[n],
      line_order: place + 1,
      account_id: accountIds.get(code),
      debit: debit(cents),
      credit: debit(-cents),
    })),
  )
  // The vouchers are already posted when their lines arrive, and 997 lines may end in the middle
  // of one. Until the next part is in, that voucher is out of balance, and sums kept along the way
  // have to cope with it.
  for (let start = 0; start < lines.length; start += 997) {
    const columns = 'workspace_id, entry_id, line_order, account_id, debit, credit'
    await insert('journal_entry_lines', columns, lines.slice(start, start + 997))
  }
}

it('agrees across all statements over thousands of vouchers, whoever wrote them', async () => {
  const company = await house.owner()
  // Own accounts whose balance runs against the usual side of their type. They have to be created
  // before bringIn looks up the ids.
  for (const [code, account_type, balance_direction] of [
    ['6999', 'profit_loss', 'debit'],
    ['1987', 'asset', 'credit'],
    ['2999', 'liability', 'debit'],
  ]) {
    const account = { code, name: '自设科目', account_type, balance_direction }
    expect((await house.request('POST /api/accounts', company, account)).status).toBe(200)
  }
  await bringIn(company, sampleVouchers(3000))
  // Some go back to drafts and some of those are posted again.
  const move = (from: string, to: string, every: number) =>
    house.superuser.query(
      `update journal_entries set status = $2 where workspace_id = $3 and status = $1
         and split_part(entry_number, '-', 4)::int % $4 = 0`,
      [from, to, company.workspaceId, every],
    )
  // The number at the end of entry_number decides. Multiples of 5 become drafts, then multiples of
  // 10 are posted again, so of 3000 vouchers the 300 whose number ends in 5 stay drafts.
  await move('posted', 'draft', 5)
  await move('draft', 'posted', 10)

  let last: Record<string, string> | undefined
  for (const start of ['2026-01-01', '2026-04-01', '2026-07-01', '2026-10-01']) {
    const period = await periodId(company, 'quarter', start)
    const names = ['balance_sheet', 'income_statement', 'cash_flow_statement', 'equity_changes']
    const [balance, income, cash, equity] = await Promise.all(
      names.map((name) => ask(company, `generate_${name}`, period)),
    )
    expect(balance).toMatchObject({ is_balanced: true })
    // Both columns of the cash flow statement end on the same day, so both must arrive at the cash
    // on the balance sheet.
    const cashHeld = balance.assets.current_assets[0].current_amount
    expect(cash.ending_balance).toMatchObject({ current_amount: cashHeld, previous_amount: cashHeld })
    const columns = [...balance.equity.equity_items, balance.equity.total_equity]
    // The last row of the changes in equity has to match the balance sheet column by column,
    // including the total.
    expect(equity.items.at(-1).current_amounts).toEqual(columns.map(({ current_amount }) => current_amount))
    // Profit in the equity statement runs from the start of the year, so it is compared with the
    // income statement's second column, not with the quarter's own.
    expect(equity.items[4].current_amounts.at(-1)).toBe(income.items.at(-1).previous_amount)

    const { body } = await house.request(`GET /api/reports/line-trace?period_id=${period}`, company)
    const traced = (side: 'opening' | 'closing') =>
      Object.fromEntries(body.lines.map(({ lineNo, amounts }: ReportLineTrace) => [lineNo, amounts[side].balance]))
    // toMatchObject is needed because amounts leaves out empty lines while the trace may hold them
    // as 0.00.
    expect(traced('closing')).toMatchObject(amounts({ ...balance.assets, ...balance.liabilities, ...balance.equity }))
    if (last) {
      expect(traced('opening')).toEqual(last)
      expect(cash.beginning_balance.current_amount).toBe(last[1])
    }
    last = traced('closing')
  }

  // What was posted before there were sums of cash is counted when the service starts anew.
  const cashSums = async () =>
    (
      await house.superuser.query(
        'select day, account_id, received, paid from cash_day_sums where (received, paid) <> (0, 0) order by 1, 2',
      )
    ).rows
  // Rows of zero are filtered out by the query, so a day whose vouchers all went back to drafts
  // makes no difference between sums kept along the way and sums counted afresh.
  const kept = await cashSums()
  // Empties the sums for the whole house, not just this company, and running functions.sql has to
  // bring them back. The role stays set on the connection until it is reset, so the file runs
  // under it and the query after does not.
  await house.superuser.query('delete from cash_day_sums; set role zelmora')
  await house.superuser.query(readFileSync(new URL('functions.sql', import.meta.url), 'utf8'))
  await house.superuser.query('reset role')
  expect(await cashSums()).toEqual(kept)
})

it('counts what was earned before the books began in mid-year, once', async () => {
  const company = await house.owner()
  // Opens the books on 1 July with 150000 already earned on 5001, balanced by 200000 in the bank
  // and 50000 of capital.
  await house.request('POST /api/opening-balances/batch', company, {
    period_id: await periodId(company, 'quarter', '2026-07-01'),
    balances: await Promise.all(
      [
        ['1002', '200000', '0'],
        ['3001', '0', '50000'],
        ['5001', '0', '150000'],
      ].map(async ([code = '', opening_debit, opening_credit]) => ({
        account_id: await idOf(company, code),
        opening_debit,
        opening_credit,
      })),
    ),
  })
  const sale: Lines = [
    ['1002', '100000', ''],
    ['5001', '', '100000'],
  ]
  await post(company, sale, '2026-09-01')
  const year = await periodId(company, 'year', '2026-01-01')
  const sheets = async () => ({
    income: await ask(company, 'generate_income_statement', year),
    equity: await ask(company, 'generate_equity_changes', year),
    cash: await ask(company, 'generate_cash_flow_statement', year),
    quarter: await ask(company, 'generate_income_statement', await periodId(company, 'quarter', '2026-07-01')),
  })
  const before = await sheets()
  // Moves the year's whole income, 150000 + 100000, to 3103. The loop below expects the same
  // statements before and after, so the transfer may neither erase the profit nor count it again.
  const transfer: Lines = [
    ['5001', '250000', ''],
    ['3103', '', '250000'],
  ]
  await post(company, transfer, '2026-12-20')
  for (const { income, equity, cash, quarter } of [before, await sheets()]) {
    expect(income).toMatchObject({
      header: { period_start: '2026-01-01', second_column: 'prior_year' },
      summary: { net_profit: '250000.00', profit_margin: 100 },
    })
    expect(income.header).not.toHaveProperty('current_since')
    // The quarter holds the September sale alone, while its second column runs from January and
    // includes the 150000 brought in.
    expect(quarter.items[0]).toMatchObject({ current_amount: '100000.00', previous_amount: '250000.00' })
    // Unlike income, cash movements are known only from the day the books begin, so the year's
    // statement starts on 1 July and says so: 200000 + 100000 = 300000.
    expect(cash).toMatchObject({
      header: { period_start: '2026-07-01', current_since: '2026-07-01' },
      beginning_balance: { current_amount: '200000.00' },
      ending_balance: { current_amount: '300000.00' },
    })
    const totals = equity.items.map(({ current_amounts }: EquityLine) => current_amounts.at(-1))
    // Equity starts from the 50000 of capital; the 150000 in the opening balances counts as profit
    // of the year, not as equity held before it: 50000 + 250000 = 300000.
    expect([totals[0], totals[3], totals.at(-1)]).toEqual(['50000.00', '250000.00', '300000.00'])
  }
  const early = await ask(company, 'generate_balance_sheet', await periodId(company, 'quarter', '2026-01-01'))
  const refusal = { success: false, error: '账簿从 2026-07-01 开始，请选择之后的会计期间' }
  expect(early).toEqual(refusal)
  // The last quarter of the old books has balances at its end, but nobody has told what it moved.
  const lastOld = await periodId(company, 'quarter', '2026-04-01')
  expect(await ask(company, 'generate_balance_sheet', lastOld)).toMatchObject({ success: true })
  for (const name of ['income_statement', 'cash_flow_statement'])
    expect(await ask(company, `generate_${name}`, lastOld)).toEqual(refusal)
})

it('tells what changed in equity, and takes back what a reversed voucher had told', async () => {
  const company = await house.owner()
  // Capital paid in, a distribution of profit, a conversion of reserves into capital, and a
  // further 10 to 3101 that is reversed below.
  const vouchers: Lines[] = [
    [
      ['1002', '1000', ''],
      ['3001', '', '800'],
      ['3002', '', '200'],
    ],
    [
      ['3104', '90', ''],
      ['3101', '', '60'],
      ['2232', '', '30'],
    ],
    [
      ['3002', '50', ''],
      ['3001', '', '50'],
    ],
    [
      ['3104', '10', ''],
      ['3101', '', '10'],
    ],
  ]
  const ids: string[] = []
  for (const voucher of vouchers) ids.push(await post(company, voucher, '2026-11-02'))
  const { body: reversal } = await house.request(`POST /api/journal-entries/${ids.at(-1)}/reverse`, company)
  // The reversal goes through the same steps as any voucher, in this order, and is not posted
  // before the last.
  for (const step of ['submit-review', 'approve', 'post']) {
    await house.request(`POST /api/journal-entries/${reversal.id}/${step}`, company)
  }
  const { columns, items } = await ask(
    company,
    'generate_equity_changes',
    await periodId(company, 'quarter', '2026-10-01'),
  )
  expect(columns).toHaveLength(5)
  // Keeps the detailed rows that have at least one figure, so a movement that lands in an
  // unexpected row fails the comparison.
  const rows = items
    .filter(({ indent_level }: EquityLine) => indent_level === 2)
    .map(({ item_name, current_amounts }: EquityLine) => [item_name, ...current_amounts.map(Number)])
    .filter(([, ...figures]: number[]) => figures.some(Boolean))
  // The last figure is the total of the row. The 90 taken from profit is told in two rows: 60
  // stays within equity and adds up to 0, 30 leaves it. With the reversal counted, the reserve
  // shows 60, not 70.
  expect(rows).toEqual([
    ['1.所有者投入的普通股', 800, 200, 0, 0, 1000],
    ['1.提取盈余公积', 0, 0, 60, -60, 0],
    ['2.对所有者（或股东）的分配', 0, 0, 0, -30, -30],
    ['1.资本公积转增资本（或股本）', 50, -50, 0, 0, 0],
  ])
})

it('names a company elsewhere by its own tax number and currency', async () => {
  const company = await house.owner('HK')
  // Both numbers are set, so the test can tell that the header takes the tax identifier and not
  // the legal one.
  const profile = { legal_identifier: '12345678', tax_identifier: '22/1234567' }
  await house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { jurisdiction_profile: profile })
  const sheet = await ask(company, 'generate_balance_sheet', await periodId(company, 'quarter', '2026-10-01'))
  expect(sheet.header).toMatchObject({ report_code: '管理01表', taxpayer_id: '22/1234567', unit: '港元' })
})

it('traces a line to its accounts, the largest first, and counts the vouchers behind one', async () => {
  const company = await house.owner()
  const vouchers: Lines[] = [
    [
      ['1001', '10', ''],
      ['1002', '500', ''],
      ['3001', '', '510'],
    ],
    [
      ['1601', '300', ''],
      ['1002', '', '300'],
    ],
    [
      ['5602', '20', ''],
      ['1602', '', '20'],
    ],
  ]
  for (const voucher of vouchers) await post(company, voucher, '2026-11-02')
  const period = await periodId(company, 'quarter', '2026-10-01')
  const trace = async (line: number): Promise<ReportLineTrace> =>
    (await house.request(`GET /api/reports/line-trace?period_id=${period}&line_no=${line}`, company)).body.lines[0]
  // Cash moved by 10 + 500 - 300 = 210, in two vouchers and three lines. 1012 is in the formula
  // but has no movement, so it is not among the accounts. These come by code, whereas the ids for
  // the ledger link put 1002 first, with 200 against 10.
  expect(await trace(1)).toMatchObject({
    amounts: { opening: { balance: '0.00' }, activity: { net: '210.00' }, closing: { balance: '210.00' } },
    evidence: { formula: '1001 + 1002 + 1012', postedVoucherCount: 2, postedLineCount: 3 },
    accounts: [
      { code: '1001', role: 'add' },
      { code: '1002', role: 'add' },
    ],
    navigation: {
      ledgerUrl: '/ledger?tab=detail&start_date=2026-10-01&end_date=2026-12-31',
      accountIds: [await idOf(company, '1002'), await idOf(company, '1001')],
    },
  })
  // A line computed from other lines names no accounts of its own but still counts the vouchers
  // behind them: the purchase of 300 and the 20 on 1602 give 280.
  expect(await trace(20)).toMatchObject({
    amounts: { closing: { balance: '280.00' } },
    evidence: { formula: '第18行 − 第19行', postedVoucherCount: 2 },
    accounts: [],
  })
  expect((await trace(4)).evidence.formula).toBe('1122（借方余额） + 2203（借方余额）')
  expect((await trace(51)).accounts).toMatchObject([{ code: '5602', role: 'deduct' }])
})

it('fills the workbook for the tax authority with numbers, and notes who took it', async () => {
  const company = await house.owner()
  const capital: Lines = [
    ['1002', '1234.50', ''],
    ['3001', '', '1234.50'],
  ]
  await post(company, capital, '2026-11-02')
  const period = await periodId(company, 'quarter', '2026-10-01')
  const address = `/api/report-exports/template?period_id=${period}`
  const sheets = await readWorkbook(await house.download(address, company))
  expect(sheets.map(({ sheet }) => sheet)).toEqual(['资产负债表', '利润表', '现金流量表'])
  const rows = sheets[0]?.data ?? []
  // Cells hold numbers, 1234.5 rather than the text '1234.50', and one row carries an asset line
  // beside a line from the other side of the sheet.
  expect(rows).toContainEqual(['货币资金', 1, 1234.5, 0, '短期借款', 31, 0, 0])
  expect(rows.at(-1)).toEqual(['资产总计', 30, 1234.5, 0, '负债和所有者权益（或股东权益）总计', 53, 1234.5, 0])
  // One download must leave exactly one entry, so the log is read before the second request below.
  const { rows: logged } = await house.superuser.query(
    `select action, entity_type from audit_logs where workspace_id = $1 and action = 'export'`,
    [company.workspaceId],
  )
  expect(logged).toEqual([{ action: 'export', entity_type: 'report' }])

  // Under this standard there is no template to fill, and the download is refused with a code. The
  // balance sheet itself can still be generated, under a different report code.
  await house.superuser.query(`update workspaces set accounting_standard = 'enterprise' where id = $1`, [
    company.workspaceId,
  ])
  expect((await house.request(`GET ${address}`, company)).body.code).toBe('FILING_TEMPLATE_MISSING')
  expect((await ask(company, 'generate_balance_sheet', period)).header.report_code).toBe('会企01表')
})
