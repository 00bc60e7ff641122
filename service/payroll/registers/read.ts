/*
 * Lists the entries of one income register, page by page. The query is split into the page and the
 * filter; the filter gives the select its condition and also tells the log which period or year
 * was looked at. That look is noted before the rows are read. Whether the member may create
 * entries decides if numbers are shown whole when the rows are turned into entries.
 */
import { and, desc, eq, type SQL, sql } from 'drizzle-orm'
import { entityOf, type IncomeContract, type IncomeFilterValues, incomeApis } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import { can } from '../../core/access/access.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { noteLook } from '../note-look.ts'
import { withheldIncome } from '../tables.ts'
import { toEntries } from './entries.ts'

/**
 * The ->> operator gives text, so a year in the details is compared as the string '2026'.
 */
const detail = (name: string, value: string): SQL => sql`${withheldIncome.details} ->> ${name} = ${value}`

export const wanted = ({ kind }: IncomeRegister, filter: IncomeFilterValues): SQL | undefined => {
  const { period, year, deduction_year, employee_id, type } = filter
  // and() passes over undefined, so a filter that is not given narrows nothing, while the kind
  // always does.
  return and(
    eq(withheldIncome.kind, kind),
    period ? eq(withheldIncome.period, period) : undefined,
    year ? detail('year', year) : undefined,
    deduction_year ? detail('deduction_year', deduction_year) : undefined,
    employee_id ? eq(withheldIncome.employeeId, employee_id) : undefined,
    type ? detail('income_type', type) : undefined,
  )
}

/** The log tells who has looked at the pay of the staff and of the shareholders. */
const lookAt = (register: IncomeRegister, { period, year }: IncomeFilterValues) => {
  const { kind, rights, texts } = register
  if (rights !== 'staff' && kind !== 'dividend') return undefined
  // A period is narrower than a year, so it names the look when both are given.
  const when = period ?? year ?? 'all'
  return {
    action: rights === 'staff' ? ('payroll_record_view' as const) : ('dividend_payment_view' as const),
    entityType: entityOf(register),
    entityId: `${kind} ${when}`,
    entityDescription: when === 'all' ? texts.entry : `${texts.entry} ${when}`,
  }
}

/** The newest first. */
export const listEntries =
  (register: IncomeRegister) =>
  async ({ db, user, member, query, now, record }: CallOf<IncomeContract['list']>) => {
    const { page, page_size, ...filter } = query
    const look = lookAt(register, filter)
    if (look) await noteLook(db, user.id, look, now, record)
    // One row more than the page holds tells whether another page follows: page 3 of 20 skips 40
    // rows and reads up to 21, and the 21st is cut off below.
    const rows = await db
      .select()
      .from(withheldIncome)
      .where(wanted(register, filter))
      .orderBy(desc(withheldIncome.period), desc(withheldIncome.id))
      .limit(page_size + 1)
      .offset((page - 1) * page_size)
    const seesNumbers = can(member, incomeApis[register.kind].create.access)
    return {
      [register.rows]: await toEntries(db, register, rows.slice(0, page_size), seesNumbers),
      has_more: rows.length > page_size,
    }
  }
