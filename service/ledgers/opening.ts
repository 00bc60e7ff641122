import { and, eq, lte, ne, sql } from 'drizzle-orm'
import { addDays, type Day } from '#domain/dates.ts'
import type { OpeningBalance, OpeningTrialBalanceResult } from '#domain/ledgers/api.ts'
import type { OpeningRow } from '#domain/ledgers/opening.ts'
import { type Cents, sumOf, toDecimal } from '#domain/money.ts'
import { type Author, giveBackNumber, holdNumbers, takeNumber } from '../bookkeeping/index.ts'
import { journalEntries, journalEntryLines } from '../bookkeeping/tables.ts'
import { type Db, isStillUsed } from '../core/database.ts'
import { newId } from '../core/ids.ts'
import { insertRows } from '../core/insert-rows.ts'
import { notFound, refuse } from '../core/refusal.ts'
import { holdPeriods } from '../period/index.ts'
import { accountingPeriods, books } from '../period/tables.ts'
import { accountSums } from './balances.ts'
import { openingBalances } from './tables.ts'

async function startOf(db: Db, periodId: string): Promise<Day> {
  const [period] = await db.select().from(accountingPeriods).where(eq(accountingPeriods.id, periodId))
  if (!period) throw notFound('会计期间')
  return period.startDate
}

interface Standing extends OpeningRow {
  moved: { debit: Cents; credit: Cents }
}

/** What stood on each account when a period began: for the first one as it was entered, for later ones as it follows. */
async function standingAt(db: Db, periodId: string): Promise<Standing[]> {
  const start = await startOf(db, periodId)
  const entered = new Map((await db.select().from(openingBalances)).map((row) => [row.accountId, row]))
  const sums = await accountSums(db, { start: `${start.slice(0, 4)}-01-01`, end: addDays(start, -1) })
  return sums.map(({ id, closing, debit, credit }) => {
    const row = entered.get(id)
    const standing =
      row && closing === row.debit - row.credit
        ? { debit: row.debit, credit: row.credit }
        : { debit: closing > 0n ? closing : 0n, credit: closing < 0n ? -closing : 0n }
    return { accountId: id, ...standing, moved: { debit, credit } }
  })
}

export async function openingBalancesAt(db: Db, periodId: string): Promise<OpeningBalance[]> {
  const standings = await standingAt(db, periodId)
  return standings.map(({ accountId, debit, credit, moved }) => ({
    account_id: accountId,
    opening_debit: toDecimal(debit),
    opening_credit: toDecimal(credit),
    ytd_debit: toDecimal(moved.debit),
    ytd_credit: toDecimal(moved.credit),
  }))
}

