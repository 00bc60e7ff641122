import { sql } from 'drizzle-orm'
import { codePattern, PartRoles } from '#domain/bookkeeping/chart-roles.ts'
import { accounts, isLeaf } from '../../bookkeeping/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { plainName } from '../../dimensions/tables.ts'
import { type InvoiceRow, standingVouchers } from './read-invoices.ts'

type Kind = 'receivables' | 'payables' | 'costs' | 'revenue'

/** Where the last invoice of the same partner was booked, as somebody may have corrected it. */
export type LastAccountOf = (invoice: InvoiceRow, kind: Kind) => string | undefined

/*
 * The first account below another one takes over what all partners have there. It may be that of a single customer, or
 * of wages, and then says nothing of the others.
 */
const isSomebodyElses = sql`exists (
  select from partners other where other.id <> invoice.partner_id
    and strpos(${plainName(sql`other.name`)}, ${plainName(sql`accounts.name`)}) > 0)`

export async function lastAccounts(db: Db, invoices: readonly InvoiceRow[]): Promise<LastAccountOf> {
  const partners = invoices.flatMap(({ partnerId }) => partnerId ?? [])
  const { rows } = await db.execute<{ partner: string; kind: Kind; account: string }>(sql`
    select distinct on (invoice.partner_id, kind) invoice.partner_id as partner, kind, accounts.id as account
    from business_vat_invoices invoice join ${standingVouchers} on link.invoice_id = invoice.id
    join journal_entry_lines line on line.entry_id = entry.id
    join ${accounts} on accounts.id = line.account_id and accounts.is_active and ${isLeaf}
    cross join lateral (select case
      when invoice.direction = 'output' and accounts.code ~ ${codePattern('receivables')} then 'receivables'
      when invoice.direction = 'output' and accounts.code ~ ${codePattern('revenue')} then 'revenue'
      when invoice.direction = 'input' and accounts.code ~ ${codePattern('payables')} then 'payables'
      when invoice.direction = 'input' and line.debit > 0 and accounts.account_type <> 'liability'
        and accounts.name !~ ${PartRoles.staffCosts.name.source} then 'costs'
      end as kind) as told
    where invoice.partner_id = any(${sql.param(partners)}::uuid[]) and invoice.amount_incl_tax > 0
      and kind is not null and (kind in ('costs', 'revenue') or not ${isSomebodyElses})
    order by invoice.partner_id, kind, entry.created_at desc, line.debit desc`)
  const known = new Map(rows.map(({ partner, kind, account }) => [`${partner} ${kind}`, account]))
  return ({ partnerId }, kind) => known.get(`${partnerId} ${kind}`)
}
