import { asc, inArray } from 'drizzle-orm'
import type { Db } from '../../core/database/database.ts'
import { notFound } from '../../core/refusal.ts'
import { employees } from '../tables.ts'

export type EmployeeRow = typeof employees.$inferSelect

const byId = (rows: EmployeeRow[]): ReadonlyMap<string, EmployeeRow> => new Map(rows.map((row) => [row.id, row]))

/** Those of the staff who have these ids, also people who have left. */
export async function staffOf(db: Db, ids: readonly string[]): Promise<ReadonlyMap<string, EmployeeRow>> {
  if (ids.length === 0) return new Map()
  return byId(
    await db
      .select()
      .from(employees)
      .where(inArray(employees.id, [...ids])),
  )
}

/**
 * Holds people's tax years until the transaction ends: whatever changes one calls this first, and always for all of its
 * people at once, so that no two wait for each other.
 */
export async function lockEmployees(db: Db, ids: readonly string[]): Promise<ReadonlyMap<string, EmployeeRow>> {
  const wanted = [...new Set(ids)]
  if (wanted.length === 0) return new Map()
  const rows = await db
    .select()
    .from(employees)
    .where(inArray(employees.id, wanted))
    .orderBy(asc(employees.id))
    .for('update')
  if (rows.length < wanted.length) throw notFound('员工档案')
  return byId(rows)
}
