import { and, eq, inArray, sql } from 'drizzle-orm'
import { isTaxDeductible } from '#domain/banking/invoices/invoice.ts'
import { codePattern } from '#domain/bookkeeping/chart-roles.ts'
import type { Cents } from '#domain/money.ts'
import { accounts, isLeaf } from '../../bookkeeping/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import { workspaces } from '../../core/tables.ts'
import { businessVatInvoices as invoices, invoiceVoucherLinks } from '../tables.ts'
import { standingVouchers } from './read-invoices.ts'

interface Debt extends Record<string, unknown> {
  number: string
  accountId: string
  partnerId: string | null
}

export interface KnownPurchase {
  id: string
  total: Cents
  /** The part of it that lowers the company's own tax. */
  deductible: Cents
  /** Where a voucher owes its money already. Whoever pays it then pays that debt, or its cost would count twice. */
  debt: Debt | undefined
}

/**
 * What the register knows of purchase invoices that somebody has paid for the company, by number. They are locked until
 * they are linked, so whoever asks holds the numbers of the voucher's month before, as those do who book invoices.
 */
export async function knownPurchases(db: Db, numbers: readonly string[]): Promise<Map<string, KnownPurchase>> {
  if (numbers.length === 0) return new Map()
  const [company] = await db.select({ taxpayer: workspaces.taxpayerType }).from(workspaces)
  const known = await db
    .select()
    .from(invoices)
    .where(
      and(
        eq(invoices.direction, 'input'),
        eq(invoices.status, 'normal'),
        eq(invoices.invoiceCode, ''),
        inArray(invoices.invoiceNumber, [...numbers]),
      ),
    )
    .orderBy(invoices.id)
    .for('update')
  const { rows } = await db.execute<Debt>(sql`
    select distinct on (invoice.id) invoice.invoice_number as number, line.account_id as "accountId",
      line.partner_id as "partnerId"
    from business_vat_invoices invoice join ${standingVouchers} on link.invoice_id = invoice.id
    join journal_entry_lines line on line.entry_id = entry.id and line.credit > 0
    join ${accounts} on accounts.id = line.account_id and accounts.is_active and ${isLeaf}
      and accounts.account_type = 'liability' and accounts.code !~ ${codePattern('taxes')}
    where invoice.id = any(${sql.param(known.map(({ id }) => id))}::uuid[])
    order by invoice.id, entry.created_at desc, line.credit desc`)
  const debts = new Map(rows.map((debt) => [debt.number, debt]))
  return new Map(
    known.map(({ id, invoiceNumber, invoiceType, amountInclTax, taxAmount }) => [
      invoiceNumber,
      {
        id,
        total: amountInclTax,
        deductible: isTaxDeductible(invoiceType, company?.taxpayer) ? taxAmount : 0n,
        debt: debts.get(invoiceNumber),
      },
    ]),
  )
}

/** With that the register shows them as booked by the voucher, and paid as far as it pays. */
export const linkPurchases = (
  db: Db,
  { workspaceId, entryId, invoiceIds, now }: { workspaceId: string; entryId: string; invoiceIds: string[]; now: Date },
) =>
  insertRows(
    db,
    invoiceVoucherLinks,
    invoiceIds.map((invoiceId) => ({ workspaceId, invoiceId, entryId, createdAt: now })),
  )
