import type { Option } from '../../options.ts'

export const InvoiceDirections = ['output', 'input'] as const
/** `output` was issued by the company, `input` received from a supplier. */
export type InvoiceDirection = (typeof InvoiceDirections)[number]
export const InvoiceStatuses = ['normal', 'reversed', 'void'] as const
export type InvoiceStatus = (typeof InvoiceStatuses)[number]
export const InvoiceTypes = ['vat_special', 'vat_common', 'vat_electronic'] as const
export type InvoiceType = (typeof InvoiceTypes)[number]
/** A `legacy` one has a code of 12 digits and a number of 8, a fully digital one a number of 20 and no code. */
export const InvoiceFormats = ['legacy', 'fully_digital'] as const
export type InvoiceFormat = (typeof InvoiceFormats)[number]

export interface LinkedVoucher {
  entry_id: string
  entry_number: string
  entry_date: string
}

export interface BusinessVatInvoice {
  id: string
  direction: InvoiceDirection
  invoice_type: InvoiceType
  invoice_format: InvoiceFormat
  invoice_code: string
  invoice_number: string
  /** Code and number as people name the invoice. */
  invoice_identifier: string
  issue_date: string
  buyer_name: string
  buyer_tax_number: string | null
  buyer_address: string | null
  buyer_bank: string | null
  seller_name: string
  seller_tax_number: string | null
  seller_address: string | null
  seller_bank: string | null
  amount_excl_tax: string
  /** In percent; where its lines have several, that of the largest share. */
  tax_rate: string
  /** All of them, that one first. */
  tax_rates: string[]
  tax_amount: string
  amount_incl_tax: string
  remarks: string | null
  status: InvoiceStatus
  /** Whether a voucher books it; one whose reversal is posted counts no more. */
  has_entry: boolean
  linked_entries: LinkedVoucher[]
  /** A red invoice that takes back one of an earlier year. */
  is_cross_year_reversal: boolean
  /** The voucher of the red invoice. */
  reversed_by_number: string | null
  attachment_url: string | null
}

export const InvoiceTypeOptions: readonly Option<InvoiceType>[] = [
  { value: 'vat_special', label: '增值税专用发票' },
  { value: 'vat_common', label: '增值税普通发票' },
  { value: 'vat_electronic', label: '电子发票' },
]
export const InvoiceTypeShortLabels: Readonly<Record<InvoiceType, string>> = {
  vat_special: '专用发票',
  vat_common: '普通发票',
  vat_electronic: '电子发票',
}
export const InvoiceStatusLabels: Readonly<Record<InvoiceStatus, string>> = {
  normal: '正常',
  reversed: '已冲红',
  void: '已作废',
}
export const InvoiceDirectionLabels: Readonly<Record<InvoiceDirection, string>> = { output: '销项', input: '进项' }

/**
 * Whether a voucher may book it. A reversed one needs its own while the red one is booked: else what was sold would count
 * below zero.
 */
export const belongsInBooks = ({
  status,
  reversed_by_number,
}: Pick<BusinessVatInvoice, 'status' | 'reversed_by_number'>): boolean =>
  status === 'normal' || (status === 'reversed' && reversed_by_number !== null)

/** Whether the company gets the tax on a purchase back. Else it is part of the cost. */
export const isTaxDeductible = (invoiceType: InvoiceType, taxpayerType: string | null | undefined): boolean =>
  invoiceType === 'vat_special' && taxpayerType === 'general'
