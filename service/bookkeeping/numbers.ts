import { and, eq, sql } from 'drizzle-orm'
import { type Day, monthOf } from '#domain/dates.ts'
import { type Db, together } from '../core/database/database.ts'
import { voucherNumbers } from './tables.ts'

export const word = '记'

export const numberOf = (month: string, serial: number): string =>
  `${word}-${month.replace('-', '')}-${String(serial).padStart(4, '0')}`

const serialOf = (entryNumber: string): number => Number(entryNumber.slice(entryNumber.lastIndexOf('-') + 1))

const ofMonth = (day: Day) => and(eq(voucherNumbers.month, monthOf(day)), eq(voucherNumbers.word, word))

/**
 * Whoever takes a voucher out of a month holds that month's numbers before the voucher itself, as its makers do, and
 * two months in their order: nobody then waits for somebody who waits for them. All stand in one queue; if they waited
 * for the row, each commit would wake everybody.
 */
export const holdNumbers = (db: Db, days: readonly Day[]) =>
  db.execute(sql`
    select pg_advisory_xact_lock(hashtextextended('numbers ' || current_setting('app.workspace') || month, 0))
    from unnest(${sql.param([...new Set(days.map(monthOf))].sort())}::text[]) month`)

/** The lowest number that a voucher has left free, else the next. It is held until the transaction ends. */
export async function takeNumber(db: Db, workspaceId: string, day: Day): Promise<string> {
  const month = monthOf(day)
  const next = sql`coalesce(${voucherNumbers.freed}[1], ${voucherNumbers.last} + 1)`
  const [, [row]] = await together(
    holdNumbers(db, [day]),
    db
      .insert(voucherNumbers)
      .values({ workspaceId, month, word, last: 1, taken: 1 })
      .onConflictDoUpdate({
        target: [voucherNumbers.workspaceId, voucherNumbers.month, voucherNumbers.word],
        set: {
          taken: next,
          last: sql`greatest(${voucherNumbers.last}, ${next})`,
          freed: sql`${voucherNumbers.freed}[2:]`,
        },
      })
      .returning(),
  )
  return numberOf(month, row?.taken ?? 1)
}

/** When a voucher has left a month, its number is free for the next one. */
export async function giveBackNumber(db: Db, day: Day, entryNumber: string): Promise<void> {
  const left = sql`${voucherNumbers.freed} || ${serialOf(entryNumber)}::int`
  await db
    .update(voucherNumbers)
    .set({ freed: sql`array(select distinct serial from unnest(${left}) serial order by serial)` })
    .where(ofMonth(day))
}

/** What the next voucher would be called; it reserves nothing. */
export async function previewNextNumber(db: Db, day: Day): Promise<string> {
  const [row] = await db.select().from(voucherNumbers).where(ofMonth(day))
  return numberOf(monthOf(day), row?.freed[0] ?? (row?.last ?? 0) + 1)
}
