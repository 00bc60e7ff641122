import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import type { DuplicateVouchers } from '#domain/period-end/api.ts'
import type { Db } from '../core/database.ts'

export interface Duplicates {
  groups: number
  vouchers: number
  /** The newest of them. */
  shown: DuplicateVouchers[]
}

interface Row extends Record<string, unknown>, DuplicateVouchers {
  groups: number
  vouchers: number
}

/**
 * Posted vouchers that say the same, newest first. Those of different records or bank lines only look alike, and what
 * has been taken back is done with.
 */
export async function duplicateVouchers(db: Db, start: Day, end: Day, most: number): Promise<Duplicates> {
  const { rows } = await db.execute<Row>(sql`
    with alike as materialized (
      select array_agg(id) as ids from journal_entries
      where status = 'posted' and voucher_type = 'general' and entry_date between ${start} and ${end}
      group by entry_date, description, total_debit having count(*) > 1
    ), candidate as materialized (
      select entry.workspace_id, entry.id, entry.entry_number, entry.entry_date, entry.description, entry.total_debit,
        entry.origin_id, entry.bank_transaction_id, reversal.id is not null as is_reversed
      from alike cross join unnest(alike.ids) member
      join journal_entries entry on entry.id = member
      left join journal_entries reversal
        on reversal.workspace_id = entry.workspace_id and reversal.reverses_entry_id = entry.id
      where reversal.status is distinct from 'posted'
    ), told as (
      select candidate.*, (
        select string_agg(line.account_id || ' ' || line.debit || ' ' || line.credit, ','
          order by line.account_id, line.debit, line.credit)
        from journal_entry_lines line
        where line.workspace_id = candidate.workspace_id and line.entry_id = candidate.id
      ) as lines
      from candidate
    )
    select count(*) over ()::int as groups, sum(count(*)) over ()::int as vouchers, entry_date as date, description, total_debit, count(*)::int as voucher_count,
      array_agg(id order by entry_number) as entry_ids, array_agg(entry_number order by entry_number) as entry_numbers,
      coalesce(array_agg(id) filter (where is_reversed), '{}') as reversed_entry_ids
    from told group by entry_date, description, total_debit, lines
    having count(*) > greatest(count(origin_id), count(bank_transaction_id), 1)
    order by entry_date desc, min(entry_number) limit ${most}`)
  const [first] = rows
  return {
    groups: first?.groups ?? 0,
    vouchers: first?.vouchers ?? 0,
    shown: rows.map(({ groups: _, vouchers: __, ...group }) => ({
      ...group,
      total_debit: toDecimal(BigInt(group.total_debit)),
    })),
  }
}
