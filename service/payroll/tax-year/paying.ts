import { eq, ne, or, sql } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { payrollRecords } from '../tables.ts'

/** Drafts that are paid now, and in which month. Then nothing else counts that nobody has been paid yet. */
export interface Paying {
  ids: readonly string[]
  month: string
}

export const idIn = (column: AnyPgColumn, ids: readonly string[]) =>
  sql`${column} = any(${sql.param([...ids])}::uuid[])`

/** Which wages do. */
export const counts = (paying?: Paying) =>
  paying
    ? or(eq(payrollRecords.status, 'posted'), idIn(payrollRecords.id, paying.ids))
    : ne(payrollRecords.status, 'void')

export const monthPaid = (paying?: Paying) =>
  paying
    ? sql<string>`case ${payrollRecords.status} when 'draft' then ${paying.month} else ${payrollRecords.taxMonth} end`
    : sql<string>`${payrollRecords.taxMonth}`
