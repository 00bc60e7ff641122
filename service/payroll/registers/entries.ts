/*
 * Translates entries of withheld income between the register's form, the table row and the API's
 * answer. Each register may name its payee, day and gross amount in its own way, and `names` maps
 * these to the shared columns; what has no column goes into `details`. columnsOf and valuesOf are
 * counterparts, so a field handled in one must be handled in the other or it is lost on the way
 * back.
 */
import { inArray } from 'drizzle-orm'
import { monthOf } from '#domain/dates.ts'
import { endOfNumber } from '#domain/id-number.ts'
import { toCents, toDecimal } from '#domain/money.ts'
import type { IncomeEntry } from '#domain/payroll/registers/api.ts'
import {
  type Figures,
  type IncomeRegister,
  type IncomeValues,
  namedFigures,
} from '#domain/payroll/registers/register.ts'
import type { Db } from '../../core/database/database.ts'
import { incomePostings, type withheldIncome } from '../tables.ts'
import { staffOf } from '../tax-year/index.ts'

export type IncomeRow = typeof withheldIncome.$inferSelect

/**
 * Empty strings, missing values and switches all become null, so a column holds either real text
 * or nothing.
 */
const kept = (value: string | boolean | undefined): string | null => (typeof value === 'string' && value ? value : null)

/** The columns of an entry; what only its register knows is its details. */
export function columnsOf({ names, fields }: IncomeRegister, entry: IncomeValues, month: string) {
  const day = kept(entry[names.day])
  // Serves to tell which fields have a column of their own; only the keys are looked at. Two are
  // computed because their names depend on the register.
  const columns = {
    employee_id: 'employeeId',
    labor_person_id: 'laborPersonId',
    [names.payee]: 'payeeName',
    id_card_no: 'idCardNo',
    [names.day]: 'day',
    period: 'period',
    remark: 'remark',
  }
  // The gross amount is left out by name, as it is kept in cents in its own column.
  const own = fields.filter(({ name }) => !(name in columns) && name !== names.gross)
  // The period is the one given, else the month of the day, else `month`: a day of 2026-12-05
  // alone gives 2026-12. A missing gross amount is read as 0.
  return {
    employeeId: kept(entry.employee_id),
    laborPersonId: kept(entry.labor_person_id),
    payeeName: kept(entry[names.payee]),
    idCardNo: kept(entry.id_card_no),
    day,
    period: kept(entry.period) ?? (day ? monthOf(day) : month),
    remark: kept(entry.remark),
    grossAmount: toCents(String(entry[names.gross] || '0')),
    details: Object.fromEntries(own.map(({ name }) => [name, entry[name] ?? ''])) as Record<string, unknown>,
  }
}

/** An entry as its form holds it, which is what its tax is worked out from. */
export function valuesOf({ names, fields }: IncomeRegister, row: ReturnType<typeof columnsOf>): IncomeValues {
  // The details come first, so that a column wins over a detail of the same name.
  const known: Record<string, unknown> = {
    ...row.details,
    employee_id: row.employeeId,
    labor_person_id: row.laborPersonId,
    [names.payee]: row.payeeName,
    id_card_no: row.idCardNo,
    [names.day]: row.day,
    period: row.period,
    remark: row.remark,
    [names.gross]: toDecimal(row.grossAmount),
  }
  // Only fields of the register come through, in its order. Null turns back into an empty string,
  // and a switch is on only if true itself was stored.
  return Object.fromEntries(
    fields.map(({ name, type }) => [name, type === 'switch' ? known[name] === true : String(known[name] ?? '')]),
  )
}

export const figuresOf = (row: IncomeRow): Figures => ({
  gross: row.grossAmount,
  taxable: row.taxableIncome,
  tax: row.incomeTax,
  net: row.netPayment,
  details: row.details as Record<string, string>,
})

/**
 * Maps postings to their journal entries. An entry without a posting isn't in the map, which
 * toEntries turns into null.
 */
async function vouchersOf(db: Db, rows: readonly IncomeRow[]): Promise<ReadonlyMap<string, string | null>> {
  const ids = rows.flatMap(({ postingId }) => postingId ?? [])
  if (ids.length === 0) return new Map()
  const postings = await db
    .select({ id: incomePostings.id, entryId: incomePostings.entryId })
    .from(incomePostings)
    .where(inArray(incomePostings.id, ids))
  return new Map(postings.map(({ id, entryId }) => [id, entryId]))
}

/** Who may only look learns the end of a number, as in the staff register. */
export async function toEntries(
  db: Db,
  register: IncomeRegister,
  rows: readonly IncomeRow[],
  seesNumbers: boolean,
): Promise<IncomeEntry[]> {
  const staff = await staffOf(
    db,
    rows.flatMap(({ employeeId }) => employeeId ?? []),
  )
  const vouchers = await vouchersOf(db, rows)
  // Later spreads replace earlier ones: the end of the number must come after valuesOf, which puts
  // in the whole number.
  return rows.map((row) => ({
    ...valuesOf(register, row),
    ...(row.employeeId && { employee_name: staff.get(row.employeeId)?.name ?? null }),
    ...(row.idCardNo && !seesNumbers && { id_card_no: endOfNumber(row.idCardNo) }),
    ...namedFigures(register, figuresOf(row)),
    posted_journal_entry_id: vouchers.get(row.postingId ?? '') ?? null,
    id: row.id,
    status: row.status,
  }))
}

export const toEntry = async (db: Db, register: IncomeRegister, row: IncomeRow): Promise<IncomeEntry> => {
  const [entry] = await toEntries(db, register, [row], true)
  // One row in gives one entry out, so the cast holds.
  return entry as IncomeEntry
}
