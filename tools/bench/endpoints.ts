/*
 * Pairs requests with bare SQL for comparable work and with a limit for the answer. For a
 * `Company`, the caller times `request` and `bare`, hands the SQL's median to `allowed` and gets
 * the permitted milliseconds back. `comparisons` is built once on loading and takes in the lists
 * `homePage` and `ledgersAndStatements`, while `read`, `figures` and `report` hold limits that
 * several entries share. The entries that write vouchers stand last, so that what they leave
 * behind does not weigh on the ones before.
 */
import type { Client } from 'pg'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { newId } from '#service/core/ids.ts'

/** A company of the benchmark, asked over HTTP as its owner. */
export interface Company {
  workspaceId: string
  /**
   * The number filled in, from which page numbers are worked out; vouchers saved during the
   * benchmark are not added.
   */
  vouchers: number
  userId: string
  /**
   * The leaves of the chart. The first three take the lines of a saved voucher.
   */
  accounts: { id: string; code: string }[]
  periods: AccountingPeriod[]
  /**
   * Text in the order year, month, day, since it is cut with `slice` and compared with `<=`.
   */
  today: string
  ask: (route: string, body?: unknown) => Promise<string>
}

export interface Comparison {
  name: string
  request: (company: Company) => Promise<unknown>
  /** What the database alone has to do for it, without policies, checks and round trips that could be spared. */
  bare: (sql: Client, company: Company) => Promise<unknown>
  /**
   * Shown but never evaluated, so it has to be changed together with `allowed`.
   */
  aim: string
  /**
   * Takes the median of `bare` and returns the longest permitted time, both in milliseconds. Fixed
   * limits ignore the argument.
   */
  allowed: (bareMilliseconds: number) => number
  /** False for what must cost the same in a company of any size. */
  mayGrow?: boolean
}

/**
 * Compares the whole code, so the chart must have this very account as a leaf.
 */
const bankOf = (accounts: Company['accounts']) => accounts.find(({ code }) => code === '1002.01')?.id

/**
 * Must stand in no voucher, or the searches would no longer measure the case without a hit.
 */
const absent = '没有这样的摘要'

/**
 * SQL of 10 ms permits 22 ms. The added 2 ms matter for fast SQL: at half a millisecond, doubling
 * alone would leave 1 ms for the whole HTTP request.
 */
const read = { aim: '2 x SQL + 2 ms', allowed: (bare: number) => 2 * bare + 2 }

/** The vouchers of a page with people and lines, and how many stand in each status: all that the answer holds. */
async function readPage(sql: Client, { workspaceId }: Company, offset: number): Promise<void> {
  // The limit sits in the inner query, where a row is a voucher; outside it would count lines and
  // cut the page short. The order is repeated because joins need not keep the inner one. `left
  // join` keeps vouchers without a creator or approver.
  await sql.query(
    `select entry.*, creator.name, creator.email, approver.name, approver.email, line.*, account.code, account.name
     from (
       select * from journal_entries where workspace_id = $1
       order by entry_date desc, entry_number desc limit 100 offset $2
     ) entry
     left join users creator on creator.id = entry.created_by
     left join users approver on approver.id = entry.approved_by
     join journal_entry_lines line on line.workspace_id = $1 and line.entry_id = entry.id
     join accounts account on account.workspace_id = $1 and account.id = line.account_id
     order by entry.entry_date desc, entry.entry_number desc, line.line_order`,
    [workspaceId, offset],
  )
  // Adds up kept counts instead of the vouchers themselves, so the cost does not follow their
  // number.
  await sql.query(
    'select status, sum(count), sum(total) from journal_entry_counts where workspace_id = $1 group by status',
    [workspaceId],
  )
}

