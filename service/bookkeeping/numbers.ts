import { and, eq, sql } from 'drizzle-orm'
import { type Day, monthOf } from '#domain/dates.ts'
import type { Db } from '../core/database.ts'
import { voucherNumbers } from './tables.ts'

export const word = '记'

export const numberOf = (month: string, serial: number): string =>
  `${word}-${month.replace('-', '')}-${String(serial).padStart(4, '0')}`

export async function takeNextNumber(db: Db, workspaceId: string, day: Day): Promise<string> {
  const month = monthOf(day)
  const [row] = await db
    .insert(voucherNumbers)
    .values({ workspaceId, month, word, last: 1 })
    .onConflictDoUpdate({
      target: [voucherNumbers.workspaceId, voucherNumbers.month, voucherNumbers.word],
      set: { last: sql`${voucherNumbers.last} + 1` },
    })
    .returning()
  return numberOf(month, row?.last ?? 1)
}

/** What the next voucher would be called; it reserves nothing. */
export async function previewNextNumber(db: Db, day: Day): Promise<string> {
  const month = monthOf(day)
  const [row] = await db
    .select()
    .from(voucherNumbers)
    .where(and(eq(voucherNumbers.month, month), eq(voucherNumbers.word, word)))
  return numberOf(month, (row?.last ?? 0) + 1)
}
