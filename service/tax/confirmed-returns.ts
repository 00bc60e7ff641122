import { and, desc, eq, ne, or } from 'drizzle-orm'
import { plays } from '#domain/bookkeeping/chart-roles.ts'
import { firstOfYear } from '#domain/dates.ts'
import { sumsIn } from '#domain/ledgers/books.ts'
import { type Cents, sumOf, toCents } from '#domain/money.ts'
import { lineOf, type TaxFilingFormData } from '#domain/tax/returns/forms.ts'
import { daysOf, periodsBehind, type ReturnPeriod } from '#domain/tax/returns/periods.ts'
import type { Db } from '../core/database/database.ts'
import { readBooks } from '../ledgers/index.ts'
import { taxFilingForms } from './tables.ts'

type Row = typeof taxFilingForms.$inferSelect

export const isOfPeriod = ({ form_type, fiscal_year, period_number }: ReturnPeriod) =>
  and(
    eq(taxFilingForms.formType, form_type),
    eq(taxFilingForms.fiscalYear, fiscal_year),
    eq(taxFilingForms.periodNumber, period_number),
  )

export const isOf = (row: Row, { form_type, fiscal_year, period_number }: ReturnPeriod): boolean =>
  row.formType === form_type && row.fiscalYear === fiscal_year && row.periodNumber === period_number

/** What was last confirmed of each period, in their order. */
export async function confirmedReturns(db: Db, periods: readonly ReturnPeriod[]): Promise<Row[]> {
  const { id, formType, fiscalYear, periodNumber, status, confirmedAt } = taxFilingForms
  if (periods.length === 0) return []
  const rows = await db
    .selectDistinctOn([formType, fiscalYear, periodNumber])
    .from(taxFilingForms)
    .where(and(ne(status, 'draft'), or(...periods.map(isOfPeriod))))
    .orderBy(formType, fiscalYear, periodNumber, desc(confirmedAt), desc(id))
  return periods.flatMap((period) => rows.find((row) => isOf(row, period)) ?? [])
}

/** The confirmed returns whose figures one carries on, the earliest first. */
export const earlierReturns = async (db: Db, period: ReturnPeriod): Promise<TaxFilingFormData[]> =>
  (await confirmedReturns(db, periodsBehind(period))).map(({ formData }) => formData)

const prepaidLine = 'tax_prepaid_prior_quarters'

/**
 * The income tax that is paid by the last of these returns. What somebody has said of the time before one of them counts
 * in place of the returns before it, and of old books.
 */
export const incomeTaxPaidBy = (quarters: readonly Pick<Row, 'changes' | 'formData'>[], inOldBooks: Cents): Cents =>
  quarters.reduce((paid, { changes, formData }) => {
    const told = changes[prepaidLine]
    return (told === undefined ? paid : toCents(told)) + amountIn(formData, 'tax_due')
  }, inOldBooks)

/** The same for all quarters that lie behind a return. */
export const incomeTaxPaidBefore = async (db: Db, period: ReturnPeriod): Promise<Cents> =>
  incomeTaxPaidBy(await confirmedReturns(db, periodsBehind(period)), await incomeTaxInOldBooks(db, period))

/** What old books had set aside for the year's tax. In a return of their own time it is still to be worked out. */
export async function incomeTaxInOldBooks(db: Db, period: ReturnPeriod): Promise<Cents> {
  const { end } = daysOf(period)
  const books = await readBooks(db, [{ start: firstOfYear(end), end }])
  if (!books.openingDay || end <= books.openingDay) return 0n
  const sums = sumsIn(books, { start: firstOfYear(end), end })
  return sumOf(sums.filter((account) => plays(account, 'incomeTaxExpense')).map(({ earnedBefore }) => earnedBefore))
}

export const amountIn = (data: TaxFilingFormData, line: string): Cents => toCents(lineOf(data, line))
