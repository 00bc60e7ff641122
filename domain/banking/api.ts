/*
 * Declares two lookups that start from a voucher's id: the evidence for it and the invoices linked
 * to it. Both need only `entries:view`.
 */
import { endpoint, reply } from '../endpoint.ts'
import type { BusinessVatInvoice } from './invoices/invoice.ts'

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

/**
 * Picked from the full invoice, so a field renamed there fails the type check here.
 */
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

export const voucherDocumentsApi = {
  evidence: endpoint('GET /api/journal-entries/:id/evidence', 'entries:view', {
    reply: reply<{ evidence: VoucherEvidence[] }>(),
  }),
  invoices: endpoint('GET /api/invoice-entry-links/entry/:id', 'entries:view', {
    reply: reply<{ invoices: VoucherLinkedInvoice[] }>(),
  }),
}
