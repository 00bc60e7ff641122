import { sql } from 'drizzle-orm'
import { isTaxDeductible } from '#domain/banking/invoices/invoice.ts'
import { codePattern, PartRoles } from '#domain/bookkeeping/chart-roles.ts'
import type { Day } from '#domain/dates.ts'
import { type Cents, sidesOf, toDecimal } from '#domain/money.ts'
import { accountFor, draftAccountFor, type Voucher } from '../../bookkeeping/index.ts'
import { accounts, isLeaf } from '../../bookkeeping/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { workspaces } from '../../core/tables.ts'
import { plainName } from '../../dimensions/tables.ts'
import { type InvoiceRow, identifierOf, standingVouchers } from './read-invoices.ts'

/** What an invoice says as a voucher. */
export async function voucherOfInvoice(db: Db, invoice: InvoiceRow, date: Day, last: LastAccounts): Promise<Voucher> {
  const { direction, buyerName, sellerName, attachmentUrl } = invoice
  const isRed = invoice.amountInclTax < 0n
  const deal = direction === 'output' ? `向${buyerName}销售` : `向${sellerName}采购`
  const amounts = direction === 'output' ? await saleOf(db, invoice, last) : await purchaseOf(db, invoice, last)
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

async function saleOf(db: Db, invoice: InvoiceRow, last: LastAccounts): Promise<AccountAmount[]> {
  const { amountInclTax, amountExclTax, taxAmount, partnerId, buyerName } = invoice
  const debt = (await draftAccountFor(db, 'receivables', buyerName, last.receivables.get(partnerId ?? ''))).id
  return [
    [debt, amountInclTax],
    [(await accountFor(db, 'revenue')).id, -amountExclTax],
    [(await accountFor(db, 'outputTax', '应交增值税')).id, -taxAmount],
  ]
}

async function purchaseOf(
  db: Db,
  { amountInclTax, taxAmount, invoiceType, partnerId, sellerName, remarks }: InvoiceRow,
  last: LastAccounts,
): Promise<AccountAmount[]> {
  const [company] = await db.select({ taxpayer: workspaces.taxpayerType }).from(workspaces)
  const deductible = isTaxDeductible(invoiceType, company?.taxpayer) ? taxAmount : 0n
  const about = [sellerName, remarks].join(' ')
  const cost = last.costs.get(partnerId ?? '') ?? (await draftAccountFor(db, 'administrativeExpenses', about)).id
  const debt = (await draftAccountFor(db, 'payables', sellerName, last.payables.get(partnerId ?? ''))).id
  return [
    [cost, amountInclTax - deductible],
    [(await accountFor(db, 'inputTax', '应交增值税')).id, deductible],
    [debt, -amountInclTax],
  ]
}

const kinds = ['receivables', 'payables', 'costs'] as const
/** By partner: where the last invoice was booked, as somebody may have corrected it. */
export type LastAccounts = Readonly<Record<(typeof kinds)[number], ReadonlyMap<string, string>>>

/*
 * The first account below another one takes over what all partners have there. It may be that of a single customer, or
 * of wages, and then says nothing of the others.
 */
const isSomebodyElses = sql`exists (
  select from partners other where other.id <> invoice.partner_id
    and strpos(${plainName(sql`other.name`)}, ${plainName(sql`accounts.name`)}) > 0)`

export async function lastAccounts(db: Db, invoices: readonly InvoiceRow[]): Promise<LastAccounts> {
  const partners = invoices.flatMap(({ partnerId }) => partnerId ?? [])
  const { rows } = await db.execute<{ partner: string; kind: (typeof kinds)[number]; account: string }>(sql`
    select distinct on (invoice.partner_id, kind) invoice.partner_id as partner, kind, accounts.id as account
    from business_vat_invoices invoice join ${standingVouchers} on link.invoice_id = invoice.id
    join journal_entry_lines line on line.entry_id = entry.id
    join ${accounts} on accounts.id = line.account_id and accounts.is_active and ${isLeaf}
    cross join lateral (select case
      when invoice.direction = 'output' and accounts.code ~ ${codePattern('receivables')} then 'receivables'
      when invoice.direction = 'input' and accounts.code ~ ${codePattern('payables')} then 'payables'
      when invoice.direction = 'input' and line.debit > 0 and accounts.account_type <> 'liability'
        and accounts.name !~ ${PartRoles.staffCosts.name.source} then 'costs'
      end as kind) as told
    where invoice.partner_id = any(${sql.param(partners)}::uuid[]) and invoice.amount_incl_tax > 0
      and kind is not null and (kind = 'costs' or not ${isSomebodyElses})
    order by invoice.partner_id, kind, entry.created_at desc, line.debit desc`)
  const of = (kind: string) => new Map(rows.filter((row) => row.kind === kind).map((row) => [row.partner, row.account]))
  return { receivables: of('receivables'), payables: of('payables'), costs: of('costs') }
}
