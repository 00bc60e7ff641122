import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { Db } from '../core/database/database.ts'

interface Begin extends Record<string, unknown> {
  day: Day
  /** Opening balances came from books before these. */
  hasOldBooks: boolean
}

/** The first day that the books tell of: after their opening balances, else that of the first voucher. */
export async function beginOfBooks(db: Db): Promise<Begin | undefined> {
  const { rows } = await db.execute<Begin>(sql`
    select day, has_old_books as "hasOldBooks" from (
      select coalesce((select opening_date + 1 from books), (select min(day) from account_day_sums)) as day,
        exists (select from books) as has_old_books
    ) begin where day is not null`)
  return rows[0]
}
