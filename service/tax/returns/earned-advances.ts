import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { type AdvanceVoucher, type EarnedAdvance, earnedOfAdvances } from '#domain/tax/advances.ts'
import type { Db } from '../../core/database/database.ts'
import { plannedAnew } from '../../core/database/query-plans.ts'
import { advanceOf, incomeOf, isDeal, type TradeAccounts, worth } from '../deals.ts'

type Row = Omit<AdvanceVoucher, 'advance' | 'income' | 'tax'> & Record<'advance' | 'income' | 'tax', string>

export async function earnedAdvances(db: Db, accounts: TradeAccounts, end: Day): Promise<EarnedAdvance[]> {
  if (accounts.advances.length === 0) return []
  const isAdvance = sql`line.account_id = any(${sql.param(accounts.advances)}::uuid[])`
  const { rows } = await db.execute<Row & Record<string, unknown>>(sql`${plannedAnew}
    select * from (
      select entry.id, entry.entry_date as day, entry.reverses_entry_id as "reversesId",
        (array_agg(line.account_id) filter (where ${isAdvance}))[1] as "accountId",
        (array_agg(line.partner_id) filter (where line.partner_id is not null))[1] as "partnerId",
        ${advanceOf(accounts)}::text as advance, ${incomeOf(accounts)}::text as income, ${worth(accounts)}
      from journal_entries entry join journal_entry_lines line on line.entry_id = entry.id
      where entry.status = 'posted' and entry.voucher_type = 'general' and entry.entry_date <= ${end}
        and entry.id in (select entry_id from journal_entry_lines line where ${isAdvance})
      group by entry.workspace_id, entry.id having ${isDeal(accounts)}
    ) voucher where advance <> '0' order by day, id`)
  return earnedOfAdvances(
    rows.map(({ advance, income, tax, ...row }) => ({
      ...row,
      advance: BigInt(advance),
      income: BigInt(income),
      tax: BigInt(tax),
    })),
  )
}
