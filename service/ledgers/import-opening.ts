/*
 * Replaces a workspace's opening balances with the rows of an imported file. The rows are matched
 * to the chart, added up by account code and split into postable rows, missing codes and accounts
 * that have children. A chain of checks then yields the first problem, which is recorded and
 * answered before anything is written. Without a problem, absent accounts are created, the set is
 * replaced and the year after the opening day is opened. The set is read before and after the
 * replacement, so that the record holds both states. Amounts are bigint cents, with debit above
 * zero.
 */
import { eq, sql } from 'drizzle-orm'
import { addDays, type Day, lastOfMonth } from '#domain/dates.ts'
import type { OpeningBalanceImportResult, openingBalancesApi } from '#domain/ledgers/api.ts'
import { accountsToOpen } from '#domain/ledgers/new-accounts.ts'
import type { OpeningRow } from '#domain/ledgers/opening.ts'
import { imbalanceOf } from '#domain/ledgers/opening-import.ts'
import { placeAccounts } from '#domain/ledgers/place-accounts.ts'
import { type Cents, sidesOf, toDecimal } from '#domain/money.ts'
import { authorOf, createAccount } from '../bookkeeping/index.ts'
import { accounts } from '../bookkeeping/tables.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import type { CallOf } from '../core/http/serve.ts'
import { workspaces } from '../core/tables.ts'
import { holdPeriods, openYear } from '../period/index.ts'
import { books } from '../period/tables.ts'
import { obstacleTo, replaceOpening } from './opening.ts'
import { openingBalances } from './tables.ts'

type Call = CallOf<typeof openingBalancesApi.import>

/**
 * The earliest day that is still accepted; the comparison below refuses only what lies before it.
 */
const earliestDay = '1900-01-01'

/** All of the file's balances become the opening set, or nothing changes and the answer says what to mend. */
export async function importOpening(call: Omit<Call, 'body'>, body: Call['body']): Promise<OpeningBalanceImportResult> {
  const { db, user, member, now, record } = call
  const month = String(body.p_month).padStart(2, '0')
  // A given day wins over year and month. Without one, year 2025 and month 3 make '2025-03-01',
  // and the last day of that month is taken; the padding keeps the month at two digits.
  const day = body.p_as_of_date ?? lastOfMonth(`${body.p_year}-${month}-01`)
  await holdPeriods(db)
  const chart = await db.select().from(accounts)
  const { placed, doubts } = placedRows(body.p_balances, chart)
  const balances = addedUp(placed)
  const { missing, parents } = placedInChart(chart, balances)
  // Undefined when the missing accounts can't be worked out, which the next line tells apart from
  // an empty list. With nothing missing it is empty.
  const lacking = missing.length > 0 ? accountsToOpen(placed, chart) : []
  const isOpening = body.p_open_accounts && lacking !== undefined
  // The first problem wins, and `??` leaves later checks unasked, so the books are asked for an
  // obstacle only when the file itself holds up. Missing codes are no problem if they are about to
  // be opened, but balances on parent accounts are refused either way.
  const error =
    (await problemOfDay(db, day, now)) ??
    (doubts.length > 0 ? `无法确定 ${listed(doubts)} 对应本系统的哪个科目，请在导入预览中选择` : undefined) ??
    problemOfAccounts(isOpening ? [] : missing, parents) ??
    imbalanceOf(
      [...balances.values()].map(({ net }) => net),
      await bookCurrencyOf(db),
    ) ??
    (await obstacleTo(db, day))?.message
  const act = { action: 'import', entityType: 'opening_balance' } as const
  if (error) {
    record({ ...act, entityDescription: `未导入：${error}`, affectedRows: 0 })
    // Proposed accounts go with the refusal only if the caller did not ask to open them and they
    // could be worked out. Otherwise the spread below adds no key.
    const isOnlyLacking = !isOpening && missing.length > 0 && lacking
    return {
      success: false,
      error,
      lines_created: 0,
      missing_accounts: missing,
      ...(isOnlyLacking && { new_accounts: lacking }),
    }
  }
  // A list with entries gets here only when opening was asked for, since missing codes would have
  // ended in an error above. Names are cut to 50 characters.
  for (const { parent, ...account } of lacking ?? []) {
    await createAccount(db, member.workspaceId, { ...account, name: account.name.slice(0, 50) }, now)
  }
  // New accounts have ids only after they are created, so the chart is read again if there were
  // any; the sums by code stay valid.
  const { rows } = placedInChart(lacking?.length ? await db.select().from(accounts) : chart, balances)
  // Has to be read before the replacement, or the old values in the record would equal the new
  // ones.
  const before = await openingSet(db)
  await replaceOpening(db, authorOf({ user, member }), day, rows, now)
  // An opening of 2025-12-31 opens the year from 2026-01-01.
  await openFirstYear(db, addDays(day, 1), now)
  record({
    ...act,
    entityDescription: `${day} 的期初余额`,
    oldValues: described(before),
    newValues: described(await openingSet(db)),
    affectedRows: rows.length,
  })
  return { success: true, lines_created: rows.length, missing_accounts: [] }
}

