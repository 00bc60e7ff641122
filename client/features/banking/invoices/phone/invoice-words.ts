import type { InvoiceType } from '#domain/banking/invoices/invoice.ts'

export const InvoiceTypeLabels: Readonly<Record<InvoiceType, string>> = {
  vat_special: '增值税专用发票',
  vat_common: '增值税普通发票',
  vat_electronic: '增值税电子发票',
}