/** What every account moved, from the lines themselves. */
const sumAccounts = (sql: Client, { workspaceId }: Company) =>
  sql.query(
    `select account.id, account.code, account.name, moved.* from (
       select line.account_id, sum(line.debit) as debit, sum(line.credit) as credit
       from journal_entry_lines line
       join journal_entries entry on entry.workspace_id = line.workspace_id and entry.id = line.entry_id
       where line.workspace_id = $1 and entry.status = 'posted' group by line.account_id
     ) moved join accounts account on account.workspace_id = $1 and account.id = moved.account_id
     order by account.code`,
    [workspaceId],
  )

/**
 * A fixed limit: even if summing all lines takes 80 ms, the answer may take no more than 20. The
 * SQL is timed just to be shown beside it.
 */
const figures = { bare: sumAccounts, aim: '20 ms', allowed: () => 20 }
const report = { aim: '2 x SQL + 5 ms', allowed: (bare: number) => 2 * bare + 5 }

/**
 * Both ends belong to the quarter, and dates in this form compare correctly as text. Undefined if
 * no quarter holds the day.
 */
const presentQuarter = ({ periods, today }: Company): string | undefined =>
  periods.find(
    ({ period_type, start_date, end_date }) => period_type === 'quarter' && start_date <= today && end_date >= today,
  )?.id

/** The posted lines of accounts in their order, at most so many of each, with what a ledger shows of them. */
const readLines = (sql: Client, { workspaceId, today }: Company, codes: string, more = '', days = monthOf(today)) =>
  sql.query(
    `select entry.id, entry.entry_date, entry.entry_number, line.description, line.account_id, line.debit, line.credit,
       sum(line.debit - line.credit) over (partition by line.account_id
         order by entry.entry_date, length(entry.entry_number), entry.entry_number, line.line_order) as balance
     from journal_entry_lines line
     join journal_entries entry on entry.workspace_id = $1 and entry.id = line.entry_id
     join accounts account on account.workspace_id = $1 and account.id = line.account_id
     where line.workspace_id = $1 and account.code like $2 and entry.status = 'posted'
       and entry.entry_date between $3 and $4
     order by entry.entry_date, length(entry.entry_number), entry.entry_number, line.line_order ${more}`,
    [workspaceId, codes, ...days],
  )

/**
 * The first eight characters are year, month and both dashes, so adding `01` gives the first of
 * the month. The range ends today, not with the month.
 */
const monthOf = (today: string) => [`${today.slice(0, 8)}01`, today] as const
const yearOf = (today: string) => [`${today.slice(0, 4)}-01-01`, today] as const
const procedureDays = (today: string) => {
  const [p_start_date, p_end_date] = yearOf(today)
  return { p_start_date, p_end_date }
}

