import { sql } from 'drizzle-orm'
import { codePattern } from '#domain/bookkeeping/chart-roles.ts'
import { type Cents, notBelowZero, smaller, sumOf } from '#domain/money.ts'
import type { OwnLine } from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database/database.ts'

/**
 * What empties the accounts on which the withheld tax of a month, or of all, stands: since it was posted, other taxes may have got
 * accounts of their own, and withheld tax with them.
 */
async function linesOfHeldTax(db: Db, period?: string): Promise<OwnLine[]> {
  const { rows } = await db.execute<{ account_id: string; held: string }>(sql`
    select line.account_id, sum(line.credit - line.debit) as held
    from income_postings posting
    join journal_entries entry on posting.entry_id in (entry.id, entry.reverses_entry_id) and entry.status = 'posted'
    join journal_entry_lines line on line.entry_id = entry.id
    join accounts account on account.id = line.account_id and account.code ~ ${codePattern('taxes')}
    where ${period ? sql`posting.period = ${period}` : sql`true`}
    group by line.account_id, account.code having sum(line.credit - line.debit) <> 0 order by account.code`)
  return rows.map(({ account_id: accountId, held }) => ({ accountId, amount: BigInt(held) }))
}

/**
 * What a payment takes from these accounts. Months that have set off each other's payments hold what the others lack, so
 * that only all of them together tell where tax is left.
 */
export async function linesToPay(db: Db, period: string, amount: Cents): Promise<OwnLine[]> {
  const own = await linesOfHeldTax(db, period)
  if (sumOf(own.map((line) => line.amount)) === amount) return own
  const all = await linesOfHeldTax(db)
  const lacking = all.filter((line) => line.amount < 0n)
  let left = amount - sumOf(lacking.map((line) => line.amount))
  const paid = all.flatMap((line) => {
    const part = smaller(notBelowZero(line.amount), left)
    left -= part
    return part > 0n ? { ...line, amount: part } : []
  })
  if (left > 0n) throw new Error(`the books hold less withheld tax than ${period} has to pay`)
  return [...paid, ...lacking]
}
