/*
 * Records research expenses and works out what they let a company deduct beyond the costs
 * themselves. Records start as drafts and count for returns once confirmed. Within a year,
 * confirmed ones are either all quarterly or all of the whole year, or the same costs would be
 * deducted twice; confirming checks this under a hold that removing takes too. Totals and
 * deductions are stored on creation and only summed up afterwards. That a record is filed isn't
 * stored but read from the annual return.
 */
import { and, asc, desc, eq, sql } from 'drizzle-orm'
import { type Cents, sumOf, toCents, toDecimal } from '#domain/money.ts'
import { periodName } from '#domain/period/periods.ts'
import { type ResearchExpense, type ResearchSummary, researchExpensesApi } from '#domain/tax/deductions/api.ts'
import {
  commonRate,
  eachCost,
  type ResearchCost,
  ResearchCostFields,
  researchFigures,
} from '#domain/tax/deductions/research.ts'
import { can, denied } from '../../core/access/access.ts'
import { statusChange } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { hold } from '../../core/hold.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, existingId, notFound, refuse } from '../../core/refusal.ts'
import { mainlandCompany } from '../company.ts'
import { taxFilingForms } from '../tables.ts'
import { rdExpenses } from './tables.ts'

type Row = typeof rdExpenses.$inferSelect

/** A confirmed record is filed with the annual return of its year. */
const isFiled = sql<boolean>`exists (
  select from ${taxFilingForms} r where r.form_type = 'cit_annual' and r.status = 'filed'
    and r.fiscal_year = rd_expenses.fiscal_year)`
/**
 * `filed` follows the annual return: when that is no longer filed, the record is shown as
 * confirmed again without being changed. Code that has to know the difference must select this and
 * not the column.
 */
const status = sql<ResearchExpense['status']>`
  case when rd_expenses.status = 'confirmed' and ${isFiled} then 'filed' else rd_expenses.status end`

const periodFields = fields('fiscal_year quarter')
const costFields = fields(...ResearchCostFields)

/**
 * Without a second argument the stored status is shown, which suits a record that was just created
 * or confirmed.
 */
const toExpense = (row: Row, status: ResearchExpense['status'] = row.status): ResearchExpense => ({
  id: row.id,
  ...periodFields.toPayload(row),
  ...costFields.toPayload(row),
  super_deduction_rate: Number(row.rate),
  total_rd_expense: toDecimal(row.total),
  super_deduction_amount: toDecimal(row.superDeduction),
  status,
})

/**
 * Conditions that are undefined are left out of the query. The wanted status is compared with the
 * derived one, so asking for confirmed records leaves out the filed ones. Records of the whole
 * year come after the quarters, because Postgres sorts nulls last.
 */
export async function listExpenses(db: Db, { year, status: wanted }: CallOf<typeof researchExpensesApi.list>['query']) {
  const rows = await db
    .select({ row: rdExpenses, status })
    .from(rdExpenses)
    .where(and(year === undefined ? undefined : eq(rdExpenses.fiscalYear, year), wanted && eq(status, wanted)))
    .orderBy(desc(rdExpenses.fiscalYear), asc(rdExpenses.quarter), asc(rdExpenses.id))
    .limit(researchExpensesApi.list.mostRows + 1)
  return rows.map(({ row, status }) => toExpense(row, status))
}

/**
 * Quarterly records for a whole-year one, and the reverse. Null has to be tested with `is null`,
 * since no comparison with it by `=` is ever true.
 */
const ofOtherKind = (quarter: number | null) =>
  quarter === null ? sql`${rdExpenses.quarter} is not null` : sql`${rdExpenses.quarter} is null`

