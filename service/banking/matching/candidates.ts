/*
 * Finds vouchers for a bank line in two ways. One lists those with an open movement on the bank
 * account, ranked by how well they fit the chosen line, for a person to pick from. The other looks
 * for a single unposted voucher that seems to book the same payment already. Both leave the
 * comparing to SQL, and neither changes anything.
 */
import { type SQL, sql } from 'drizzle-orm'
import type { MatchCandidate, reconciliationMatchesApi, WaitingVoucher } from '#domain/banking/matching/api.ts'
import { toDecimal } from '#domain/money.ts'
import type { Db } from '../../core/database/database.ts'
import { contains } from '../../core/database/matching.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { wageWords } from '../lines/payroll-candidates.ts'

type Wanted = CallOf<typeof reconciliationMatchesApi.candidates>['query']

interface Row extends Record<string, unknown>, Omit<MatchCandidate, 'is_likely'> {
  /**
   * The same number on each row, counted before the limit cuts the list.
   */
  total: number
  /**
   * Days between the line and the voucher, or null if no line is chosen or the voucher does not
   * fit it.
   */
  apart: number | null
}

/** Wages are booked for everybody at once, and paid to each by a line of its own. */
const isShareOfWages = sql`(line.amount < movement.amount and entry.origin_type = 'income_posting'
  and line.description ~* ${wageWords})`
/** Further apart, an equal amount says little. */
const likelyDays = 45

/** What fits the chosen line comes first, the nearest day before the others. */
export async function findCandidates(
  db: Db,
  { bank_account_id: account, bank_transaction_id: line, search, limit }: Wanted,
): Promise<{ entries: MatchCandidate[]; total: number }> {
  // The left join keeps movements that do not fit the line, with a null distance that sorts them
  // last. Without a chosen line every distance is null and the date decides. Grouping makes one
  // row of a voucher with several open movements, and min takes the distance from those that fit.
  const { rows } = await db.execute<Row>(sql`
    select entry.id, entry_number, entry_date, entry.description, total_debit, total_credit,
      count(*) over ()::int as total, apart
    from (
      select entry_id, min(abs(line.transaction_date - entry.entry_date)) as apart
      from open_bank_movements movement
      join journal_entries entry on entry.id = movement.entry_id
      left join bank_transactions line on line.id = ${line ?? null} and line.bank_account_id = movement.bank_account_id
        and line.transaction_type = movement.transaction_type and (line.amount = movement.amount or ${isShareOfWages})
      where movement.bank_account_id = ${account}
      group by entry_id
    ) open
    join journal_entries entry on entry.id = open.entry_id
    where ${search ? searchFor(search) : sql`true`}
    order by apart nulls last, entry_date desc, entry_number desc limit ${limit}`)
  // A raw query skips Drizzle's column mapping, so the sums are turned into decimal text here. The
  // total and the distance serve the ranking and stay out of the entries.
  const entries = rows.map(({ total: _, apart, total_debit, total_credit, ...voucher }) => ({
    ...voucher,
    is_likely: apart !== null && apart <= likelyDays,
    total_debit: toDecimal(BigInt(total_debit)),
    total_credit: toDecimal(BigInt(total_credit)),
  }))
  // The count comes with the rows, so no rows means no count, hence the zero.
  return { entries, total: rows[0]?.total ?? 0 }
}

/** Somebody may be booking the same payment by hand. */
export async function findWaiting(db: Db, lineId: string): Promise<WaitingVoucher | undefined> {
  // The voucher must have the line's day and move its amount on the account's present or an
  // earlier ledger account. A credit at the bank has to be a debit in the books. One of debit and
  // credit is zero, so their sum is the amount: a bank account in the functional currency compares
  // the booked sums, another one those in the transaction currency, and if neither currency fits
  // the case gives null and the voucher drops out. A voucher begun from this very line goes before
  // others.
  const { rows } = await db.execute<WaitingVoucher & Record<string, unknown>>(sql`
    select entry.id, entry.entry_number, entry.entry_date, entry.description
    from bank_transactions line
    join workspaces company on company.id = line.workspace_id
    join bank_accounts bank on bank.workspace_id = line.workspace_id and bank.id = line.bank_account_id
    join journal_entries entry on entry.workspace_id = line.workspace_id and entry.entry_date = line.transaction_date
      and entry.status not in ('posted', 'voided') and entry.reverses_entry_id is null
    join journal_entry_lines moved on moved.workspace_id = entry.workspace_id and moved.entry_id = entry.id
      and moved.account_id = any(bank.ledger_account_id || bank.earlier_ledger_account_ids)
      and (moved.debit > 0) = (line.transaction_type = 'credit')
    where line.id = ${lineId} and line.amount = case
      when bank.currency = company.jurisdiction_profile ->> 'functional_currency' then moved.debit + moved.credit
      when bank.currency = moved.transaction_currency then moved.transaction_debit + moved.transaction_credit end
    order by entry.bank_transaction_id = line.id desc nulls last, entry.entry_number limit 1`)
  return rows[0]
}

/**
 * A hit in either the description or the number is enough. A percent sign in the text counts as
 * itself.
 */
const searchFor = (text: string): SQL =>
  sql`(${contains(sql`entry.description`, text)} or ${contains(sql`entry_number`, text)})`
