import { sql } from 'drizzle-orm'
import { codePattern, MoneyRoles } from '#domain/bookkeeping/chart-roles.ts'
import { addMonths, firstOfMonth } from '#domain/dates.ts'
import type { Cents } from '#domain/money.ts'
import type { Db } from '../../core/database/database.ts'

interface BookedPayment extends Record<string, unknown> {
  id: string
  number: string
  day: string
}

/**
 * The voucher by which somebody has booked the payment of a month's tax already, as from the bank's line: it pays exactly
 * this amount from the account on which the tax stands, and no other tax, after the month was over.
 */
export async function findBookedPayment(
  db: Db,
  { period, unpaid }: { period: string; unpaid: Cents },
  accountId: string | undefined,
): Promise<BookedPayment | undefined> {
  if (!accountId) return undefined
  const due = firstOfMonth(addMonths(`${period}-01`, 1))
  const { rows } = await db.execute<BookedPayment>(sql`
    select entry.id, entry.entry_number as number, entry.entry_date::text as day
    from journal_entry_lines paid join journal_entries entry on entry.id = paid.entry_id
    where paid.account_id = ${accountId} and paid.debit = ${unpaid}
      and entry.status = 'posted' and entry.entry_date >= ${due}
      and entry.origin_id is null and entry.reverses_entry_id is null
      and not exists (select from journal_entries reversal where reversal.reverses_entry_id = entry.id)
      and not exists (select from income_postings posting where posting.entry_id = entry.id)
      and not exists (
        select from journal_entry_lines other join accounts account on account.id = other.account_id
        where other.entry_id = entry.id and other.line_order <> paid.line_order and account.code ~ ${codePattern('taxes')})
      and exists (
        select from journal_entry_lines bank join accounts account on account.id = bank.account_id
        where bank.entry_id = entry.id and bank.credit > 0 and account.code ~ ${codePattern(...MoneyRoles)})
    order by entry.entry_date, entry.id limit 1 for update of entry`)
  return rows[0]
}