/** Drafts that can no longer be confirmed beside those that are don't count. */
export async function summaryOf(db: Db, year: number): Promise<ResearchSummary> {
  // A record is left out when a confirmed one of the other kind exists for the year. With 100 each
  // for the first quarter, the third and the whole year, all three count while they are drafts.
  // Once the first quarter is confirmed, the whole year drops out and 200 remains.
  const { rows } = await db.execute<{ records: number; total: string; deduction: string }>(sql`
    select count(*)::int as records, coalesce(sum(e.total), 0) as total,
      coalesce(sum(e.super_deduction), 0) as deduction
    from ${rdExpenses} e
    where e.fiscal_year = ${year} and not exists (
      select from ${rdExpenses} o where o.fiscal_year = ${year} and o.status = 'confirmed'
        and (o.quarter is null) <> (e.quarter is null))`)
  // A sum without grouping always gives one row, even for a year without records; the defaults are
  // there for the type.
  const { records = 0, total = '0', deduction = '0' } = rows[0] ?? {}
  return {
    record_count: records,
    total_rd_expense: toDecimal(BigInt(total)),
    total_super_deduction: toDecimal(BigInt(deduction)),
  }
}

const describe = ({ fiscalYear, quarter }: Pick<Row, 'fiscalYear' | 'quarter'>) =>
  `${periodName({ year: fiscalYear, quarter })}研发费用`

export async function createExpense({
  db,
  member,
  user,
  body,
  now,
  record,
}: CallOf<typeof researchExpensesApi.create>) {
  await mainlandCompany(db)
  // A cost that is missing or left blank counts as zero.
  const costs = eachCost((field) => toCents(body[field] || '0'))
  const { total, superDeduction, cap, isAboveCap } = researchFigures(costs, body.super_deduction_rate)
  // Other costs may reach the cap but not pass it: beside 100000 of the first five, 10000 is
  // accepted and 10000.01 refused.
  if (isAboveCap) throw refuse(422, 'VALIDATION_ERROR', `其他相关费用不能超过前5项合计的10%（${toDecimal(cap)}元）`)
  // Total, rate and deduction are stored together. Later sums read these columns and don't work
  // them out again from the costs.
  const [row] = await db
    .insert(rdExpenses)
    .values({
      workspaceId: member.workspaceId,
      id: newId(now.getTime()),
      ...periodFields.toRow(body),
      ...costFields.toRow(costs),
      total,
      rate: body.super_deduction_rate,
      superDeduction,
      createdBy: user.id,
      createdAt: now,
    })
    .returning()
  if (!row) throw new Error('the new record is not visible')
  record({
    action: 'create',
    entityType: 'rd_expense',
    entityId: row.id,
    entityDescription: describe(row),
    newValues: { total_rd_expense: toDecimal(total), super_deduction_amount: toDecimal(superDeduction) },
  })
  return toExpense(row)
}

export async function confirmExpense({ db, user, params, now, record }: CallOf<typeof researchExpensesApi.confirm>) {
  const id = existingId(params.id, '研发费用记录')
  await mainlandCompany(db)
  // Taken before the record is read, so that the checks below still hold when the update is made.
  // Otherwise a quarter and its whole year, confirmed at once, could each find no confirmed record
  // of the other kind.
  await hold(db, 'research expenses')
  const [expense] = await db.select().from(rdExpenses).where(eq(rdExpenses.id, id))
  if (!expense) throw notFound('研发费用记录')
  if (expense.status !== 'draft') throw changedMeanwhile('这条研发费用记录已确认，无需再次确认')
  // Only the other kind is in the way: confirmed records of the first quarter don't keep the third
  // from being confirmed, but one of the whole year does.
  const [other] = await db
    .select({ id: rdExpenses.id })
    .from(rdExpenses)
    .where(
      and(
        eq(rdExpenses.fiscalYear, expense.fiscalYear),
        eq(rdExpenses.status, 'confirmed'),
        ofOtherKind(expense.quarter),
      ),
    )
    .limit(1)
  if (other) {
    // The first name is for this record's kind, the second for the kind already confirmed. As the
    // query finds only the other kind, one follows from the other.
    const [its, confirmed] = expense.quarter ? ['按季度', '年度汇总'] : ['年度汇总', '按季度']
    throw refuse(
      409,
      'RD_EXPENSE_COUNTED_TWICE',
      `${expense.fiscalYear}年的研发费用已${confirmed}确认，再确认${its}记录会重复扣除。请沿用${confirmed}方式登记`,
    )
  }
  // The same values go into the update, the audit record and the answer, so these can't differ.
  const confirmed = { status: 'confirmed', confirmedBy: user.id, confirmedAt: now } as const
  await db.update(rdExpenses).set(confirmed).where(eq(rdExpenses.id, id))
  const subject = { entityType: 'rd_expense', entityId: id, entityDescription: describe(expense) } as const
  record({ action: 'confirm', ...subject, ...statusChange(expense.status, confirmed.status) })
  return toExpense({ ...expense, ...confirmed })
}

