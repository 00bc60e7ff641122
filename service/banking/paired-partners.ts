import { inArray, sql } from 'drizzle-orm'
import type { Db } from '../core/database/database.ts'
import { partnerFor } from '../dimensions/index.ts'
import { debts, roles } from './name-partners.ts'
import { bankTransactions } from './tables.ts'

interface OpenDebt extends Record<string, unknown> {
  entryId: string
  line: number
  kind: string
  /** Of the invoices that the voucher books or pays. */
  partners: string[]
  /** Whether these invoices are all that it stands for, but for a difference in rates; the rest may be another's. */
  isWhole: boolean
  /** As the bank tells them; empty where it names nobody. */
  payers: string[]
}

/**
 * Its reversal names whom the voucher named then, so from there on both stay as they are. So does what a closed period tells
 * of its debts.
 */
const isFree = sql`not exists (select from journal_entries reversal
    where reversal.workspace_id = line.workspace_id and reversal.reverses_entry_id = line.entry_id)
  and not exists (select from journal_entries own
    join accounting_periods period on own.entry_date between period.start_date and period.end_date
    where own.id = line.entry_id and period.status in ('closed', 'locked'))`

/**
 * A voucher that was posted without a customer or supplier learns it from the invoices and bank lines that it is paired
 * with, and forgets it with them. Where they name several, it stays open.
 */
export async function namePairedPartners(db: Db, entryIds: readonly string[]): Promise<void> {
  if (entryIds.length === 0) return
  const vouchers = sql`any(${sql.param([...new Set(entryIds)])}::uuid[])`
  await db.execute(sql`update journal_entry_lines line set partner_id = null, partner_from_pair = false
    where line.entry_id = ${vouchers} and line.partner_from_pair and ${isFree}`)
  // Where a company keeps an account for each customer, that tells them apart already.
  const { rows } = await db.execute<OpenDebt>(sql`
    select line.entry_id as "entryId", line.line_order as line, left(account.code, 4) as kind,
      coalesce(invoiced.partners, '{}') as partners,
      coalesce(invoiced.amount, 0) * 20 >= (line.debit + line.credit) * 19 as "isWhole",
      array(
        select distinct coalesce(trim(counterparty), '') from bank_transactions
        where matched_journal_entry_id = line.entry_id
      ) as payers
    from journal_entry_lines line
    join journal_entries entry on entry.id = line.entry_id and entry.status = 'posted' and entry.reverses_entry_id is null
    join accounts account on account.id = line.account_id
    cross join lateral (
      select array_agg(distinct invoice.partner_id) filter (where invoice.partner_id is not null) as partners,
        abs(sum(invoice.amount_incl_tax)) as amount
      from business_vat_invoices invoice where invoice.id in (
        select invoice_id from invoice_entry_links where entry_id = line.entry_id
        union all
        select payment.invoice_id from invoice_payments payment
        join bank_transactions paid on paid.id = payment.bank_transaction_id
        where paid.matched_journal_entry_id = line.entry_id
      )
    ) invoiced
    where line.entry_id = ${vouchers} and line.partner_id is null and ${isFree}
      and left(account.code, 4) = any(${sql.param(roles.flatMap((role) => debts[role]))}::text[])
      and (length(account.code) = 4 or exists (select from journal_entry_lines other
        where other.account_id = account.id and other.partner_id is not null))`)
  const found = []
  for (const debt of rows) {
    const partner = await partnerOf(db, debt)
    if (partner) found.push({ entry: debt.entryId, line: debt.line, partner })
  }
  await db.execute(sql`update journal_entry_lines line set partner_id = found.partner, partner_from_pair = true
    from json_to_recordset(${JSON.stringify(found)}::json) found(entry uuid, line int, partner uuid)
    where line.entry_id = found.entry and line.line_order = found.line`)
}

async function partnerOf(db: Db, { kind, partners, isWhole, payers }: OpenDebt): Promise<string | undefined> {
  const isOfOne = isWhole || payers.length === 1
  if (partners.length > 0) return partners.length === 1 && isOfOne ? partners[0] : undefined
  const [name] = payers
  const role = roles.find((role) => debts[role].some((code) => code === kind))
  return name && payers.length === 1 && role ? partnerFor(db, { name, role }) : undefined
}

export async function namePartnersOfLines(db: Db, lineIds: string[]): Promise<void> {
  const lines = await db
    .select({ entryId: bankTransactions.matchedJournalEntryId })
    .from(bankTransactions)
    .where(inArray(bankTransactions.id, lineIds))
  await namePairedPartners(
    db,
    lines.flatMap(({ entryId }) => entryId ?? []),
  )
}
