import { sql } from 'drizzle-orm'
import type { AccountSums } from '#domain/ledgers/books.ts'
import type { Db } from '../core/database/database.ts'
import type { Range } from './balances.ts'

/**
 * The same sums, of which debit and credit leave out what was booked by mistake. A voucher that takes back another one
 * has its sides swapped, so whoever looks at one side alone would still count the mistake.
 */
export async function withoutReversals(
  db: Db,
  sums: readonly AccountSums[],
  { start, end }: Required<Range>,
): Promise<AccountSums[]> {
  const { rows } = await db.execute<{ accountId: string; takenBack: string }>(sql`
    with reversal as materialized (
      select workspace_id, id from journal_entries
      where reverses_entry_id is not null and status = 'posted' and entry_date between ${start} and ${end}
        and takes_back(workspace_id, id)
    )
    select line.account_id as "accountId", sum(line.debit + line.credit)::text as "takenBack"
    from reversal join journal_entry_lines line
      on line.workspace_id = reversal.workspace_id and line.entry_id = reversal.id
    group by 1`)
  const takenBack = new Map(rows.map((row) => [row.accountId, BigInt(row.takenBack)]))
  return sums.map((account) => {
    const amount = takenBack.get(account.id) ?? 0n
    return { ...account, debit: account.debit - amount, credit: account.credit - amount }
  })
}