/** Nothing edits a record, so a wrong one has to go. */
export async function removeExpense({ db, member, params, record }: CallOf<typeof researchExpensesApi.remove>) {
  const id = existingId(params.id, '研发费用记录')
  await mainlandCompany(db)
  await hold(db, 'research expenses')
  // Selects the derived status, because the stored column would still say `confirmed` for a record
  // that is filed.
  const [found] = await db.select({ row: rdExpenses, status }).from(rdExpenses).where(eq(rdExpenses.id, id))
  if (!found) throw notFound('研发费用记录')
  // No permission helps against this one; the annual return has to be reopened first.
  if (found.status === 'filed')
    throw refuse(
      409,
      'RD_EXPENSE_FILED',
      '这笔研发费用已随年度申报表申报，不能删除。如需更正，请先重新打开该年度的汇算清缴待办',
    )
  // Drafts don't need this permission. A confirmed record does, since removing it lowers what the
  // company may deduct.
  if (found.status === 'confirmed' && !can(member, 'deduction:configure')) throw denied('PERMISSION_NOT_GRANTED')
  await db.delete(rdExpenses).where(eq(rdExpenses.id, id))
  record({
    action: 'delete',
    entityType: 'rd_expense',
    entityId: id,
    entityDescription: describe(found.row),
    oldValues: {
      total_rd_expense: toDecimal(found.row.total),
      super_deduction_amount: toDecimal(found.row.superDeduction),
    },
  })
  return { success: true } as const
}

/** By quarterly returns it may be taken from the second quarter on; a record of the whole year counts with all of it. */
const firstQuarterWithDeduction = 2

/** What confirmed records let a company deduct beyond its costs, from January to the end of a quarter. */
export async function superDeductionUntil(db: Db, year: number, quarter: number): Promise<Cents> {
  // Costs of the first quarter aren't lost by this: their record is included from the second
  // quarter on.
  if (quarter < firstQuarterWithDeduction) return 0n
  // A record of the whole year has no quarter and is treated as quarter 0, so it passes for each
  // quarter asked about. With 100 each in the first and third quarters, the result is 10000n cents
  // until the second and 20000n until the fourth.
  const { rows } = await db.execute<{ amount: string }>(sql`
    select coalesce(sum(super_deduction), 0) as amount from ${rdExpenses}
    where fiscal_year = ${year} and status = 'confirmed' and coalesce(quarter, 0) <= ${quarter}`)
  return BigInt(rows[0]?.amount ?? '0')
}

/** What a year's confirmed records come to, and the rate at which they are deducted once more. */
export async function researchOf(db: Db, year: number): Promise<{ costs: Record<ResearchCost, Cents>; rate: string }> {
  // This compares the stored column, so records that are shown as filed are included too.
  const rows = await db
    .select()
    .from(rdExpenses)
    .where(and(eq(rdExpenses.fiscalYear, year), eq(rdExpenses.status, 'confirmed')))
  const costs = rows.map((row) => costFields.toPayload(row))
  const total = sumOf(rows.map((row) => row.total))
  const deducted = sumOf(rows.map((row) => row.superDeduction))
  // Each cost is added up over the records. These may have different rates, so the common one is
  // worked out from the sums: 110000 at 1 and 100000 at 0.75 make 185000 deducted on 210000.
  return {
    costs: eachCost((field) => sumOf(costs.map((own) => toCents(own[field])))),
    rate: commonRate(deducted, total),
  }
}
