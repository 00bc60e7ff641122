import type { BusinessVatInvoice } from '#domain/banking/invoices/invoice.ts'
import type { NewVatInvoice, VatInvoiceChanges } from '#domain/banking/invoices/invoice-form.ts'
import type { FormStart } from '#domain/inputs.ts'
import { toCents } from '#domain/money.ts'

/** Tax and total follow from the rest, so nobody types them. */
export type TypedInvoice = Omit<NewVatInvoice, 'tax_amount' | 'amount_incl_tax'>

/** What the form begins with to correct an invoice. */
export const typedOf = (invoice: BusinessVatInvoice): FormStart<TypedInvoice> => ({
  direction: invoice.direction,
  invoice_type: invoice.invoice_type,
  invoice_format: invoice.invoice_format,
  invoice_code: invoice.invoice_code,
  invoice_number: invoice.invoice_number,
  issue_date: invoice.issue_date,
  buyer_name: invoice.buyer_name,
  buyer_tax_number: invoice.buyer_tax_number ?? '',
  buyer_address: invoice.buyer_address ?? '',
  buyer_bank: invoice.buyer_bank ?? '',
  seller_name: invoice.seller_name,
  seller_tax_number: invoice.seller_tax_number ?? '',
  seller_address: invoice.seller_address ?? '',
  seller_bank: invoice.seller_bank ?? '',
  amount_excl_tax: invoice.amount_excl_tax,
  tax_rate: String(Number(invoice.tax_rate)),
  remarks: invoice.remarks ?? '',
})

const amounts = ['amount_excl_tax', 'tax_rate', 'tax_amount', 'amount_incl_tax']

/** Whether another tax follows. Else the invoice keeps its own, which may be rounded otherwise or have several rates. */
export const isRecounted = (invoice: BusinessVatInvoice, typed: Pick<TypedInvoice, 'amount_excl_tax' | 'tax_rate'>) =>
  toCents(typed.amount_excl_tax) !== toCents(invoice.amount_excl_tax) ||
  Number(typed.tax_rate) !== Number(invoice.tax_rate)

/** Only what was corrected is sent. */
export function changesIn(invoice: BusinessVatInvoice, sent: NewVatInvoice): VatInvoiceChanges {
  const before: Partial<Record<string, unknown>> = typedOf(invoice)
  const hasOtherAmounts = isRecounted(invoice, sent)
  return Object.fromEntries(
    Object.entries(sent).filter(([field, value]) =>
      amounts.includes(field) ? hasOtherAmounts : (value ?? '') !== before[field],
    ),
  )
}
