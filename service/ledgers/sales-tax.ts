import { sql } from 'drizzle-orm'
import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import type { Cents } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import type { Range } from './balances.ts'
import { family } from './lines.ts'

/**
 * The tax that is owed beside income: what was charged to customers, less what has been turned into income because nobody
 * has to pay it.
 */
export async function taxOnSales(db: Db, { start, end }: Required<Range>): Promise<Cents> {
  const { rows } = await db.execute<{ tax: string }>(sql`
    select coalesce(sum(tax.credit - tax.debit), 0)::text as tax from posted_lines tax
    where tax.account_id = ${family(AccountCodes.taxes)} and tax.kind = 'normal' and tax.day between ${start} and ${end} and exists (
      select from journal_entry_lines line join accounts account on account.id = line.account_id
      where line.entry_id = tax.entry_id and account.account_type = 'profit_loss'
          and account.balance_direction = 'credit')`)
  return BigInt(rows[0]?.tax ?? 0)
}
