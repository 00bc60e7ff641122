import { type SQL, sql } from 'drizzle-orm'
import type { Db } from '../core/database/database.ts'

export type DocumentKind = 'journal_entry' | 'vat_invoice' | 'bank_transaction'

export interface DocumentFacts {
  /** In whole cents; below zero for a red invoice. */
  amount: bigint
  currency: string
  /** Null where it isn't known, or where a voucher is about several. */
  counterparty: string | null
  /** Whether it counts: not yet, now, or no more. */
  state: 'pending' | 'valid' | 'void'
}

const tables = {
  journal_entry: sql.identifier('journal_entries'),
  vat_invoice: sql.identifier('business_vat_invoices'),
  bank_transaction: sql.identifier('bank_transactions'),
}

const facts: Record<DocumentKind, SQL> = {
  journal_entry: sql`total_debit as amount,
    (select jurisdiction_profile ->> 'functional_currency' from workspaces where id = document.workspace_id) as currency,
    (select case count(distinct partner.id) when 1 then min(partner.name) end
      from journal_entry_lines line join partners partner on partner.id = line.partner_id
      where line.entry_id = document.id) as counterparty,
    case when status = 'voided' or is_taken_back(document.id) then 'void'
      when status = 'posted' then 'valid' else 'pending' end as state`,
  vat_invoice: sql`amount_incl_tax as amount, 'CNY' as currency,
    case direction when 'output' then buyer_name else seller_name end as counterparty,
    case status when 'normal' then 'valid' else 'void' end as state`,
  bank_transaction: sql`amount, currency, counterparty,
    case status when 'ignored' then 'void' else 'valid' end as state`,
}

interface Row extends Record<string, unknown>, Omit<DocumentFacts, 'amount'> {
  id: string
  amount: string
}

/**
 * What other areas may know of vouchers, invoices and bank lines, by their ids; what doesn't exist is missing. Held, they
 * stay as they are until the transaction ends.
 */
export async function documentFacts(
  db: Db,
  kind: DocumentKind,
  ids: readonly string[],
  { isHeld = false } = {},
): Promise<Map<string, DocumentFacts>> {
  const these = sql`${tables[kind]} document where id = any(${sql.param(ids)}::uuid[])`
  // Apart, since what stands beside a row is read as it was before the wait for it.
  if (isHeld) await db.execute(sql`select id from ${these} order by id for update`)
  const { rows } = await db.execute<Row>(sql`select id, ${facts[kind]} from ${these}`)
  return new Map(rows.map(({ id, amount, ...others }) => [id, { ...others, amount: BigInt(amount) }]))
}
