import { sql } from 'drizzle-orm'
import type { AccountBalance, ReportAccountType } from '#domain/ledgers/api.ts'
import { toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database.ts'

export interface BalanceRange {
  start_date?: string | undefined
  end_date?: string | undefined
  account_type?: ReportAccountType | undefined
}

interface Sum extends Record<string, unknown> {
  id: string
  code: string
  name: string
  type: ReportAccountType
  is_debit: boolean
  debit: string
  credit: string
  closing: string
}

/** Reports know revenue and expense where the chart knows profit and loss accounts and cost accounts. */
const reportType = sql`case
  when a.account_type = 'cost' then 'expense'
  when a.account_type <> 'profit_loss' then a.account_type
  when a.balance_direction = 'credit' then 'revenue'
  else 'expense' end`

/**
 * What moved in the range and what each account holds at its end, from posted vouchers alone. Lines are summed before
 * the accounts are joined: there are thousands of lines to one account.
 */
export const balancesQuery = ({ start_date, end_date, account_type }: BalanceRange) => sql`
  select a.id, a.code, a.name, ${reportType} as type, a.balance_direction = 'debit' as is_debit,
    moved.debit, moved.credit, moved.closing
  from (
    select line.account_id,
      coalesce(sum(line.debit) filter (where entry.entry_date >= ${start_date ?? '0001-01-01'}::date), 0) as debit,
      coalesce(sum(line.credit) filter (where entry.entry_date >= ${start_date ?? '0001-01-01'}::date), 0) as credit,
      sum(line.debit - line.credit) as closing
    from journal_entry_lines line
    join journal_entries entry on entry.workspace_id = line.workspace_id and entry.id = line.entry_id
    where entry.status = 'posted' and entry.entry_date <= ${end_date ?? '9999-12-31'}::date
    group by line.account_id
  ) moved
  join accounts a on a.id = moved.account_id
  where ${account_type ? sql`${reportType} = ${account_type}` : sql`true`}
  order by a.code`

export async function accountBalances(db: Db, range: BalanceRange): Promise<AccountBalance[]> {
  const { rows } = await db.execute<Sum>(balancesQuery(range))
  return rows.map((row) => ({
    account_id: row.id,
    account_code: row.code,
    account_name: row.name,
    account_type: row.type,
    total_debit: toDecimal(BigInt(row.debit)),
    total_credit: toDecimal(BigInt(row.credit)),
    balance: toDecimal(BigInt(row.closing) * (row.is_debit ? 1n : -1n)),
  }))
}
