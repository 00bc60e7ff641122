/*
 * Turns a register invoice into the voucher that books it. By direction, voucherOfInvoice asks
 * saleOf or purchaseOf for accounts with signed amounts, and lineOf puts each amount on its side.
 * The account that last names for an invoice is taken into account when the accounts are chosen.
 */
import { isTaxDeductible } from '#domain/banking/invoices/invoice.ts'
import type { Day } from '#domain/dates.ts'
import { type Cents, sidesOf, toDecimal } from '#domain/money.ts'
import { draftAccountFor, type Voucher } from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database/database.ts'
import { workspaces } from '../../core/tables.ts'
import type { LastAccountOf } from './last-accounts.ts'
import { boughtFrom } from './new-suppliers.ts'
import { type InvoiceRow, identifierOf } from './read-invoices.ts'

/** What an invoice says as a voucher. */
export async function voucherOfInvoice(db: Db, invoice: InvoiceRow, date: Day, last: LastAccountOf): Promise<Voucher> {
  const { direction, buyerName, sellerName, attachmentUrl } = invoice
  // Changes the description alone. The sides turn by themselves through the signs of the amounts.
  const isRed = invoice.amountInclTax < 0n
  const deal = direction === 'output' ? `向${buyerName}销售` : `向${sellerName}采购`
  const amounts = direction === 'output' ? await saleOf(db, invoice, last) : await purchaseOf(db, invoice, last)
  // Lines of zero are dropped, so an invoice without tax, or with tax that can't be deducted, gets
  // no tax line.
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

/**
 * The side that isn't used gets an empty text: -11300n becomes a credit of 113.00 and a debit of
 * ''.
 */
function lineOf([accountId, amount]: AccountAmount) {
  const { debit, credit } = sidesOf(amount)
  return { account_id: accountId, debit: debit ? toDecimal(debit) : '', credit: credit ? toDecimal(credit) : '' }
}

async function saleOf(db: Db, invoice: InvoiceRow, last: LastAccountOf): Promise<AccountAmount[]> {
  const { amountInclTax, amountExclTax, taxAmount, buyerName, remarks } = invoice
  const debt = (await draftAccountFor(db, 'receivables', buyerName, last(invoice, 'receivables'))).id
  // A sale of 100.00 plus 13.00 tax debits the customer with 113.00 and credits 100.00 and 13.00.
  // The voucher balances as long as the invoice's own total is the sum of the other two.
  return [
    [debt, amountInclTax],
    [(await draftAccountFor(db, 'revenue', remarks ?? '', last(invoice, 'revenue'))).id, -amountExclTax],
    [(await draftAccountFor(db, 'outputTax', '应交增值税')).id, -taxAmount],
  ]
}

async function purchaseOf(db: Db, invoice: InvoiceRow, last: LastAccountOf): Promise<AccountAmount[]> {
  const { amountInclTax, taxAmount, invoiceType, sellerName } = invoice
  const [company] = await db.select({ taxpayer: workspaces.taxpayerType }).from(workspaces)
  // Tax that can't be deducted becomes part of the cost. Of 113.00 with 13.00 tax, the cost is
  // 100.00 if it is deductible and 113.00 if not; either way the three lines add up to zero.
  const deductible = isTaxDeductible(invoiceType, company?.taxpayer) ? taxAmount : 0n
  // An account from last is used as it is, without asking for a draft account. The debt account
  // below passes it on as a suggestion instead.
  const cost = last(invoice, 'costs') ?? (await draftAccountFor(db, 'administrativeExpenses', boughtFrom(invoice))).id
  const debt = (await draftAccountFor(db, 'payables', sellerName, last(invoice, 'payables'))).id
  return [
    [cost, amountInclTax - deductible],
    [(await draftAccountFor(db, 'inputTax', '应交增值税')).id, deductible],
    [debt, -amountInclTax],
  ]
}
