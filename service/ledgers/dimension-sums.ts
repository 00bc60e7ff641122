import { sql } from 'drizzle-orm'
import type { Dimension } from '#domain/dimensions/api.ts'
import type { Cents } from '#domain/money.ts'
import type { Db } from '../core/database.ts'
import { firstDay, lastDay, type Range } from './balances.ts'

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

/**
 * What each department, project or partner moved on an account with those below it. Transfers of profit are nobody's
 * revenue or expense, so they stay out there.
 */
export async function sumsByDimension(
  db: Db,
  accountId: string,
  dimension: Dimension,
  { start = firstDay, end = lastDay }: Range,
): Promise<DimensionSum[]> {
  const { table, column } = dimensionColumns[dimension]
  const { rows } = await db.execute<Row>(sql`
    select item.id, item.name, sums.debit, sums.credit, sums.lines
    from (
      select line.${column} as item_id, sum(line.debit) as debit, sum(line.credit) as credit, count(*)::int as lines
      from accounts asked
      join accounts account on account.code = asked.code or account.code like asked.code || '.%'
      join ledger_lines line on line.account_id = account.id
      where asked.id = ${accountId} and line.day between ${start} and ${end} and line.kind <> 'opening'
        and not (line.kind = 'closing' and account.account_type = 'profit_loss')
      group by line.${column}
    ) sums
    left join ${table} item on item.id = sums.item_id
    order by item.code nulls last`)
  return rows.map((row) => ({ ...row, debit: BigInt(row.debit), credit: BigInt(row.credit) }))
}
