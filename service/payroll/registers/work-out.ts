/*
 * Figures the drafts of a register again after entries have changed. The changed rows are widened
 * to the entries of the same people and tax years, each draft is assessed against what is booked
 * there, and the results are written in one statement. Where the register is in wages, the tax
 * years of the staff concerned are recalculated last.
 */
import { and, between, eq, inArray, or, sql } from 'drizzle-orm'
import { largestAmount } from '#domain/bookkeeping/inputs.ts'
import { yearOf } from '#domain/dates.ts'
import { groupBy } from '#domain/groups.ts'
import type { Earlier, Figures, IncomeRegister } from '#domain/payroll/registers/register.ts'
import type { Db } from '../../core/database/database.ts'
import { refuse } from '../../core/refusal.ts'
import { checkTaxLaw } from '../pay-month.ts'
import { withheldIncome } from '../tables.ts'
import { recalculateYear } from '../tax-year/index.ts'
import { figuresOf, type IncomeRow, valuesOf } from './entries.ts'

/** The same number is the same person, whatever name was typed beside it. */
const personOf = ({ employeeId, idCardNo, payeeName }: IncomeRow): string => employeeId ?? idCardNo ?? payeeName ?? ''

/**
 * The key by which entries are grouped: employee e1 with period 2026-03 falls under "e1 2026".
 */
const ofYear = (row: IncomeRow): string => `${personOf(row)} ${yearOf(row.period)}`

/** What these people were paid in the same tax years, where one payment rests on another; else the entries alone. */
async function readYears(
  db: Db,
  { kind, isByYear }: IncomeRegister,
  changed: readonly IncomeRow[],
): Promise<IncomeRow[][]> {
  const years = changed.map(({ period }) => yearOf(period))
  const known = (pick: (row: IncomeRow) => string | null) => [...new Set(changed.flatMap((row) => pick(row) ?? []))]
  // Void and cancelled entries are left out, so they neither count as earlier income nor get new
  // figures.
  const rows = await db
    .select()
    .from(withheldIncome)
    .where(
      and(
        eq(withheldIncome.kind, kind),
        inArray(withheldIncome.status, ['draft', 'posted', 'paid']),
        isByYear
          ? and(
              between(withheldIncome.period, `${Math.min(...years)}-01`, `${Math.max(...years)}-12`),
              or(
                inArray(
                  withheldIncome.employeeId,
                  known(({ employeeId }) => employeeId),
                ),
                inArray(
                  withheldIncome.idCardNo,
                  known(({ idCardNo }) => idCardNo),
                ),
                inArray(
                  withheldIncome.payeeName,
                  known(({ payeeName }) => payeeName),
                ),
              ),
            )
          : inArray(
              withheldIncome.id,
              known(({ id }) => id),
            ),
      ),
    )
  // Of namesakes with other numbers only a part has been read.
  const wanted = new Set(changed.map(ofYear))
  // The range of periods spans all changed years for all people. If A changed in 2025 and B in
  // 2026, both years are read for both, and only A's 2025 and B's 2026 are kept.
  return [...groupBy(rows, ofYear)].flatMap(([year, own]) => (wanted.has(year) ? [own] : []))
}

/**
 * Works the drafts of these entries' people and tax years out anew, each by what is booked and by no other draft, which
 * may never be paid: so it shows what posting it withholds. What is booked stays as it is.
 */
export async function workOut(
  db: Db,
  register: IncomeRegister,
  changed: readonly IncomeRow[],
  now: Date,
): Promise<void> {
  // Without rows there is no year to read: Math.min of nothing is Infinity.
  if (changed.length === 0) return
  for (const { period } of changed) checkTaxLaw(period)
  const found: { id: string; figures: Figures }[] = []
  for (const rows of await readYears(db, register, changed)) {
    const told = rows.map((row) => ({ ...row, entry: valuesOf(register, row), month: row.period }))
    // What isn't a draft here is posted or paid. With March booked and drafts in May and July,
    // both drafts are given March alone.
    const booked = told
      .filter(({ status }) => status !== 'draft')
      .map((row): Earlier => ({ entry: row.entry, month: row.month, figures: figuresOf(row) }))
    for (const { id, entry, month } of told.filter(({ status }) => status === 'draft'))
      found.push({ id, figures: register.assess(entry, month, booked) })
  }
  // Checked before keep, so one amount that is too large leaves all the drafts as they were.
  if (found.some(({ figures }) => figures.gross >= largestAmount))
    throw refuse(422, 'VALIDATION_ERROR', '所得金额过大，请检查数量和价格')
  await keep(db, found, now)
  if (!register.isInWages) return
  const employeeIds = [...new Set(changed.flatMap(({ employeeId }) => employeeId ?? []))].sort()
  // Passes the earliest year that changed: 2025 for entries of 2025-12 and 2026-01.
  await recalculateYear(db, employeeIds, Math.min(...changed.map(({ period }) => yearOf(period))), now)
}

/**
 * The arrays are matched by place, so each has to come from the same list in the same order. The
 * condition on the status keeps figures off an entry that is no longer a draft. New details are
 * merged over the old ones, and keys they don't name stay.
 */
const keep = (db: Db, found: readonly { id: string; figures: Figures }[], now: Date) => {
  const column = (pick: (figures: Figures) => bigint) => sql.param(found.map(({ figures }) => String(pick(figures))))
  return db.execute(sql`
    update ${withheldIncome} income
    set gross_amount = found.gross, taxable_income = found.taxable, income_tax = found.tax, net_payment = found.net,
      details = income.details || found.details, updated_at = ${now}
    from unnest(
      ${sql.param(found.map(({ id }) => id))}::uuid[],
      ${column(({ gross }) => gross)}::bigint[],
      ${column(({ taxable }) => taxable)}::bigint[],
      ${column(({ tax }) => tax)}::bigint[],
      ${column(({ net }) => net)}::bigint[],
      ${sql.param(found.map(({ figures }) => JSON.stringify(figures.details ?? {})))}::jsonb[]
    ) found(id, gross, taxable, tax, net, details)
    where income.id = found.id and income.status = 'draft'`)
}
