import { desc, type SQL, sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { Db } from '../core/database/database.ts'
import { amountIn, holdsWords, startsWith, wordsIn } from '../core/database/matching.ts'
import { word } from './numbers.ts'
import { voucherNumbers, voucherPairs, vouchers } from './tables.ts'

/** The days whose summaries can hold the words, newest first. */
async function daysWith(db: Db, words: readonly string[]): Promise<Day[]> {
  const { rows } = await db.execute<{ pair: string }>(
    sql`select distinct pairs_of(word) as pair from unnest(${sql.param(words)}::text[]) word`,
  )
  // The last letter of a word can stand before any other.
  const pairs = rows.map(({ pair }) => pair).filter((pair) => !pair.endsWith(' '))
  const letter = rows[0]?.pair.trimEnd() ?? ''
  const found = await db
    .select({ day: voucherPairs.day })
    .from(voucherPairs)
    .where(
      pairs.length === 0 ? startsWith(voucherPairs.pair, letter) : sql`${voucherPairs.pair} = any(${sql.param(pairs)})`,
    )
    .groupBy(voucherPairs.day)
    .having(sql`count(*) >= ${pairs.length}`)
    .orderBy(desc(voucherPairs.day))
  return found.map(({ day }) => day)
}

/** How the numbers of a month begin that are meant by the text: "0174", "174", "12-01", "记-202612". */
export function beginningsWith(text: string, month: string): string[] {
  const start = `${word}-${month.replace('-', '')}-`
  const serials = [...text].flatMap((_, cut) => {
    const serial = text.slice(cut)
    return /^\d+$/.test(serial) && start.endsWith(text.slice(0, cut)) ? [serial, serial.padStart(4, '0')] : []
  })
  return start.includes(text) ? [start] : [...new Set(serials)].map((serial) => start + serial)
}

/** The newest on each of these days whose summary holds the words, or whose total is one of them. */
async function summariesWith(db: Db, text: string, days: Day[], where: SQL, most: number): Promise<string[]> {
  const { rows } = await db.execute<{ id: string }>(sql`
    select found.id from unnest(${sql.param(days)}::date[]) day
    cross join lateral (
      select id from journal_entries
      where entry_date = day and ${holdsWords(text, [vouchers.description], [vouchers.totalDebit])}
        and ${where}
      order by entry_number desc limit ${most}
    ) found`)
  return rows.map(({ id }) => id)
}

async function numbersWith(db: Db, text: string, where: SQL, most: number): Promise<string[]> {
  const months = await db.select({ month: voucherNumbers.month }).from(voucherNumbers)
  const beginnings = months.flatMap(({ month }) => beginningsWith(text, month))
  if (beginnings.length === 0) return []
  // Put together here: an index takes no bound that the query has yet to compute.
  const ends = beginnings.map((beginning) => `${beginning}9999999999`)
  const { rows } = await db.execute<{ id: string }>(sql`
    select found.id from unnest(${sql.param(beginnings)}::text[], ${sql.param(ends)}::text[]) as place(beginning, last)
    cross join lateral (
      select id from journal_entries
      where entry_number between beginning and last and entry_number ^@ beginning and ${where}
      order by entry_number desc limit ${most}
    ) found`)
  return rows.map(({ id }) => id)
}

async function totalsOf(db: Db, text: string, where: SQL, most: number): Promise<string[]> {
  const amount = amountIn(text)
  if (amount === undefined) return []
  const { rows } = await db.execute<{ id: string }>(sql`
    select id from journal_entries where total_debit = ${amount} and ${where}
    order by entry_date desc, entry_number desc limit ${most}`)
  return rows.map(({ id }) => id)
}

/** Of several words an amount needn't stand in the summary: 房租 1200. */
function wordsOfSummary(text: string): string[] {
  const words = wordsIn(text)
  const told = words.filter((word) => amountIn(word) === undefined)
  return told.length > 0 ? told : words
}

/**
 * Finds vouchers whose summary holds all words or whose number or total is meant by the text, among them the newest that
 * so many places take. It reads only the days that can have them: an index can't look into texts, because of the policies that keep
 * companies apart.
 */
export async function vouchersWith(db: Db, text: string, where: SQL | undefined, most: number): Promise<string[]> {
  const narrowed = where ?? sql`true`
  const [days, ...meant] = await Promise.all([
    daysWith(db, wordsOfSummary(text)),
    numbersWith(db, text, narrowed, most),
    totalsOf(db, text, narrowed, most),
  ])
  const found = meant.flat()
  // A word of every day is found in the first few, a rare one stands on few: either way little is read.
  const wanted = found.length + most
  for (let count = 8; days.length > 0 && found.length < wanted; count *= 4)
    found.push(...(await summariesWith(db, text, days.splice(0, count), narrowed, most)))
  return found
}