type Rows = Call['body']['p_balances']

/** Under the codes of our chart: those that were seen in the preview, else as code and name tell. */
function placedRows(rows: Rows, chart: readonly (typeof accounts.$inferSelect)[]) {
  const open = rows.filter(({ place }) => !place)
  const { codes, doubts } = placeAccounts(open, chart)
  // The answered codes run parallel to `open`, so the index joins them. The key is the row object
  // itself, which keeps two rows with equal contents apart.
  const found = new Map(open.map((row, index) => [row, codes[index]]))
  return {
    placed: rows.map((row) => ({ ...row, accountCode: row.place ?? found.get(row) ?? row.accountCode })),
    doubts: doubts.filter(({ reason }) => reason !== 'parts').map(({ code, name }) => `${code} ${name}`),
  }
}

interface Balance {
  /** Debit above zero. */
  net: Cents
  yearDebit: Cents
  yearCredit: Cents
}

/** By code. */
function addedUp(rows: Rows): Map<string, Balance> {
  const balances = new Map<string, Balance>()
  for (const { accountCode, debitAmount, creditAmount, yearDebit, yearCredit } of rows) {
    // Rows of one code are summed, whatever their side: 10_000n debit and 3_000n credit leave a
    // net of 7_000n. The year's debits and credits are not set off against each other.
    const sum = balances.get(accountCode) ?? { net: 0n, yearDebit: 0n, yearCredit: 0n }
    balances.set(accountCode, {
      net: sum.net + debitAmount - creditAmount,
      yearDebit: sum.yearDebit + yearDebit,
      yearCredit: sum.yearCredit + yearCredit,
    })
  }
  return balances
}

function placedInChart(
  chart: readonly Pick<typeof accounts.$inferSelect, 'id' | 'code' | 'parentId'>[],
  balances: ReadonlyMap<string, Balance>,
) {
  const byCode = new Map(chart.map((account) => [account.code, account.id]))
  // Ids of accounts that have children. The null of top accounts may get in too, but no account id
  // equals it.
  const above = new Set(chart.map(({ parentId }) => parentId))
  const rows: OpeningRow[] = []
  const [missing, parents]: [string[], string[]] = [[], []]
  // A code is looked up before its amounts are, so an unknown code or a parent is reported even
  // with a balance of zero. An account with a net of zero still gets a row if the year moved it.
  for (const [code, { net, ...year }] of balances) {
    const accountId = byCode.get(code)
    if (!accountId) missing.push(code)
    else if (above.has(accountId)) parents.push(code)
    else if (net !== 0n || year.yearDebit !== 0n || year.yearCredit !== 0n) {
      rows.push({ accountId, ...sidesOf(net), ...year })
    }
  }
  return { rows, missing, parents }
}

function problemOfAccounts(missing: readonly string[], parents: readonly string[]): string | undefined {
  if (missing.length > 0) return `会计科目中没有 ${listed(missing)}，请先新增科目或更正文件中的编码，再重新导入`
  if (parents.length > 0) return `科目 ${listed(parents)} 有下级科目，不能直接录入余额，请在文件中改填其下级科目`
  return undefined
}

const mostNamed = 10
/**
 * Twelve codes give the first ten, followed by 等12个科目.
 */
const listed = (codes: readonly string[]): string =>
  codes.slice(0, mostNamed).join('、') + (codes.length > mostNamed ? ` 等${codes.length}个科目` : '')

async function problemOfDay(db: Db, day: Day, now: Date): Promise<string | undefined> {
  const today = await companyDay(db, now)
  // Days written as year-month-day sort as text in calendar order. Both the earliest day and today
  // itself are accepted.
  return day < earliestDay || day > today ? `建账基准日 ${day} 有误，应为上一套账的最后一天，且不晚于今天` : undefined
}

/** Companies may come without any periods. */
async function openFirstYear(db: Db, day: Day, now: Date): Promise<void> {
  const [company] = await db.select().from(workspaces)
  if (company) await openYear(db, company.id, company.taxpayerType, day, now)
}

/** The balances as they stand, and the day that they are of. */
export async function openingSet(db: Db) {
  const [begun] = await db.select().from(books)
  // The difference arrives as a string, which `described` turns into a bigint before formatting.
  // Without a row in `books` the day is null.
  const balances = await db
    .select({ code: accounts.code, net: sql<string>`${openingBalances.debit} - ${openingBalances.credit}` })
    .from(openingBalances)
    .innerJoin(accounts, eq(accounts.id, openingBalances.accountId))
    .orderBy(accounts.code)
  return { day: begun?.openingDate ?? null, balances }
}

/** By account, debit above zero. */
const described = ({ day, balances }: Awaited<ReturnType<typeof openingSet>>): Record<string, unknown> => ({
  as_of_date: day,
  ...Object.fromEntries(balances.map(({ code, net }) => [code, toDecimal(BigInt(net))])),
})
