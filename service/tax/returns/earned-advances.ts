/*
 * Collects the posted general vouchers up to a day that move advances, and passes them to
 * earnedOfAdvances with their income and tax.
 */
import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { type EarnedAdvance, earnedOfAdvances } from '#domain/tax/advances.ts'
import type { Db } from '../../core/database/database.ts'
import { plannedAnew } from '../../core/database/query-plans.ts'
import { advanceOf, incomeOf, isDeal, solePartner, type TradeAccounts, worth } from '../deals.ts'

/**
 * Amounts arrive as text and become BigInt only after the query, so large sums don't lose digits
 * as JavaScript numbers. The partner is null when neither the line nor the voucher gives one.
 */
interface Row extends Record<string, unknown> {
  id: string
  day: Day
  reversesId: string | null
  advances: { accountId: string; partnerId: string | null; amount: string }[]
  income: string
  tax: string
}

export async function earnedAdvances(db: Db, accounts: TradeAccounts, end: Day): Promise<EarnedAdvance[]> {
  if (accounts.advances.length === 0) return []
  // The condition refers to the alias line, so every query that uses it has to give
  // journal_entry_lines that name.
  const isAdvance = sql`line.account_id = any(${sql.param(accounts.advances)}::uuid[])`
  // Who names a customer on one line of a voucher alone means it for the others too.
  const { rows } = await db.execute<Row>(sql`${plannedAnew}
    select id, day, "reversesId", income, tax, (
        select json_agg(part) from (
          select line.account_id as "accountId", coalesce(line.partner_id, voucher.partner) as "partnerId",
            sum(line.credit - line.debit)::text as amount
          from journal_entry_lines line where line.entry_id = voucher.id and ${isAdvance} group by 1, 2
        ) part
      ) as advances
    from (
      select entry.id, entry.entry_date as day, entry.reverses_entry_id as "reversesId",
        ${solePartner} as partner,
        ${advanceOf(accounts)} as advance, ${incomeOf(accounts)}::text as income, ${worth(accounts)}
      from journal_entries entry join journal_entry_lines line on line.entry_id = entry.id
      where entry.status = 'posted' and entry.voucher_type = 'general' and entry.entry_date <= ${end}
        and entry.id in (select entry_id from journal_entry_lines line where ${isAdvance})
      group by entry.workspace_id, entry.id having ${isDeal(accounts)}
    ) voucher where advance <> 0 order by day, id`)
  return earnedOfAdvances(
    rows.map(({ advances, income, tax, ...row }) => ({
      ...row,
      advances: advances.map((advance) => ({ ...advance, amount: BigInt(advance.amount) })),
      income: BigInt(income),
      tax: BigInt(tax),
    })),
  )
}
