import { sql } from 'drizzle-orm'
import { AccountCodes, codePattern, NotBoughtRoles, NotSoldRoles } from '#domain/bookkeeping/chart-roles.ts'
import { type Cents, sumOf } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import type { Range } from './balances.ts'
import { family } from './lines.ts'

const notBought = codePattern(...NotBoughtRoles)

/**
 * The input tax of a chart that keeps all taxes on one account, told by its vouchers: what stands there beside something
 * that was bought, and is less than it. Paid taxes stand alone or beside a small fee.
 */
export async function taxOnPurchasesByMonth(db: Db, { start, end }: Required<Range>): Promise<Map<string, Cents>> {
  const { rows } = await db.execute<{ month: string; tax: string }>(sql`
    with taxed as materialized (
      select entry_id, to_char(day, 'YYYY-MM') as month, is_taken_back, sum(case when is_taken_back then credit else debit end) as tax
      from posted_lines line cross join lateral (
        select reverses_entry_id is not null and takes_back(workspace_id, id) as is_taken_back
        from journal_entries where workspace_id = line.workspace_id and id = line.entry_id
      ) entry
      where account_id = ${family(AccountCodes.taxes)} and kind = 'normal' and day between ${start} and ${end}
      group by 1, 2, 3
    )
    select month, sum(case when is_taken_back then -tax else tax end)::text as tax from taxed
    where tax > 0 and tax < (
      select sum(case when is_taken_back then line.credit else line.debit end)
      from journal_entry_lines line join accounts account on account.id = line.account_id
      where line.entry_id = taxed.entry_id and account.balance_direction = 'debit' and account.code !~ ${notBought}
    )
    group by 1`)
  return new Map(rows.map(({ month, tax }) => [month, BigInt(tax)]))
}

export const taxOnPurchases = async (db: Db, days: Required<Range>): Promise<Cents> =>
  sumOf([...(await taxOnPurchasesByMonth(db, days)).values()])

/**
 * What suppliers took back, or was lost, on the same account: beside things that left the books as they had come. Machines
 * that leave so were sold.
 */
export async function taxOnReturns(db: Db, { start, end }: Required<Range>): Promise<Cents> {
  const { rows } = await db.execute<{ tax: string }>(sql`
    select coalesce(sum(tax), 0)::text as tax from (
      select sum(line.credit - line.debit) filter (where account.code ~ ${codePattern('taxes')}) as tax,
        sum(line.credit) filter (where account.balance_direction = 'debit' and account.code !~ ${notBought}) as returned
      from journal_entries entry join journal_entry_lines line on line.entry_id = entry.id
      join accounts account on account.id = line.account_id
      where entry.entry_date between ${start} and ${end} and entry.status = 'posted' and entry.voucher_type = 'general'
        and entry.reverses_entry_id is null and not is_taken_back(entry.id)
      group by entry.id
      having bool_or(line.debit > 0 and account.code ~ ${codePattern(...NotSoldRoles)})
        and not bool_or(account.account_type = 'profit_loss' and account.balance_direction = 'credit')
        and not bool_or(line.credit > 0 and account.code ~ '^1[67]')
    ) voucher where tax > 0 and tax < returned`)
  return BigInt(rows[0]?.tax ?? 0)
}
