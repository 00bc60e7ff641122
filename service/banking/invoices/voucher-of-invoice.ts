import { sql } from 'drizzle-orm'
import { isTaxDeductible } from '#domain/banking/invoices/invoice.ts'
import type { Day } from '#domain/dates.ts'
import { type Cents, sidesOf, toDecimal } from '#domain/money.ts'
import { accountFor, draftAccountFor, type Voucher } from '../../bookkeeping/index.ts'
import { accounts, isLeaf } from '../../bookkeeping/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { workspaces } from '../../core/tables.ts'
import { type InvoiceRow, identifierOf, standingVouchers } from './read-invoices.ts'

/** What an invoice says as a voucher. */
export async function voucherOfInvoice(
  db: Db,
  invoice: InvoiceRow,
  date: Day,
  costAccounts: ReadonlyMap<string, string>,
): Promise<Voucher> {
  const { direction, buyerName, sellerName, attachmentUrl } = invoice
  const isRed = invoice.amountInclTax < 0n
  const deal = direction === 'output' ? `向${buyerName}销售` : `向${sellerName}采购`
  const amounts = direction === 'output' ? await saleOf(db, invoice) : await purchaseOf(db, invoice, costAccounts)
  return {
    date,
    description: `${isRed ? '冲红：' : ''}${deal}，发票 ${identifierOf(invoice)}`,
    lines: amounts.filter(([, amount]) => amount !== 0n).map(lineOf),
    attachment_count: 1,
    attachment_urls: attachmentUrl ? [attachmentUrl] : [],
    invoice_id: invoice.id,
  }
}

/** Debit above zero. The amounts of a red invoice are below it, so that each line changes its side by itself. */
type AccountAmount = [accountId: string, amount: Cents]

function lineOf([accountId, amount]: AccountAmount) {
  const { debit, credit } = sidesOf(amount)
  return { account_id: accountId, debit: debit ? toDecimal(debit) : '', credit: credit ? toDecimal(credit) : '' }
}

async function saleOf(db: Db, { amountInclTax, amountExclTax, taxAmount }: InvoiceRow): Promise<AccountAmount[]> {
  return [
    [(await accountFor(db, 'receivables')).id, amountInclTax],
    [(await accountFor(db, 'revenue')).id, -amountExclTax],
    [(await accountFor(db, 'outputTax', '应交增值税')).id, -taxAmount],
  ]
}

async function purchaseOf(
  db: Db,
  { amountInclTax, taxAmount, invoiceType, partnerId, sellerName, remarks }: InvoiceRow,
  costAccounts: ReadonlyMap<string, string>,
): Promise<AccountAmount[]> {
  const [company] = await db.select({ taxpayer: workspaces.taxpayerType }).from(workspaces)
  const deductible = isTaxDeductible(invoiceType, company?.taxpayer) ? taxAmount : 0n
  const about = [sellerName, remarks].join(' ')
  const cost = costAccounts.get(partnerId ?? '') ?? (await draftAccountFor(db, 'administrativeExpenses', about)).id
  return [
    [cost, amountInclTax - deductible],
    [(await accountFor(db, 'inputTax', '应交增值税')).id, deductible],
    [(await accountFor(db, 'payables')).id, -amountInclTax],
  ]
}

/** By seller: where the last invoice was booked, as somebody may have corrected it. */
export async function lastCostAccounts(db: Db, invoices: readonly InvoiceRow[]): Promise<Map<string, string>> {
  const sellers = invoices.flatMap(({ direction, partnerId }) => (direction === 'input' && partnerId) || [])
  if (sellers.length === 0) return new Map()
  const { rows } = await db.execute<{ seller: string; account: string }>(sql`
    select distinct on (invoice.partner_id) invoice.partner_id as seller, accounts.id as account
    from business_vat_invoices invoice join ${standingVouchers} on link.invoice_id = invoice.id
    join journal_entry_lines line on line.entry_id = entry.id and line.debit > 0
    join ${accounts} on accounts.id = line.account_id and accounts.is_active and ${isLeaf}
      and accounts.account_type <> 'liability'
    where invoice.partner_id = any(${sql.param(sellers)}::uuid[]) and invoice.direction = 'input'
      and invoice.amount_incl_tax > 0
    order by invoice.partner_id, entry.created_at desc, line.debit desc`)
  return new Map(rows.map(({ seller, account }) => [seller, account]))
}
