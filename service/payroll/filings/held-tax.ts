import { sql } from 'drizzle-orm'
import type { OwnLine } from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database/database.ts'

/**
 * What empties the accounts on which a month's withheld tax stands: since it was posted, other taxes may have got
 * accounts of their own, and withheld tax with them.
 */
export async function linesOfHeldTax(db: Db, period: string): Promise<OwnLine[]> {
  const { rows } = await db.execute<{ account_id: string; held: string }>(sql`
    select line.account_id, sum(line.credit - line.debit) as held
    from income_postings posting
    join journal_entries entry on posting.entry_id in (entry.id, entry.reverses_entry_id) and entry.status = 'posted'
    join journal_entry_lines line on line.entry_id = entry.id
    join accounts account on account.id = line.account_id and account.code like '2221%'
    where posting.period = ${period}
    group by line.account_id, account.code having sum(line.credit - line.debit) <> 0 order by account.code`)
  return rows.map(({ account_id: accountId, held }) => ({ accountId, amount: BigInt(held) }))
}
