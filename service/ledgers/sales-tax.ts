import { sql } from 'drizzle-orm'
import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import { type Cents, sumOf } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import type { Range } from './balances.ts'
import { family } from './lines.ts'

/**
 * The tax that is owed beside income: what was charged to customers, less what has been turned into income because nobody
 * has to pay it.
 */
export async function taxOnSalesByMonth(db: Db, { start, end }: Required<Range>): Promise<Map<string, Cents>> {
  const { rows } = await db.execute<{ month: string; tax: string }>(sql`
    select to_char(tax.day, 'YYYY-MM') as month, sum(tax.credit - tax.debit)::text as tax from posted_lines tax
    where tax.account_id = ${family(AccountCodes.taxes)} and tax.kind = 'normal' and tax.day between ${start} and ${end} and exists (
      select from journal_entry_lines line join accounts account on account.id = line.account_id
      where line.entry_id = tax.entry_id and account.account_type = 'profit_loss'
          and account.balance_direction = 'credit')
    group by 1`)
  return new Map(rows.map(({ month, tax }) => [month, BigInt(tax)]))
}

export const taxOnSales = async (db: Db, days: Required<Range>): Promise<Cents> =>
  sumOf([...(await taxOnSalesByMonth(db, days)).values()])
