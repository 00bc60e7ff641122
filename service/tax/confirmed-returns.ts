import { and, desc, eq, ne, or } from 'drizzle-orm'
import { type Cents, toCents } from '#domain/money.ts'
import { lineOf, type TaxFilingFormData } from '#domain/tax/returns/forms.ts'
import { periodsBehind, type ReturnPeriod } from '#domain/tax/returns/periods.ts'
import type { Db } from '../core/database/database.ts'
import { taxFilingForms } from './tables.ts'

type Row = typeof taxFilingForms.$inferSelect

export const isOfPeriod = ({ form_type, fiscal_year, period_number }: ReturnPeriod) =>
  and(
    eq(taxFilingForms.formType, form_type),
    eq(taxFilingForms.fiscalYear, fiscal_year),
    eq(taxFilingForms.periodNumber, period_number),
  )

/** What was last confirmed of each period, in their order. */
export async function confirmedReturns(db: Db, periods: readonly ReturnPeriod[]): Promise<Row[]> {
  const { id, formType, fiscalYear, periodNumber, status, confirmedAt } = taxFilingForms
  if (periods.length === 0) return []
  const rows = await db
    .selectDistinctOn([formType, fiscalYear, periodNumber])
    .from(taxFilingForms)
    .where(and(ne(status, 'draft'), or(...periods.map(isOfPeriod))))
    .orderBy(formType, fiscalYear, periodNumber, desc(confirmedAt), desc(id))
  const isOf = (row: Row, { form_type, fiscal_year, period_number }: ReturnPeriod) =>
    row.formType === form_type && row.fiscalYear === fiscal_year && row.periodNumber === period_number
  return periods.flatMap((period) => rows.find((row) => isOf(row, period)) ?? [])
}

/** The confirmed returns whose figures one carries on, the earliest first. */
export const earlierReturns = async (db: Db, period: ReturnPeriod): Promise<TaxFilingFormData[]> =>
  (await confirmedReturns(db, periodsBehind(period))).map(({ formData }) => formData)

const prepaidLine = 'tax_prepaid_prior_quarters'

/**
 * The income tax that is paid by the last of these returns. What somebody has said of the time before one of them counts
 * in place of the returns before it.
 */
export const incomeTaxPaidBy = (quarters: readonly Pick<Row, 'changes' | 'formData'>[]): Cents =>
  quarters.reduce((paid, { changes, formData }) => {
    const told = changes[prepaidLine]
    return (told === undefined ? paid : toCents(told)) + amountIn(formData, 'tax_due')
  }, 0n)

/** The same for all quarters that lie behind a return. */
export const incomeTaxPaidBefore = async (db: Db, period: ReturnPeriod): Promise<Cents> =>
  incomeTaxPaidBy(await confirmedReturns(db, periodsBehind(period)))

export const amountIn = (data: TaxFilingFormData, line: string): Cents => toCents(lineOf(data, line))
