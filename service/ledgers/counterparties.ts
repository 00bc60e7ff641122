import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { Cents } from '#domain/money.ts'
import type { Db } from '../core/database.ts'
import { family } from './lines.ts'

export interface CounterpartySum {
  name: string
  debit: Cents
  credit: Cents
  vouchers: number
  /** The newest of them. */
  entryIds: string[]
}

interface Row extends Record<string, unknown>, Omit<CounterpartySum, 'debit' | 'credit'> {
  debit: string
  credit: string
}

const mostVouchers = 20

/**
 * What each customer or supplier moved on an account with those below it up to a day, the largest balance first. A line
 * that names none belongs to the sub-account that it stands on, for many companies keep one for each customer.
 */
export async function sumsByCounterparty(db: Db, code: string, end: Day): Promise<CounterpartySum[]> {
  const { rows } = await db.execute<Row>(sql`
    with moved as materialized (
      select line.account_id, line.partner_id, line.kind = 'opening' as is_opening, line.entry_id, max(line.day) as day,
        sum(line.debit) as debit, sum(line.credit) as credit
      from ledger_lines line where line.account_id = ${family(code)} and line.day <= ${end}
      group by 1, 2, 3, 4
    ), named as (
      select case
          when partner.name is not null then partner.name
          when account.code <> ${code} then account.name
          when moved.is_opening then '期初余额'
          else '未指定往来单位'
        end as name, moved.*
      from moved
      join accounts account on account.id = moved.account_id
      left join partners partner on partner.id = moved.partner_id
    )
    select name, sum(debit) as debit, sum(credit) as credit, count(distinct entry_id)::int as vouchers,
      (array_remove(array_agg(entry_id order by day desc), null))[1:${mostVouchers}::int] as "entryIds"
    from named group by name order by abs(sum(debit - credit)) desc, name`)
  return rows.map((row) => ({ ...row, debit: BigInt(row.debit), credit: BigInt(row.credit) }))
}

/** How many vouchers have lines on each of these accounts up to a day. */
export async function voucherCounts(db: Db, accountIds: readonly string[], end: Day): Promise<Map<string, number>> {
  if (accountIds.length === 0) return new Map()
  const { rows } = await db.execute<{ id: string; count: number }>(sql`
    select account_id as id, count(distinct entry_id)::int as count from posted_lines
    where account_id = any(${sql.param([...accountIds])}) and day <= ${end} group by 1`)
  return new Map(rows.map(({ id, count }) => [id, count]))
}
