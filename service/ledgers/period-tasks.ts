import { sql } from 'drizzle-orm'
import { codePattern, plays, playsPart } from '#domain/bookkeeping/chart-roles.ts'
import { type Day, firstOfMonth } from '#domain/dates.ts'
import { sumOf } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import type { TaskProof } from '../period/index.ts'
import { accountSums } from './balances.ts'

/** A credit balance at the end is tax that hasn't been moved to what is owed yet. */
export const isVatSettled: TaskProof = async (db, { startDate: start, endDate: end }) => {
  const ofVat = (await accountSums(db, { start, end })).filter((account) => playsPart(account, 'vat'))
  return sumOf(ofVat.map(({ closing }) => closing)) >= 0n
}

/** By a voucher that stands; one that was taken back has depreciated nothing. */
async function hasDepreciation(db: Db, start: Day, end: Day): Promise<boolean> {
  const { rows } = await db.execute(sql`
    select from journal_entry_lines line
    join journal_entries entry on entry.id = line.entry_id
    join accounts account on account.id = line.account_id
    where entry.entry_date between ${start} and ${end} and entry.status = 'posted' and line.credit > 0
      and account.code ~ ${codePattern('depreciation')}
      and entry.reverses_entry_id is null and not is_taken_back(entry.id) limit 1`)
  return rows.length > 0
}

/** Without a machine there is nothing to depreciate; with one, a member may know that it needs none any more. */
export const isDepreciated: TaskProof = async (db, { startDate: start, endDate: end }) => {
  const sums = await accountSums(db, { start, end })
  // What was bought in a month is depreciated from the next one on, be that in the same quarter.
  const inLastMonth = await accountSums(db, { start: firstOfMonth(end), end })
  const hasAssets = [...sums, ...inLastMonth].some((account) => plays(account, 'fixedAssets') && account.opening !== 0n)
  return !hasAssets || (await hasDepreciation(db, start, end)) || undefined
}
