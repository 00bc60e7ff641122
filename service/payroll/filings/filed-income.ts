/*
 * Computes what each monthly tax filing contains and still owes, from posted income and from
 * payments, anew at each reading. `readFilings` is the one query behind the rest: single filings,
 * the calendar's amounts and the API's list all go through it. Amounts come back as text, become
 * bigint cents, and turn into decimals on the way out. Set-off compares a filing with all others,
 * so `setOffFor` has to be given the unfiltered list, and whoever writes on the strength of it
 * takes `lockFilings` first.
 */
import { asc, type SQL, sql } from 'drizzle-orm'
import { type Cents, notBelowZero, smaller, sumOf, toDecimal } from '#domain/money.ts'
import type { IitFiling } from '#domain/payroll/filings/api.ts'
import type { Db } from '../../core/database/database.ts'
import { notFound } from '../../core/refusal.ts'
import type { FilingAmounts } from '../../tax/index.ts'
import { iitFilings } from '../tables.ts'

/** All that is booked of wages and registers, by whom it was paid to: the same name and number is the same person. */
const filedIncome = sql`(
  select paid.tax_month as period, paid.gross_salary as gross, paid.income_tax as tax,
    (staff.name, coalesce(staff.id_card_no, staff.id::text)) as person
  from payroll_records paid join employees staff on staff.id = paid.employee_id
  where paid.posting_id is not null
  union all
  select paid.period, paid.gross_amount, paid.income_tax,
    (coalesce(staff.name, paid.payee_name), coalesce(staff.id_card_no, staff.id::text, paid.id_card_no, ''))
  from withheld_income paid left join employees staff on staff.id = paid.employee_id
  where paid.posting_id is not null)`

/**
 * Sums arrive as text, so no digit is lost before `BigInt` reads them.
 */
type Row = {
  id: string
  period: string
  status: IitFiling['filing_status']
  filed_at: string | null
  people: number
  gross: string
  tax: string
  paid: string
  paid_at: string | null
}

/** What a filing has left to pay. Below zero when more was paid than is owed now. */
export interface Filing extends Omit<Row, 'gross' | 'tax' | 'paid'> {
  gross: Cents
  tax: Cents
  unpaid: Cents
}

/** The newest month first; `which` is a condition on `filing`. */
export async function readFilings(db: Db, which: SQL = sql`true`): Promise<Filing[]> {
  // The left join keeps a filing whose income was all reversed, with zero people and sums of 0.
  // Payments are summed in subqueries: joined to the income rows, one payment would count once for
  // each of them. Those taken back are left out of both the sum and the last day.
  const { rows } = await db.execute<Row>(sql`
    select filing.id, filing.period, filing.status, filing.filed_at::text,
      count(distinct income.person)::int as people, coalesce(sum(income.gross), 0) as gross, coalesce(sum(income.tax), 0) as tax,
      (select coalesce(sum(amount), 0) from iit_payments paid where paid.filing_id = filing.id and taken_back_at is null)
        as paid,
      (select max(day)::text from iit_payments paid where paid.filing_id = filing.id and taken_back_at is null) as paid_at
    from iit_filings filing left join ${filedIncome} income on income.period = filing.period
    where ${which}
    group by filing.id, filing.period, filing.status, filing.filed_at order by filing.period desc`)
  return rows.map(({ gross, tax, paid, ...row }) => ({
    ...row,
    gross: BigInt(gross),
    tax: BigInt(tax),
    unpaid: BigInt(tax) - BigInt(paid),
  }))
}

export async function readFiling(db: Db, id: string): Promise<Filing> {
  const [filing] = await readFilings(db, sql`filing.id = ${id}`)
  if (!filing) throw notFound('个税申报')
  return filing
}

export const withheldRule = 'iit_withholding'

export const withheldAmounts: FilingAmounts = {
  permission: 'payroll:view',
  find: async (db, tasks) => {
    // Keyed by period, so of two tasks for one month the later would get the amount.
    const months = new Map(tasks.flatMap(({ id, ruleId, period }) => (ruleId === withheldRule ? [[period, id]] : [])))
    // `sql.param` binds the array as one value for `any`; put in plainly, Drizzle would spread it
    // into a list of parameters. An empty array matches no filing.
    const filings = await readFilings(db, sql`filing.period = any(${sql.param([...months.keys()])})`)
    return filings.flatMap(({ period, tax }) => {
      const task = months.get(period)
      return task ? [[task, tax] as const] : []
    })
  },
}

/** What was paid too much for other months. The next payment sets it off. */
export function setOffFor({ unpaid }: Filing, filings: readonly Filing[]): Cents {
  // Months that still owe count as 0 here, and so does the filing itself when it owes. With
  // 1000.00 unpaid and another month at -300.00, 300.00 is set off; at -1500.00 it would be
  // 1000.00.
  const overpaid = sumOf(filings.map((other) => notBelowZero(-other.unpaid)))
  return smaller(notBelowZero(unpaid), overpaid)
}

const toFiling = (filing: Filing, filings: readonly Filing[]): IitFiling => {
  const { id, period, status, filed_at, paid_at, people, gross, tax, unpaid } = filing
  const setOff = setOffFor(filing, filings)
  return {
    id,
    period,
    employee_count: people,
    total_gross: toDecimal(gross),
    total_tax: toDecimal(tax),
    unpaid_tax: toDecimal(unpaid),
    ...(setOff > 0n && { set_off_tax: toDecimal(setOff) }),
    filing_status: status,
    filed_at,
    paid_at,
  }
}

export async function listFilings(db: Db): Promise<IitFiling[]> {
  const filings = await readFilings(db)
  return filings.map((filing) => toFiling(filing, filings))
}

export async function showFiling(db: Db, wanted: string): Promise<IitFiling> {
  // Goes through the whole list, since the set-off of one filing depends on all others.
  const filing = (await listFilings(db)).find(({ id }) => id === wanted)
  if (!filing) throw notFound('个税申报')
  return filing
}

/** All, in one order: a payment may count for several months. */
export const lockFilings = (db: Db) =>
  db.select({ id: iitFilings.id }).from(iitFilings).orderBy(asc(iitFilings.period)).for('update')
