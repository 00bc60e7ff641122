import { z } from 'zod'
import { Amount } from '../../bookkeeping/inputs.ts'
import { Day } from '../../inputs.ts'
import { InvoiceDirections, InvoiceFormats, InvoiceTypes } from './invoice.ts'

/* What the form, the import and the assistant hold to. Apart from the contract, so that pages without it stay light. */

const Text = z.string().trim().max(500)

const VatInvoice = z.object({
  direction: z.enum(InvoiceDirections),
  invoice_type: z.enum(InvoiceTypes),
  invoice_format: z.enum(InvoiceFormats),
  invoice_code: Text.optional(),
  invoice_number: Text,
  issue_date: Day,
  buyer_name: Text,
  buyer_tax_number: Text.optional(),
  buyer_address: Text.optional(),
  buyer_bank: Text.optional(),
  seller_name: Text,
  seller_tax_number: Text.optional(),
  seller_address: Text.optional(),
  seller_bank: Text.optional(),
  amount_excl_tax: Amount,
  /** In percent. */
  tax_rate: z.string(),
  tax_amount: Amount,
  amount_incl_tax: Amount,
  remarks: z.string().max(2000, '备注最多2000个字符').optional(),
})

export const NewVatInvoice = VatInvoice
export type NewVatInvoice = z.input<typeof NewVatInvoice>

/** The screens change the original alone; the assistant corrects the rest, too. */
export const VatInvoiceChanges = VatInvoice.partial().extend({ attachment_url: z.string().max(500).optional() })
export type VatInvoiceChanges = z.input<typeof VatInvoiceChanges>
