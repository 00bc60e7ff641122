import { and, eq, inArray, or, sql } from 'drizzle-orm'
import { groupBy } from '#domain/groups.ts'
import type { Earlier, Figures, IncomeRegister } from '#domain/payroll/registers/register.ts'
import type { Db } from '../../core/database.ts'
import { withheldIncome } from '../tables.ts'
import { recalculateYear } from '../wages/index.ts'
import { figuresOf, type IncomeRow, valuesOf } from './entries.ts'

const yearOf = ({ period }: { period: string }): string => period.slice(0, 4)

/** The same number is the same person, whatever name was typed beside it. */
const personOf = ({ employeeId, idCardNo, payeeName }: IncomeRow): string => employeeId ?? idCardNo ?? payeeName ?? ''

/** What else these people were paid in the same tax years; each entry may rest on those before it. */
const yearsOf = (db: Db, kind: IncomeRow['kind'], rows: readonly IncomeRow[]): Promise<IncomeRow[]> => {
  const known = (values: readonly (string | null)[]) => [...new Set(values.flatMap((value) => value ?? []))]
  const [ids, numbers, names] = [
    known(rows.map(({ employeeId }) => employeeId)),
    known(rows.map(({ idCardNo }) => idCardNo)),
    known(rows.map(({ payeeName }) => payeeName)),
  ]
  return db
    .select()
    .from(withheldIncome)
    .where(
      and(
        eq(withheldIncome.kind, kind),
        inArray(withheldIncome.status, ['draft', 'posted', 'paid']),
        inArray(sql`left(${withheldIncome.period}, 4)`, [...new Set(rows.map(yearOf))]),
        or(
          inArray(withheldIncome.employeeId, ids),
          inArray(withheldIncome.idCardNo, numbers),
          inArray(withheldIncome.payeeName, names),
        ),
      ),
    )
}

/** Booked ones come first: what a draft shows is what posting it withholds. */
const inTurn = (one: IncomeRow, other: IncomeRow): number =>
  Number(one.status === 'draft') - Number(other.status === 'draft') ||
  one.period.localeCompare(other.period) ||
  one.id.localeCompare(other.id)

/** Works the drafts of these entries' people and tax years out anew; what is booked stays as it is. */
export async function workOut(
  db: Db,
  register: IncomeRegister,
  changed: readonly IncomeRow[],
  now: Date,
): Promise<void> {
  if (changed.length === 0) return
  const found: { id: string; figures: Figures }[] = []
  const years = groupBy(await yearsOf(db, register.kind, changed), (row) => `${personOf(row)} ${yearOf(row)}`)
  for (const rows of years.values()) {
    const earlier: Earlier[] = []
    for (const row of rows.toSorted(inTurn)) {
      const [entry, month] = [valuesOf(register, row), row.period]
      const figures = row.status === 'draft' ? register.assess(entry, month, earlier) : figuresOf(row)
      if (row.status === 'draft') found.push({ id: row.id, figures })
      earlier.push({ entry, month, figures })
    }
  }
  await keep(db, found, now)
  if (!register.isInWages) return
  const employeeIds = [...new Set(changed.flatMap(({ employeeId }) => employeeId ?? []))].sort()
  await recalculateYear(db, employeeIds, Math.min(...changed.map((row) => Number(yearOf(row)))), now)
}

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
