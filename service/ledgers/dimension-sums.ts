import { type SQL, sql } from 'drizzle-orm'
import type { AccountType } from '#domain/bookkeeping/accounts.ts'
import type { Dimension } from '#domain/dimensions/api.ts'
import type { Cents } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { plannedAnew } from '../core/database/query-plans.ts'
import { firstDay, lastDay, type Range } from './balances.ts'
import { family } from './lines.ts'

export const dimensionColumns = {
  department: { table: sql.raw('departments'), column: sql.raw('department_id') },
  project: { table: sql.raw('projects'), column: sql.raw('project_id') },
  partner: { table: sql.raw('partners'), column: sql.raw('partner_id') },
} as const

export interface DimensionSum {
  /** Null for the lines that name none, which come last. */
  id: string | null
  name: string | null
  debit: Cents
  credit: Cents
  lines: number
}

type Row = Record<'debit' | 'credit', string> & Pick<DimensionSum, 'id' | 'name' | 'lines'>

export type BookedAccount = { code: string; type: AccountType }

/** Lines of an account with those below it. Transfers of profit are nobody's revenue or expense, so they stay out. */
export const movementsOf = ({ code, type }: BookedAccount): SQL =>
  sql`account_id = ${family(code)} ${type === 'profit_loss' ? sql`and kind <> 'closing'` : sql``}`

/** What each department, project or partner moved on an account with those below it. */
export async function sumsByDimension(
  db: Db,
  account: BookedAccount,
  dimension: Dimension,
  { start = firstDay, end = lastDay }: Range,
): Promise<DimensionSum[]> {
  const { table, column } = dimensionColumns[dimension]
  const { rows } = await db.execute<Row>(sql`
    select ${plannedAnew} item.id, item.name, sums.debit, sums.credit, sums.lines
    from (
      select line.${column} as item_id, sum(line.debit) as debit, sum(line.credit) as credit, count(*)::int as lines
      from posted_lines line
      where line.day between ${start} and ${end} and ${movementsOf(account)}
      group by line.${column}
    ) sums
    left join ${table} item on item.id = sums.item_id
    order by item.code nulls last`)
  return rows.map((row) => ({ ...row, debit: BigInt(row.debit), credit: BigInt(row.credit) }))
}
