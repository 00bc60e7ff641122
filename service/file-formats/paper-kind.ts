import { toCents, toDecimal } from '#domain/money.ts'
import { type ElectronicInvoice, invoiceIn, invoiceNumberIn } from './electronic-invoice.ts'
import { receiptIn } from './read-receipt.ts'

/**
 * What a file is by what it says; undefined where that doesn't tell. Contracts speak of invoices and amounts too, but
 * bear no invoice's number.
 */
export function kindOfPaper(text: string): 'contract' | 'invoice' | undefined {
  if (invoiceNumberIn(text)) return 'invoice'
  if (/合同|协议|contract|agreement/i.test(text.slice(0, 300)) || (/甲方/.test(text) && /乙方/.test(text)))
    return 'contract'
  return receiptIn(text) ? 'invoice' : undefined
}

/** An invoice in any form, as far as all can be read that its voucher needs. */
export function anyInvoiceIn(text: string): ElectronicInvoice | undefined {
  const electronic = invoiceIn(text)
  if (electronic || kindOfPaper(text) !== 'invoice') return electronic
  const receipt = receiptIn(text)
  if (!receipt) return undefined
  const { expense_date, invoice_number, total_amount: total, buyer_name, seller_name, items } = receipt
  // Exempt ones write their tax as "***".
  const tax = receipt.tax_amount || (/\*{3}|免税|不征税/.test(text) ? '0.00' : '')
  if (![expense_date, invoice_number, buyer_name, seller_name, tax].every(Boolean)) return undefined
  return {
    document: 'electronic_invoice',
    number: invoice_number,
    kind: /专用发票/.test(text) ? '增值税专用发票' : '普通发票',
    issue_date: expense_date,
    seller: { name: seller_name, tax_number: receipt.seller_tax_id },
    buyer: { name: buyer_name, tax_number: receipt.buyer_tax_id },
    items: items.map((name) => ({ name, amount: '', tax_rate: '', tax: '' })),
    amount: toDecimal(toCents(total) - toCents(tax)),
    tax,
    total,
    remarks: '',
  }
}
