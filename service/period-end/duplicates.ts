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
 * has been taken back is done with. Each looks up its own lines and reversal: whatever the database expects of their
 * number, it then compares no voucher with all others.
 */
export async function duplicateVouchers(db: Db, start: Day, end: Day, most: number): Promise<Duplicates> {
  const { rows } = await db.execute<Row>(sql`
    with alike as materialized (
      select id from (
        select id, count(*) over (partition by entry_date, total_debit, description) as count from journal_entries
        where status = 'posted' and voucher_type = 'general' and entry_date between ${start} and ${end}
      ) entry where count > 1
    ), candidate as materialized (
      select entry.*, array(
        select (account_id, debit, credit)::text from journal_entry_lines line
        where line.workspace_id = entry.workspace_id and line.entry_id = entry.id order by account_id, debit, credit
      ) as lines
      from (
        select *, (
          select reversal.status from journal_entries reversal
          where reversal.workspace_id = entry.workspace_id and reversal.reverses_entry_id = entry.id
        ) as reversal
        from journal_entries entry where id = any(array(select id from alike))
      ) entry
      where reversal is distinct from 'posted'
    )
    select count(*) over ()::int as groups, sum(count(*)) over ()::int as vouchers,
      entry_date as date, description, total_debit, count(*)::int as voucher_count,
      array_agg(id order by entry_number) as entry_ids, array_agg(entry_number order by entry_number) as entry_numbers,
      coalesce(array_agg(id) filter (where reversal is not null), '{}') as reversed_entry_ids
    from candidate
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