/** Costs that wait for their goods count as assets and the running profit as equity: books change hands in mid-year. */
export async function openingTrialBalance(db: Db, periodId: string): Promise<OpeningTrialBalanceResult> {
  const standings = await standingAt(db, periodId)
  const { rows: accounts } = await db.execute<{ id: string; type: string }>(
    sql`select id, account_type as type from accounts`,
  )
  const typeOf = new Map(accounts.map(({ id, type }) => [id, type]))
  const net = (...types: string[]) =>
    sumOf(
      standings
        .filter(({ accountId }) => types.includes(typeOf.get(accountId) ?? ''))
        .map(({ debit, credit }) => debit - credit),
    )
  const [assets, liabilities, equity] = [net('asset', 'cost'), -net('liability'), -net('equity', 'profit_loss')]
  const debit = sumOf(standings.map((standing) => standing.debit))
  const credit = sumOf(standings.map((standing) => standing.credit))
  return {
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

export const saveOpeningOfPeriod = async (db: Db, author: Author, periodId: string, rows: OpeningRow[], now: Date) =>
  saveOpening(db, author, addDays(await startOf(db, periodId), -1), rows, now)

/** There is one set of opening balances, as of the last day before the books. Rows that aren't sent stay. */
export async function saveOpening(db: Db, author: Author, day: Day, rows: OpeningRow[], now: Date): Promise<void> {
  const { workspaceId } = author
  await assertNotBegun(db, day)
  await db
    .insert(books)
    .values({ workspaceId, openingDate: day, updatedAt: now })
    .onConflictDoUpdate({ target: books.workspaceId, set: { openingDate: day, updatedAt: now } })
  const latest = [...new Map(rows.map((row) => [row.accountId, row])).values()]
  if (latest.length > 0) {
    await db
      .insert(openingBalances)
      .values(latest.map((row) => ({ ...row, workspaceId, updatedAt: now })))
      .onConflictDoUpdate({
        target: [openingBalances.workspaceId, openingBalances.accountId],
        set: { debit: sql`excluded.debit`, credit: sql`excluded.credit`, updatedAt: now },
      })
      .catch((error: unknown) => {
        if (!isStillUsed(error)) throw error
        throw refuse(422, 'ACCOUNT_MISSING', '有科目已被删除，请刷新页面后重新保存')
      })
    await db.delete(openingBalances).where(and(eq(openingBalances.debit, 0n), eq(openingBalances.credit, 0n)))
  }
  await mirror(db, author, day, now)
}

export async function clearOpening(db: Db, author: Author, periodId: string, now: Date): Promise<void> {
  const day = addDays(await startOf(db, periodId), -1)
  await assertNotBegun(db, day)
  await db.delete(openingBalances)
  await mirror(db, author, day, now)
}

/** Nobody writes to the books meanwhile, so that no voucher is posted before a day that is just becoming the eve of the books. */
async function assertNotBegun(db: Db, day: Day): Promise<void> {
  await holdPeriods(db)
  const periods = await db.select().from(accountingPeriods)
  const first = periods
    .filter(({ startDate }) => startDate > day)
    .sort((a, b) => a.startDate.localeCompare(b.startDate) || a.endDate.localeCompare(b.endDate))[0]
  if (first && ['closed', 'locked'].includes(first.status)) {
    throw refuse(409, 'OPENING_PERIOD_CLOSED', '首个会计期间已结账，不能再修改期初余额；请先反结账')
  }
  const [posted] = await db
    .select({ number: journalEntries.entryNumber })
    .from(journalEntries)
    .where(
      and(
        eq(journalEntries.status, 'posted'),
        ne(journalEntries.voucherType, 'opening'),
        lte(journalEntries.entryDate, day),
      ),
    )
    .limit(1)
  if (posted) {
    throw refuse(
      409,
      'OPENING_AFTER_VOUCHERS',
      `${day} 及之前已有过账凭证 ${posted.number}，请先反过账或选择更早的期间`,
    )
  }
}

/** While the balances balance, a posted voucher shows them in the list; the ledgers count the balances themselves. */
async function mirror(db: Db, { workspaceId, userId }: Author, day: Day, now: Date): Promise<void> {
  const rows = await db.select().from(openingBalances).orderBy(openingBalances.accountId)
  const nets = rows.map(({ accountId, debit, credit }) => ({ accountId, net: debit - credit })).filter(({ net }) => net)
  const isOpening = eq(journalEntries.voucherType, 'opening')
  const [old] = await db.select().from(journalEntries).where(isOpening)
  await holdNumbers(db, old ? [old.entryDate, day] : [day])
  if (old) {
    await db.delete(journalEntries).where(isOpening)
    await giveBackNumber(db, old.entryDate, old.entryNumber)
  }
  if (nets.length === 0 || sumOf(nets.map(({ net }) => net)) !== 0n) return
  const total = sumOf(nets.map(({ net }) => (net > 0n ? net : 0n)))
  const id = old?.id ?? newId(now.getTime())
  const entryNumber = await takeNumber(db, workspaceId, day)
  const by = { createdBy: userId, submittedBy: userId, approvedBy: userId, postedBy: userId }
  const at = { createdAt: old?.createdAt ?? now, submittedAt: now, approvedAt: now, postedAt: now, updatedAt: now }
  await db.insert(journalEntries).values({
    workspaceId,
    id,
    entryNumber,
    entryDate: day,
    description: '期初余额',
    status: 'posted',
    sourceType: 'manual',
    voucherType: 'opening',
    attachmentCount: 0,
    totalDebit: total,
    totalCredit: total,
    ...by,
    ...at,
  })
  await insertRows(
    db,
    journalEntryLines,
    nets.map(({ accountId, net }, position) => ({
      workspaceId,
      entryId: id,
      lineOrder: position + 1,
      accountId,
      debit: net > 0n ? net : 0n,
      credit: net < 0n ? -net : 0n,
      description: '期初余额',
    })),
  )
}
