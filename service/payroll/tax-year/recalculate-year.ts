import { sql } from 'drizzle-orm'
import { yearOf } from '#domain/dates.ts'
import { type Withheld, withholdingOf } from '#domain/payroll/withholding.ts'
import type { Db } from '../../core/database/database.ts'
import { payrollRecords, withheldIncome } from '../tables.ts'
import type { Paying } from './paying.ts'
import { readPayYears } from './read-years.ts'

const asRows = (results: readonly [id: string, Withheld][]) => sql`unnest(
  ${sql.param(results.map(([id]) => id))}::uuid[],
  ${sql.param(results.map(([, { special }]) => String(special)))}::bigint[],
  ${sql.param(results.map(([, { taxable }]) => String(taxable)))}::bigint[],
  ${sql.param(results.map(([, { tax }]) => String(tax)))}::bigint[]) found(id, special, taxable, tax)`

/**
 * Works the drafts of these people's tax year out anew, wages and bonuses that join them. Whatever changes the year of
 * somebody calls it afterwards, in the same transaction; what is posted stays as it is.
 */
export async function recalculateYear(db: Db, employeeIds: readonly string[], year: number, now: Date): Promise<void> {
  if (employeeIds.length === 0) return
  const years = await readPayYears(db, employeeIds, year)
  await keepWithheld(
    db,
    years.flatMap((payYear) => [...withholdingOf(payYear)]),
    now,
  )
}

/** What these drafts withhold when they are paid now, by their ids. */
export async function withheldByPaying(
  db: Db,
  employeeIds: readonly string[],
  paying: Paying,
): Promise<Map<string, Withheld>> {
  const years = await readPayYears(db, employeeIds, yearOf(paying.month), paying)
  return new Map(years.flatMap((payYear) => [...withholdingOf(payYear)]))
}

/** Writes it into the drafts. */
export async function keepWithheld(db: Db, results: readonly [id: string, Withheld][], now: Date): Promise<void> {
  if (results.length === 0) return
  const found = asRows(results)
  await db.execute(sql`
    update ${payrollRecords} paid
    set special_deduction = found.special, taxable_income = found.taxable, income_tax = found.tax,
      net_salary = gross_salary - social_insurance - housing_fund - other_deduction - found.tax, updated_at = ${now}
    from ${found} where paid.id = found.id and status = 'draft'
      and (special_deduction, taxable_income, income_tax) is distinct from (found.special, found.taxable, found.tax)`)
  await db.execute(sql`
    update ${withheldIncome} paid
    set taxable_income = found.taxable, income_tax = found.tax, net_payment = gross_amount - found.tax, updated_at = ${now}
    from ${found} where paid.id = found.id and status = 'draft'`)
}
