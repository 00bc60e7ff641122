import { and, eq, like, sql } from 'drizzle-orm'
import { type Day, monthOf } from '#domain/dates.ts'
import type { Db } from '../core/database.ts'
import { journalEntries, voucherNumbers } from './tables.ts'

export const word = '记'

const prefixOf = (month: string): string => `${word}-${month.replace('-', '')}-`

export const numberOf = (month: string, serial: number): string => prefixOf(month) + String(serial).padStart(4, '0')

const serialOf = (month: string, number: string): number | undefined => {
  const serial = Number(number.slice(prefixOf(month).length))
  return Number.isInteger(serial) && serial > 0 && numberOf(month, serial) === number ? serial : undefined
}

/**
 * The number of a new voucher, from the month of its date. A wished one is kept while it is free and of that month. The
 * month's row stays locked until the voucher is there, so nobody else gets the same and a failure leaves no gap.
 */
export async function takeNumber(db: Db, workspaceId: string, day: Day, wished = ''): Promise<string> {
  const month = monthOf(day)
  const [row] = await db
    .insert(voucherNumbers)
    .values({ workspaceId, month, word, last: 1 })
    .onConflictDoUpdate({
      target: [voucherNumbers.workspaceId, voucherNumbers.month, voucherNumbers.word],
      set: { last: sql`${voucherNumbers.last} + 1` },
    })
    .returning()
  const next = row?.last ?? 1
  const serial = serialOf(month, wished)
  if (!serial || serial === next || (serial < next && (await isTaken(db, wished)))) return numberOf(month, next)
  await db
    .update(voucherNumbers)
    .set({ last: Math.max(serial, next - 1) })
    .where(ofMonth(month))
  return wished
}

const ofMonth = (month: string) => and(eq(voucherNumbers.month, month), eq(voucherNumbers.word, word))

async function isTaken(db: Db, number: string): Promise<boolean> {
  const found = await db
    .select({ id: journalEntries.id })
    .from(journalEntries)
    .where(eq(journalEntries.entryNumber, number))
  return found.length > 0
}

/** When the last voucher of a month goes, its number is free for the next one. */
export async function giveBackNumber(db: Db, day: Day): Promise<void> {
  const month = monthOf(day)
  await db.select().from(voucherNumbers).where(ofMonth(month)).for('update')
  await db
    .update(voucherNumbers)
    .set({
      last: sql`(select coalesce(max(substr(entry_number, ${prefixOf(month).length + 1})::int), 0)
        from ${journalEntries} where ${like(journalEntries.entryNumber, `${prefixOf(month)}%`)})`,
    })
    .where(ofMonth(month))
}

/** What the next voucher would be called; it reserves nothing. */
export async function previewNextNumber(db: Db, day: Day): Promise<string> {
  const month = monthOf(day)
  const [row] = await db.select().from(voucherNumbers).where(ofMonth(month))
  return numberOf(month, (row?.last ?? 0) + 1)
}