/** The ledgers and statements, over the large company's year where they add up and over a month where they list. */
const ledgersAndStatements: Comparison[] = [
  {
    name: 'trial balance',
    request: ({ ask, today }) => ask(`GET /api/reports/trial-balance?${month(today)}`),
    ...figures,
  },
  ...[
    ['balance sheet', 'generate_balance_sheet'],
    ['income statement', 'generate_income_statement'],
    ['cash flow statement', 'generate_cash_flow_statement'],
    ['changes in equity', 'generate_equity_changes'],
    ['ratios', 'calculate_financial_ratios'],
  ].map(
    ([name = '', procedure]): Comparison => ({
      name,
      // The procedures take a period's id instead of days, so each asks for the present quarter.
      request: (company) => company.ask(`POST /api/rpc/${procedure}`, { p_period_id: presentQuarter(company) }),
      ...figures,
    }),
  ),
  {
    name: 'accounts behind every line',
    request: (company) => company.ask(`GET /api/reports/line-trace?period_id=${presentQuarter(company)}`),
    ...figures,
  },
  {
    name: 'vouchers behind one line',
    request: (company) => company.ask(`GET /api/reports/line-trace?period_id=${presentQuarter(company)}&line_no=1`),
    // Without `distinct`, a voucher with two lines in these accounts would count twice.
    bare: (sql, { workspaceId, periods, today }) =>
      sql.query(
        `select count(distinct entry.id) from journal_entry_lines line
         join journal_entries entry on entry.workspace_id = $1 and entry.id = line.entry_id
         join accounts account on account.workspace_id = $1 and account.id = line.account_id
         where line.workspace_id = $1 and account.code ~ '^(1001|1002|1012)' and entry.status = 'posted'
           and entry.entry_date between $2 and $3`,
        [
          workspaceId,
          periods.find((period) => period.end_date >= today && period.period_type === 'quarter')?.start_date,
          today,
        ],
      ),
    ...report,
  },
  {
    name: 'general ledger of the month',
    request: ({ ask, today }) => ask(`GET /api/reports/general-ledger?${month(today)}`),
    bare: (sql, company) => readLines(sql, company, '%'),
    ...report,
  },
  {
    name: 'general ledger of the year',
    request: ({ ask, today }) => {
      const [start, end] = yearOf(today)
      return ask(`GET /api/reports/general-ledger?start_date=${start}&end_date=${end}`)
    },
    // The limit caps the rows returned, but the running balance is worked out over the whole year
    // before it applies.
    bare: (sql, company) => readLines(sql, company, '%', 'limit 20000', yearOf(company.today)),
    ...report,
  },
  {
    name: 'cash journal of the month',
    request: ({ ask, today }) => ask(`GET /api/reports/cash-journal?${month(today)}`),
    bare: (sql, company) => readLines(sql, company, '1001%'),
    ...report,
  },
  {
    name: 'bank journal of the month',
    request: ({ ask, today }) => ask(`GET /api/reports/bank-journal?${month(today)}`),
    bare: (sql, company) => readLines(sql, company, '1002%'),
    ...report,
  },
  {
    name: 'costs by sub-account, day by day',
    request: ({ ask, today }) =>
      ask('POST /api/rpc/get_multi_column_ledger', { p_parent_account_code: '5602', ...procedureDays(today) }),
    bare: (sql, { workspaceId, today }) =>
      sql.query(
        `select entry.entry_date, account.code, sum(line.debit - line.credit) from journal_entry_lines line
         join journal_entries entry on entry.workspace_id = $1 and entry.id = line.entry_id
         join accounts account on account.workspace_id = $1 and account.id = line.account_id
         where line.workspace_id = $1 and account.code like '5602%' and entry.status = 'posted'
           and entry.entry_date between $2 and $3 group by 1, 2 order by 1, 2`,
        [workspaceId, ...yearOf(today)],
      ),
    ...report,
  },
  {
    name: 'receivables by customer',
    request: ({ ask, today }) =>
      ask('POST /api/rpc/get_auxiliary_summary', {
        p_account_code: '1122',
        p_auxiliary_type: 'partner',
        ...procedureDays(today),
      }),
    bare: sumPartners,
    ...report,
  },
  {
    name: 'lines of receivables with their customers',
    request: ({ ask, today }) =>
      ask('POST /api/rpc/get_auxiliary_ledger', {
        p_account_code: '1122',
        p_auxiliary_type: 'partner',
        ...procedureDays(today),
      }),
    // Two queries in turn, and the limit follows from their sum: 10 ms and 20 ms permit 65 ms.
    bare: async (sql, company) => {
      await sumPartners(sql, company)
      await readLines(sql, company, '1122%', 'limit 2000', yearOf(company.today))
    },
    ...report,
  },
]

/** Asked again every minute, by everybody who leaves it open. */
const homePage: Comparison[] = [
  ['key figures of the home page', 'get_dashboard_kpis', {}],
  ['its last thirty days', 'get_daily_revenue_expenses', { p_days: 30 }],
].map(([name, procedure, body]) => ({
  name: String(name),
  request: ({ ask }) => ask(`POST /api/rpc/${procedure}`, body),
  bare: sumAccounts,
  aim: '15 ms',
  allowed: () => 15,
}))

/**
 * A function declaration, because `bare: sumPartners` above reads the name while the module is
 * loading, when a `const` down here would not be initialised yet. The `left join` keeps lines
 * without a partner, which gather in one row without a name.
 */
