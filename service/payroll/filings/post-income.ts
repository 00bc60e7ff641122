import { and, eq, inArray } from 'drizzle-orm'
import { accountingDay, type Day, lastOfMonth } from '#domain/dates.ts'
import type { WithheldKind } from '#domain/payroll/kinds.ts'
import { type Author, holdNumbers, type OwnLine, postAtOnce } from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { refuse } from '../../core/refusal.ts'
import { assertOpen, isOpen } from '../../period/index.ts'
import { checkMonthAhead } from '../pay-month.ts'
import { iitFilings, incomePostings, payrollRecords, withheldIncome } from '../tables.ts'
import { type IncomeLine, voucherLines } from './income-lines.ts'

export interface Income {
  kind: 'wage' | WithheldKind
  /** The month under which it is declared. */
  period: string
  /** The drafts that it pays, of `payroll_records` for wages, else of `withheld_income`. */
  records: readonly string[]
  /** Of the voucher. It names nobody: who reads the books needn't know what people are paid. */
  description: string
  /** Without any, nothing is booked: no money moved and no tax is owed. */
  lines: readonly IncomeLine[]
  /** Of the payment; else the last of the month. That of wages and bonuses is somebody's choice and may lie ahead. */
  day?: Day | null | undefined
  /** What it costs, where that belongs into another month than the payment. */
  cost?: Omit<IncomeVoucher, 'lines'> & { lines: readonly IncomeLine[] }
}

interface IncomeVoucher {
  date: Day
  description: string
  lines: readonly OwnLine[]
}

/**
 * Books income on which tax is withheld: the drafts become posted, the voucher stands in the books at once, and the
 * month's filing takes them in, even if it was filed before. Who calls has locked the people and their drafts, in the
 * order of their ids, before working out what to book. A draft that somebody else was faster to post is refused.
 */
export async function postIncome(
  db: Db,
  author: Author,
  { kind, period, records, description, lines, day, cost }: Income,
  now: Date,
): Promise<{ postingId: string; entryNumber: string | undefined }> {
  checkMonthAhead(period, now)
  const postingId = newId(now.getTime())
  await db.insert(incomePostings).values({ workspaceId: author.workspaceId, id: postingId, kind, period })
  await takeDrafts(db, postingId, kind, records, now)
  await db
    .insert(iitFilings)
    .values({ workspaceId: author.workspaceId, id: newId(now.getTime()), period })
    .onConflictDoUpdate({
      target: [iitFilings.workspaceId, iitFilings.period],
      set: { status: 'pending', filedAt: null, updatedAt: now },
    })
  if (lines.every(({ amount }) => amount === 0n)) return { postingId, entryNumber: undefined }
  const date =
    ((kind === 'wage' || kind === 'annual_bonus') && day) ||
    (await bookingDay(db, day ?? lastOfMonth(`${period}-01`), now))
  const voucher = { date, description, lines: await voucherLines(db, author.workspaceId, lines) }
  if (cost) {
    await holdNumbers(db, [cost.date, date])
    const voucherOfCost = { ...cost, lines: await voucherLines(db, author.workspaceId, cost.lines) }
    const id = (await book(db, author, { type: 'income_cost', id: postingId }, voucherOfCost, now)).id
    await db.update(incomePostings).set({ costEntryId: id }).where(eq(incomePostings.id, postingId))
  }
  return { postingId, entryNumber: await bookPosting(db, author, postingId, voucher, now) }
}

async function takeDrafts(db: Db, postingId: string, kind: Income['kind'], ids: readonly string[], now: Date) {
  const table = kind === 'wage' ? payrollRecords : withheldIncome
  const taken = await db
    .update(table)
    .set({ status: kind === 'royalty' ? 'paid' : 'posted', postingId, updatedAt: now })
    .where(and(inArray(table.id, [...ids]), eq(table.status, 'draft')))
  if (taken.rowCount === new Set(ids).size) return
  throw refuse(409, 'INCOME_NOT_DRAFT', '所选记录中有的已过账或已删除，请刷新后重试')
}

/** Never in the future, and today where the wanted day is closed. */
export async function bookingDay(db: Db, wanted: Day, now: Date): Promise<Day> {
  const today = accountingDay(now)
  return wanted < today && (await isOpen(db, wanted, now)) ? wanted : today
}

/** The voucher belongs to the posting and not to its records, which are booked anew after a reversal. */
export async function bookPosting(
  db: Db,
  author: Author,
  postingId: string,
  voucher: IncomeVoucher,
  now: Date,
): Promise<string> {
  const written = await book(db, author, { type: 'income_posting', id: postingId }, voucher, now)
  await db.update(incomePostings).set({ entryId: written.id }).where(eq(incomePostings.id, postingId))
  return written.entry_number
}

async function book(
  db: Db,
  author: Author,
  origin: { type: 'income_posting' | 'income_cost'; id: string },
  voucher: IncomeVoucher,
  now: Date,
) {
  await assertOpen(db, voucher.date, now)
  return postAtOnce(db, author, { ...voucher, voucherType: 'general', source: 'business', origin }, now)
}
