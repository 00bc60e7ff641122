import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import type { DuplicateVouchers } from '#domain/period-end/api.ts'
import type { Db } from '../core/database/database.ts'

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
      select entry.id, entry.entry_number, entry.entry_date, entry.description, entry.total_debit,
        entry.origin_id, entry.bank_transaction_id, reversal.id is not null as is_reversed
      from journal_entries entry
      left join journal_entries reversal
        on reversal.workspace_id = entry.workspace_id and reversal.reverses_entry_id = entry.id
      where entry.id = any(array(select unnest(ids) from alike)) and reversal.status is distinct from 'posted'
    ), content as materialized (
      select entry_id, array_agg((account_id, debit, credit)::text order by account_id, debit, credit) as lines
      from journal_entry_lines where entry_id = any(array(select id from candidate)) group by entry_id
    )
    select count(*) over ()::int as groups, sum(count(*)) over ()::int as vouchers,
      entry_date as date, description, total_debit, count(*)::int as voucher_count,
      array_agg(id order by entry_number) as entry_ids, array_agg(entry_number order by entry_number) as entry_numbers,
      coalesce(array_agg(id) filter (where is_reversed), '{}') as reversed_entry_ids
    from candidate join content on content.entry_id = candidate.id
    group by entry_date, description, total_debit, lines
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
