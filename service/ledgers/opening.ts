import { and, eq, lte, ne, sql } from 'drizzle-orm'
import type { AccountType } from '#domain/bookkeeping/accounts.ts'
import { addDays, type Day, firstOfYear } from '#domain/dates.ts'
import type { OpeningBalance, OpeningTrialBalanceResult } from '#domain/ledgers/api.ts'
import { fromItsStart } from '#domain/ledgers/books.ts'
import {
  type OpeningAmounts,
  type OpeningChange,
  type OpeningRow,
  openingTotals,
  type ToldAmounts,
} from '#domain/ledgers/opening.ts'
import { type Cents, sidesOf, sumOf, toDecimal } from '#domain/money.ts'
import { isShut } from '#domain/period/periods.ts'
import type { Author } from '../bookkeeping/index.ts'
import { accounts, vouchers } from '../bookkeeping/tables.ts'
import { type Db, isStillUsed } from '../core/database/database.ts'
import { insertRows } from '../core/database/insert-rows.ts'
import { changedMeanwhile, type Refusal, refuse } from '../core/refusal.ts'
import { closeCheck, findPeriod, holdPeriods } from '../period/index.ts'
import { accountingPeriods, books } from '../period/tables.ts'
import { accountSums } from './balances.ts'
import { mirrorOpening } from './opening-voucher.ts'
import { openingBalances, openingCashFlows } from './tables.ts'

interface Standing extends OpeningRow {
  type: AccountType
}

const storedRows = async (db: Db) =>
  new Map((await db.select().from(openingBalances)).map((row) => [row.accountId, row]))

async function beginningOf(db: Db): Promise<Beginning | undefined> {
  const [begun] = await db.select().from(books)
  return begun
}

/** What stood on each account when a period began: for the first one as it was entered, for later ones as it follows. */
async function standingAt(db: Db, periodId: string): Promise<Standing[]> {
  const { startDate: start } = await findPeriod(db, periodId)
  const entered = await storedRows(db)
  const sums = await accountSums(db, { start: firstOfYear(start), end: addDays(start, -1) })
  const isFirst = start <= addDays((await beginningOf(db))?.openingDate ?? start, 1)
  return fromItsStart(sums).map(({ id, type, closing, debit, credit }) => {
    const row = entered.get(id)
    const isAsEntered = row && closing === row.debit - row.credit
    const standing = isAsEntered ? { debit: row.debit, credit: row.credit } : sidesOf(closing)
    const { yearDebit, yearCredit } = isFirst && row ? row : { yearDebit: debit, yearCredit: credit }
    return { accountId: id, type, ...standing, yearDebit, yearCredit }
  })
}

export async function openingBalancesAt(db: Db, periodId: string): Promise<OpeningBalance[]> {
  const standings = await standingAt(db, periodId)
  return standings.map(({ accountId, debit, credit, yearDebit, yearCredit }) => ({
    account_id: accountId,
    opening_debit: toDecimal(debit),
    opening_credit: toDecimal(credit),
    ytd_debit: toDecimal(yearDebit),
    ytd_credit: toDecimal(yearCredit),
  }))
}

/** Costs that wait for their goods count as assets and the running profit as equity: books change hands in mid-year. */
export async function openingTrialBalance(db: Db, periodId: string): Promise<OpeningTrialBalanceResult> {
  const standings = await standingAt(db, periodId)
  const net = (...types: AccountType[]) =>
    sumOf(standings.filter(({ type }) => types.includes(type)).map(({ debit, credit }) => debit - credit))
  const [assets, liabilities, equity] = [net('asset', 'cost'), -net('liability'), -net('equity', 'profit_loss')]
  const { debit, credit } = openingTotals(standings)
  return {
    as_of_date: await openingDayFor(db, periodId),
    is_balanced: assets === liabilities + equity,
    debit_credit_balanced: debit === credit,
    total_debit: toDecimal(debit),
    total_credit: toDecimal(credit),
    difference: toDecimal(assets - liabilities - equity),
    asset_total: toDecimal(assets),
    liability_total: toDecimal(liabilities),
    equity_total: toDecimal(equity),
  }
}

/** As of the eve of the period, unless the set came from other books with a day of its own. */
export async function saveOpeningOfPeriod(
  db: Db,
  author: Author,
  periodId: string,
  rows: OpeningChange[],
  now: Date,
): Promise<Cents> {
  await holdPeriods(db)
  const openingDate = await openingDayFor(db, periodId)
  await assertNotBegun(db, openingDate)
  const stored = await storedRows(db)
  await assertSeen(db, stored, rows)
  const whole = rows.map(({ seen, ...row }) => ({
    ...row,
    yearDebit: row.yearDebit ?? stored.get(row.accountId)?.yearDebit ?? 0n,
    yearCredit: row.yearCredit ?? stored.get(row.accountId)?.yearCredit ?? 0n,
  }))
  const isImported = (await beginningOf(db))?.isImported ?? false
  return saveOpening(db, author, { openingDate, isImported }, whole, now)
}

/** Balances that came from other books keep their own day, whatever period is looked at. */
async function openingDayFor(db: Db, periodId: string): Promise<Day> {
  const eve = addDays((await findPeriod(db, periodId)).startDate, -1)
  const begun = await beginningOf(db)
  return begun?.isImported ? begun.openingDate : eve
}

type Beginning = Pick<typeof books.$inferSelect, 'openingDate' | 'isImported'>

