import type { Tone } from '#client/ui/badge.tsx'
import type { InvoiceStatus, InvoiceType } from '#domain/banking/invoices/invoice.ts'

export const InvoiceTypeLabels: Readonly<Record<InvoiceType, string>> = {
  vat_special: '增值税专用发票',
  vat_common: '增值税普通发票',
  vat_electronic: '增值税电子发票',
}

/** Nearly every invoice is normal, so only the others stand out. */
export const InvoiceStatusLabels: Readonly<Record<InvoiceStatus, { label: string; tone?: Tone }>> = {
  normal: { label: '正常' },
  reversed: { label: '已冲红', tone: 'destructive' },
  void: { label: '已作废', tone: 'neutral' },
}
