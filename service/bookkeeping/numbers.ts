import { and, eq, like, type SQL, sql } from 'drizzle-orm'
import { type Day, monthOf } from '#domain/dates.ts'
import type { Db } from '../core/database.ts'
import { journalEntries, voucherNumbers } from './tables.ts'

export const word = '记'

const prefixOf = (month: string): string => `${word}-${month.replace('-', '')}-`

export const numberOf = (month: string, serial: number): string => prefixOf(month) + String(serial).padStart(4, '0')

/**
 * The number of a new voucher, from the month of its date. The month's row stays locked until the voucher is there, so
 * nobody else gets the same.
 */
export async function takeNumber(db: Db, workspaceId: string, day: Day): Promise<string> {
  const month = monthOf(day)
  const [row] = await db
    .insert(voucherNumbers)
    .values({ workspaceId, month, word, last: 1 })
    .onConflictDoUpdate({
      target: [voucherNumbers.workspaceId, voucherNumbers.month, voucherNumbers.word],
      set: { last: sql`${voucherNumbers.last} + 1` },
    })
    .returning()
  return freeNumber(db, month, row?.last ?? 1)
}

/** That of the last voucher, or the lowest that a deleted one has left free. Only a fresh statement sees all of them. */
async function freeNumber(db: Db, month: string, last: number): Promise<string> {
  const isFree = (serial: SQL) => sql`not exists (select from journal_entries
    where entry_number = ${prefixOf(month)} || lpad(${serial}::text, greatest(4, length(${serial}::text)), '0'))`
  const { rows } = await db.execute<{ serial: number | null }>(sql`select coalesce(
    (select last from (select ${last}::int as last) given where ${isFree(sql`last`)}),
    (select min(serial) from generate_series(1, ${last}::int) serial where ${isFree(sql`serial`)})) as serial`)
  return numberOf(month, rows[0]?.serial ?? last)
}

const ofMonth = (month: string) => and(eq(voucherNumbers.month, month), eq(voucherNumbers.word, word))

/** When a voucher has left a month, its number is free for the next one. */
export async function giveBackNumber(db: Db, day: Day): Promise<void> {
  const month = monthOf(day)
  await db.select().from(voucherNumbers).where(ofMonth(month)).for('update')
  await db
    .update(voucherNumbers)
    .set({
      last: sql`(select count(*) from ${journalEntries} where ${like(journalEntries.entryNumber, `${prefixOf(month)}%`)})`,
    })
    .where(ofMonth(month))
}

/** What the next voucher would be called; it reserves nothing. */
export async function previewNextNumber(db: Db, day: Day): Promise<string> {
  const month = monthOf(day)
  const [row] = await db.select().from(voucherNumbers).where(ofMonth(month))
  return freeNumber(db, month, (row?.last ?? 0) + 1)
}
