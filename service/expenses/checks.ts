/*
 * Three checks that throw a refusal when an expense claim can't stand and return nothing when it
 * can. Two take items as they are entered: their categories must exist and their days must lie in
 * a window around the company's own today. The third starts from the id of a stored claim, reads
 * its items back and looks for the same digital invoice numbers in the claims of others or in
 * further claims of the same person.
 */
import { and, asc, eq, inArray, ne, notInArray } from 'drizzle-orm'
import { addDays, addMonths } from '#domain/dates.ts'
import type { NewExpenseItem } from '#domain/expenses/inputs.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'
import { refuse } from '../core/refusal.ts'
import { expenseCategories, expenseClaims, expenseItems } from './tables.ts'

export async function checkCategories(db: Db, items: readonly NewExpenseItem[]): Promise<void> {
  const wanted = [...new Set(items.map(({ category_id }) => category_id))]
  // The ids are made distinct first, because the count gives one row per category: three items in
  // two categories must count 2, not 3.
  if ((await db.$count(expenseCategories, inArray(expenseCategories.id, wanted))) === wanted.length) return
  throw refuse(422, 'EXPENSE_CATEGORY_MISSING', '所选费用类别不存在，请重新选择')
}

const longestAgo = 60

/** A year with a wrong digit, most often. */
export async function checkDays(db: Db, items: readonly NewExpenseItem[], now: Date): Promise<void> {
  const today = await companyDay(db, now)
  // If today is 2026-12-23, days from 2021-12-23 to 2026-12-24 pass, both ends included.
  const earliest = addMonths(today, -longestAgo)
  // Travellers may be a day ahead of their company.
  const latest = addDays(today, 1)
  for (const { expense_date: day } of items) {
    if (day >= earliest && day <= latest) continue
    const fault = day > latest ? '还没有到' : '已超过5年'
    throw refuse(422, 'EXPENSE_DATE_IMPLAUSIBLE', `费用日期 ${day} ${fault}，请检查`)
  }
}

/** Of all invoice numbers only those of digital invoices occur once in the country. */
const isUnique = (number: string | null): number is string => number !== null && /^\d{20}$/.test(number)

/** Nobody notices by eye that an invoice was paid back before, perhaps to somebody else. */
export async function checkInvoices(db: Db, claimId: string): Promise<void> {
  const items = await db
    .select({ number: expenseItems.invoiceNumber })
    .from(expenseItems)
    .where(eq(expenseItems.claimId, claimId))
  const numbers = items.map(({ number }) => number).filter(isUnique)
  if (numbers.length === 0) return
  // The hold comes before the query: two claims with one number, submitted at the same moment,
  // could otherwise both find nothing and both pass.
  await hold(db, 'claimed invoices')
  // Drafts don't block each other, and a rejected or cancelled claim gives its numbers free again;
  // a reimbursed one keeps them.
  const [claimed] = await db
    .select({ number: expenseItems.invoiceNumber, claim: expenseClaims.claimNumber })
    .from(expenseItems)
    .innerJoin(expenseClaims, eq(expenseClaims.id, expenseItems.claimId))
    .where(
      and(
        inArray(expenseItems.invoiceNumber, numbers),
        ne(expenseClaims.id, claimId),
        notInArray(expenseClaims.status, ['draft', 'rejected', 'cancelled']),
      ),
    )
    .orderBy(asc(expenseClaims.id))
    .limit(1)
  if (!claimed) return
  throw refuse(
    409,
    'EXPENSE_INVOICE_CLAIMED',
    `发票 ${claimed.number} 已在报销单 ${claimed.claim} 中报销，不能重复提交；如号码有误，请删除草稿后重新填写`,
  )
}