function sumPartners(sql: Client, { workspaceId, today }: Company) {
  return sql.query(
    `select partner.id, partner.name, sum(line.debit), sum(line.credit), count(*) from journal_entry_lines line
     join journal_entries entry on entry.workspace_id = $1 and entry.id = line.entry_id
     join accounts account on account.workspace_id = $1 and account.id = line.account_id
     left join partners partner on partner.workspace_id = $1 and partner.id = line.partner_id
     where line.workspace_id = $1 and account.code like '1122%' and entry.status = 'posted'
       and entry.entry_date between $2 and $3 group by 1, 2`,
    [workspaceId, ...yearOf(today)],
  )
}

/**
 * This `const` can stand below its uses, as they call it just when a request is made.
 */
const month = (today: string) => `start_date=${today.slice(0, 8)}01&end_date=${today}`

/** The requests that the pages send, each measured in a small and in a large company. */
export const comparisons: Comparison[] = [
  {
    name: 'first vouchers of the list',
    request: ({ ask }) => ask('GET /api/journal-entries?page_size=100'),
    bare: (sql, company) => readPage(sql, company, 0),
    ...read,
    mayGrow: false,
  },
  {
    name: 'vouchers in the middle of it',
    // 100,000 vouchers give page 501, which at 100 a page begins after 50,000 vouchers, the same
    // offset as in the SQL. 1,000 give page 6 and offset 500. Sizes must be multiples of 200, or
    // the page number would be a fraction.
    request: ({ ask, vouchers }) => ask(`GET /api/journal-entries?page=${vouchers / 200 + 1}&page_size=100`),
    bare: (sql, company) => readPage(sql, company, company.vouchers / 2),
    ...read,
    mayGrow: false,
  },
  {
    name: 'how many of the month stand in each status',
    request: ({ ask, today }) => ask(`GET /api/journal-entries?${month(today)}&page_size=0`),
    // Adds up at most a month of daily counts, however many vouchers stand behind them.
    bare: (sql, { workspaceId, today }) =>
      sql.query(
        `select status, sum(count), sum(total) from journal_entry_counts
         where workspace_id = $1 and entry_date between $2 and $3 group by status`,
        [workspaceId, `${today.slice(0, 8)}01`, today],
      ),
    ...read,
    mayGrow: false,
  },
  {
    name: 'balances of all accounts',
    request: ({ ask }) => ask('GET /api/reports/account-balances'),
    ...figures,
  },
  ...homePage,
  ...ledgersAndStatements,
  {
    name: 'annual income tax report',
    request: ({ ask, today }) => ask(`GET /api/reports/tax-annual-report?year=${today.slice(0, 4)}`),
    bare: sumAccounts,
    aim: '50 ms',
    allowed: () => 50,
  },
  {
    name: 'its workbook',
    request: ({ ask, today }) =>
      ask(`GET /api/tax-filing-forms/cit-annual/workbook.xlsx?fiscal_year=${today.slice(0, 4)}`),
    bare: sumAccounts,
    aim: '1 s',
    allowed: () => 1000,
  },
  {
    name: 'last page of the bank account’s ledger',
    request: ({ ask, accounts, vouchers }) =>
      ask(`GET /api/general-ledger/accounts/${bankOf(accounts)}?page=${Math.ceil(vouchers / 500)}`),
    // Just 200 lines are kept, but their running balance needs all earlier lines of the account,
    // so this may grow with the company.
    bare: (sql, { workspaceId, accounts }) =>
      sql.query(
        `select * from (
           select entry.id, entry.entry_date, entry.entry_number, line.line_order, line.debit, line.credit,
             sum(line.debit - line.credit) over (order by entry.entry_date, entry.entry_number, line.line_order)
           from journal_entry_lines line
           join journal_entries entry on entry.workspace_id = $1 and entry.id = line.entry_id
           where line.workspace_id = $1 and line.account_id = $2 and entry.status = 'posted'
         ) ledger order by entry_date desc, entry_number desc, line_order desc limit 200`,
        [workspaceId, bankOf(accounts)],
      ),
    ...read,
  },
  ...['GET /api/journal-entries?page_size=100&search=', 'GET /api/search?q='].map(
    (route): Comparison => ({
      name: route.includes('journal') ? 'finding nothing in the list' : 'finding nothing anywhere',
      request: ({ ask }) => ask(route + encodeURIComponent(absent)),
      // Without a hit nothing ends the search early, and a pattern that begins with `%` gets no
      // help from an ordinary B-tree index.
      bare: (sql, { workspaceId }) =>
        sql.query('select id from journal_entries where workspace_id = $1 and description like $2', [
          workspaceId,
          `%${absent}%`,
        ]),
      aim: '20 ms',
      allowed: () => 20,
      mayGrow: false,
    }),
  ),
  {
    name: 'saving a voucher of three lines',
    request: saveVoucher,
    bare: insertVoucher,
    aim: '5 x SQL',
    allowed: (bare) => 5 * bare,
  },
  {
    name: 'saving one and deleting it',
    // The id for the deletion comes from the answer to the first request. Both requests count
    // towards one time, and the company keeps its size.
    request: async (company) => {
      const { id } = JSON.parse(await saveVoucher(company)) as { id: string }
      return company.ask(`DELETE /api/journal-entries/${id}`)
    },
    bare: async (sql, company) => {
      const id = await insertVoucher(sql, company)
      await sql.query('delete from journal_entries where workspace_id = $1 and id = $2', [company.workspaceId, id])
    },
    aim: '6 x SQL',
    // `bare` covers the insert and the delete together, so 3 ms for both permit 18 ms.
    allowed: (bare) => 6 * bare,
    mayGrow: false,
  },
]