/**
 * There is one set of opening balances, as of the last day before the books. Rows that aren't sent stay. The caller has
 * asked whether the books may begin then. Answers by how much debit and credit differ now.
 */
async function saveOpening(
  db: Db,
  author: Author,
  beginning: Beginning,
  rows: readonly OpeningRow[],
  now: Date,
): Promise<Cents> {
  const { workspaceId } = author
  if ((await beginningOf(db))?.openingDate !== beginning.openingDate) await db.delete(openingCashFlows)
  const values = { ...beginning, updatedAt: now }
  await db
    .insert(books)
    .values({ ...values, workspaceId })
    .onConflictDoUpdate({ target: books.workspaceId, set: values })
  const latest = [...new Map(rows.map((row) => [row.accountId, row])).values()]
  const ids = sql.param(latest.map(({ accountId }) => accountId))
  await db.delete(openingBalances).where(sql`${openingBalances.accountId} = any(${ids})`)
  const told = latest.filter((row) => row.debit || row.credit || row.yearDebit || row.yearCredit)
  const stored = told.map((row) => ({ ...row, workspaceId, updatedAt: now }))
  await insertRows(db, openingBalances, stored).catch((error: unknown) => {
    if (!isStillUsed(error)) throw error
    throw refuse(422, 'ACCOUNT_MISSING', '有科目已被删除，请刷新页面后重新保存')
  })
  return mirrorOpening(db, author, beginning.openingDate, now)
}

/** Puts the balances of other books in the place of all that stood there. */
export async function replaceOpening(db: Db, author: Author, day: Day, rows: OpeningRow[], now: Date): Promise<void> {
  await db.delete(openingBalances)
  await saveOpening(db, author, { openingDate: day, isImported: true }, rows, now)
}

export async function clearOpening(db: Db, author: Author, periodId: string, now: Date): Promise<void> {
  const eve = addDays((await findPeriod(db, periodId)).startDate, -1)
  await holdPeriods(db)
  await assertNotBegun(db, await openingDayFor(db, periodId))
  await db.delete(openingBalances)
  await db.delete(openingCashFlows)
  await db.update(books).set({ openingDate: eve, isImported: false, updatedAt: now })
  await mirrorOpening(db, author, eve, now)
}

async function assertNotBegun(db: Db, day: Day): Promise<void> {
  const refusal = await obstacleTo(db, day)
  if (refusal) throw refusal
}

/**
 * What keeps the books from beginning after this day. The caller holds the periods: nobody may post a voucher before a
 * day that is just becoming the eve of the books.
 */
export async function obstacleTo(db: Db, day: Day): Promise<Refusal | undefined> {
  const periods = await db.select().from(accountingPeriods)
  // The shortest period with days of the books decides.
  const first = periods
    .filter(({ endDate }) => endDate > day)
    .sort((a, b) => a.endDate.localeCompare(b.endDate) || b.startDate.localeCompare(a.startDate))[0]
  if (first && isShut(first)) {
    return refuse(409, 'OPENING_PERIOD_CLOSED', '首个会计期间已结账，不能再修改期初余额；请先反结账')
  }
  const [posted] = await db
    .select({ number: vouchers.entryNumber })
    .from(vouchers)
    .where(and(eq(vouchers.status, 'posted'), ne(vouchers.voucherType, 'opening'), lte(vouchers.entryDate, day)))
    .limit(1)
  return posted
    ? refuse(409, 'OPENING_AFTER_VOUCHERS', `${day} 及之前已有过账凭证 ${posted.number}，请先反过账或选择更早的期间`)
    : undefined
}

async function assertSeen(
  db: Db,
  stored: ReadonlyMap<string, OpeningAmounts>,
  rows: readonly OpeningChange[],
): Promise<void> {
  const changed = rows.flatMap(({ accountId, seen, ...wanted }) => {
    const present = stored.get(accountId) ?? { debit: 0n, credit: 0n, yearDebit: 0n, yearCredit: 0n }
    const isStored = ({ debit, credit, yearDebit, yearCredit }: ToldAmounts) =>
      debit === present.debit &&
      credit === present.credit &&
      (yearDebit ?? present.yearDebit) === present.yearDebit &&
      (yearCredit ?? present.yearCredit) === present.yearCredit
    return !seen || isStored(seen) || isStored(wanted) ? [] : [{ accountId, ...present }]
  })
  if (changed.length === 0) return
  const codes = new Map((await db.select().from(accounts)).map(({ id, code }) => [id, code]))
  const named = changed
    .slice(0, 3)
    .map((row) => `${codes.get(row.accountId)}（借 ${toDecimal(row.debit)}，贷 ${toDecimal(row.credit)}）`)
  throw changedMeanwhile(
    `其他人已修改 ${changed.length} 个科目的期初余额：${named.join('、')}${changed.length > 3 ? ' 等' : ''}。核对后再次保存，将以您填写的为准`,
  )
}

/** Once a period is closed, the balances on which its figures stand can't be put right any more. */
export const trialBalance = closeCheck({
  key: 'trial_balance',
  severity: 'blocker',
  task: 'trial-balance',
  count: async (db) => openingTotals(await db.select().from(openingBalances)).difference,
  sentence: (difference) =>
    difference === 0n
      ? '试算平衡，借贷相等'
      : `期初余额借贷不平，差额 ${toDecimal(difference)}，请先到“期初余额”调整后再结账`,
})
