import { z } from 'zod'
import { endpoint, reply } from '../contract.ts'

export type BankTransactionStatus = 'unmatched' | 'matched' | 'manual' | 'ignored'

export interface BankTransaction {
  id: string
  bank_account_id: string
  transaction_date: string
  /** `credit` is money received. */
  transaction_type: 'debit' | 'credit'
  amount: string
  currency: string
  description: string
  counterparty: string | null
  reference_number: string | null
  status: BankTransactionStatus
  matched_journal_entry_id: string | null
  notes: string | null
}

export type InvoiceDirection = 'output' | 'input'
export type InvoiceStatus = 'normal' | 'reversed' | 'void'

export interface BusinessVatInvoice {
  id: string
  direction: InvoiceDirection
  invoice_type: 'vat_special' | 'vat_common' | 'vat_electronic'
  invoice_format: 'legacy' | 'fully_digital'
  invoice_code: string
  invoice_number: string
  issue_date: string
  buyer_name: string
  seller_name: string
  amount_excl_tax: string
  tax_rate: string
  tax_amount: string
  amount_incl_tax: string
  status: InvoiceStatus
  attachment_url: string | null
}

export const bankTransactions = {
  one: endpoint('GET /api/bank-transactions/:id', 'entries:view', { reply: reply<BankTransaction>() }),
}

export const businessVatInvoices = {
  list: endpoint('GET /api/business-vat-invoices', ['invoices:view', 'entries:view'], {
    query: z.object({
      status: z.enum(['normal', 'reversed', 'void']).optional(),
      direction: z.enum(['output', 'input']).optional(),
      limit: z.coerce.number().int().min(1).max(200).default(50),
    }),
    reply: reply<{ items: BusinessVatInvoice[]; total: number }>(),
  }),
}

/** Something that proves what a voucher books. */
export interface VoucherEvidence {
  id: string
  type: string
  role: string
  isRequired: boolean
  name: string
  /** SHA-256 of the stored file. */
  contentHash?: string
  protectedUrl?: string
}

export type VoucherLinkedInvoice = Pick<
  BusinessVatInvoice,
  | 'id'
  | 'direction'
  | 'buyer_name'
  | 'seller_name'
  | 'invoice_number'
  | 'amount_incl_tax'
  | 'issue_date'
  | 'attachment_url'
>

export const voucherDocuments = {
  evidence: endpoint('GET /api/journal-entries/:id/evidence', 'entries:view', {
    reply: reply<{ evidence: VoucherEvidence[] }>(),
  }),
  invoices: endpoint('GET /api/invoice-entry-links/entry/:id', 'entries:view', {
    reply: reply<{ invoices: VoucherLinkedInvoice[] }>(),
  }),
}