/**
 * Debit and credit of each line, in balance: 113 = 100 + 13. They must be whole numbers, as the
 * bare insert makes hundredths of them by appending `00` to the text: 113 becomes 11300.
 */
const amounts = [
  [113, 0],
  [0, 100],
  [0, 13],
] as const

/**
 * Each line goes to the account at the same position, so the company needs at least three leaves.
 * Every call adds another voucher.
 */
export function saveVoucher({ ask, accounts, today }: Company): Promise<string> {
  return ask('POST /api/journal-entries', {
    date: today,
    description: '销售商品',
    lines: amounts.map(([debit, credit], position) => ({
      account_id: accounts[position]?.id,
      debit: String(debit),
      credit: String(credit),
    })),
  })
}

/**
 * Writes the lines of `saveVoucher` with two inserts in one transaction and returns the id for the
 * deletion. The totals of 11300 are written out and must follow any change to `amounts`.
 */
async function insertVoucher(sql: Client, { workspaceId, userId, accounts, today }: Company): Promise<string> {
  const id = newId()
  await sql.query('begin')
  // The number is made from the new id, so none has to be looked up and repeated inserts do not
  // collide.
  await sql.query(
    `insert into journal_entries (workspace_id, id, entry_number, entry_date, description, status, source_type,
       voucher_type, attachment_count, total_debit, total_credit, created_by)
     values ($1, $2, $3, $4, '销售商品', 'draft', 'manual', 'general', 0, 11300, 11300, $5)`,
    [workspaceId, id, `bare-${id}`, today, userId],
  )
  // An array inside a template is joined with commas, which separates the rows of `values`. The
  // first begins `($1, $2, 1, $3, 11300, 000`: the accounts start at `$3`, after the two
  // parameters that all rows share.
  await sql.query(
    `insert into journal_entry_lines (workspace_id, entry_id, line_order, account_id, debit, credit, description)
     values ${amounts.map((_, i) => `($1, $2, ${i + 1}, $${i + 3}, ${amounts[i]?.[0]}00, ${amounts[i]?.[1]}00, '销售商品')`)}`,
    [workspaceId, id, ...accounts.slice(0, amounts.length).map((account) => account.id)],
  )
  // Belongs to the measured time, as a request that saves has to commit too.
  await sql.query('commit')
  return id
}
