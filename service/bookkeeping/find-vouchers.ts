import { type SQL, sql } from 'drizzle-orm'
import type { Db } from '../core/database.ts'
import { contains } from '../core/matching.ts'
import { word } from './numbers.ts'
import { journalEntries, voucherNumbers, voucherPairs } from './tables.ts'

const pairsOf = (text: string): string[] => {
  const letters = [...text.toLowerCase()]
  return [...new Set(letters.slice(1).map((letter, place) => `${letters[place]}${letter}`))]
}

/** The months whose summaries can hold the text, newest first: all of them for a single letter. */
async function monthsWith(db: Db, text: string): Promise<string[]> {
  const pairs = pairsOf(text)
  const months = sql<string>`${voucherPairs.month}`
  const holding = db.select({ month: months }).from(voucherPairs).groupBy(voucherPairs.month)
  const found =
    pairs.length === 0
      ? await holding
      : await holding
          .where(sql`${voucherPairs.pair} = any(${sql.param(pairs)})`)
          .having(sql`count(*) = ${pairs.length}`)
  return found.map(({ month }) => month).sort()
}

/** How the numbers of a month begin that hold the text: "0174", "12-01", "记-202612". */
export function beginningsWith(text: string, month: string): string[] {
  const start = `${word}-${month.replace('-', '')}-`
  const serials = [...text].flatMap((_, cut) => {
    const serial = text.slice(cut)
    return /^\d+$/.test(serial) && start.endsWith(text.slice(0, cut)) ? start + serial : []
  })
  return start.includes(text) ? [start] : serials
}

/**
 * Vouchers whose number or summary holds the text, for the place of the table in a statement that orders them. It reads
 * only where they can be: an index can't look into texts, because of the policies that keep companies apart.
 */
export async function vouchersWith(db: Db, text: string, where: SQL | undefined, most: number): Promise<SQL> {
  const [months, kept] = await Promise.all([
    monthsWith(db, text),
    db.select({ month: voucherNumbers.month }).from(voucherNumbers),
  ])
  const beginnings = kept.flatMap(({ month }) => beginningsWith(text, month))
  const narrowed = where ?? sql`true`
  return sql`(
    select found.* from unnest(${sql.param(months)}::text[]) month
    cross join lateral (
      select * from journal_entries
      where entry_date >= to_date(month, 'YYYY-MM')
        and entry_date < (to_date(month, 'YYYY-MM') + interval '1 month')::date
        and ${contains(journalEntries.description, text)} and ${narrowed}
      order by entry_date desc, entry_number desc limit ${most}
    ) found
    union
    select found.* from unnest(${sql.param(beginnings)}::text[]) beginning
    cross join lateral (
      select * from journal_entries
      where entry_number between beginning and beginning || '9999999999' and entry_number ^@ beginning and ${narrowed}
      order by entry_number desc limit ${most}
    ) found
  ) as journal_entries`
}
