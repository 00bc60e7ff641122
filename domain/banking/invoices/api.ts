import { z } from 'zod'
import { ChosenId } from '../../bookkeeping/inputs.ts'
import { endpoint, longBody, reply, upload } from '../../endpoint.ts'
import { Day, inOrder, PageSize, wrongOrder } from '../../inputs.ts'
import { type BusinessVatInvoice, InvoiceDirections, InvoiceStatuses } from './invoice.ts'
import { NewVatInvoice, VatInvoiceChanges } from './invoice-form.ts'

export interface VatInvoiceImportResult {
  success: { seller_name: string; invoice_code: string; invoice_number: string; amount_incl_tax: string }[]
  duplicates: { invoice_code: string; invoice_number: string; reason: string }[]
  failed: { filename: string; error: string }[]
}

export interface BatchVouchers {
  success: { invoice_id: string; entry_number: string }[]
  failed: { invoice_id: string; error: string }[]
  /** Not eligible, or booked meanwhile. */
  skipped: { invoice_id: string; reason: string }[]
}

/** Of whom no invoice is booked yet, so that nobody knows what their goods are to the company. */
export interface NewSupplier {
  seller_name: string
  invoices: number
  /** With tax. */
  amount: string
  /** As far as the name tells. */
  account_id: string | null
}

/** As what somebody has told to book the purchases from new suppliers. */
const SupplierAccounts = z.array(z.object({ seller_name: z.string().max(200), account_id: ChosenId })).max(1000)
export type SupplierAccounts = z.output<typeof SupplierAccounts>

const Chosen = z.object({
  invoice_ids: z.array(ChosenId).min(1, '请选择发票').max(1000, '一次最多选择1000张发票'),
})

export interface InvoiceTotals {
  count: number
  total_excl_tax: string
  total_tax: string
  total_incl_tax: string
}

export interface BusinessVatInvoiceStatistics {
  summary: { output?: InvoiceTotals; input?: InvoiceTotals }
  /** The most recent month first, at most the last 12. */
  trend: { month: string; direction: BusinessVatInvoice['direction']; total_incl_tax: string; total_tax: string }[]
  tax_rate_distribution: { tax_rate: string; count: number; total_excl_tax: string; total_tax: string }[]
}

export const businessVatInvoicesApi = {
  list: endpoint('GET /api/business-vat-invoices', ['invoices:view', 'entries:view'], {
    query: z.object({
      direction: z.enum(InvoiceDirections).optional(),
      status: z.enum(InvoiceStatuses).optional(),
      date_from: Day.optional(),
      date_to: Day.optional(),
      /** In both names and the number. */
      search: z.string().trim().max(100).optional(),
      limit: PageSize(200, 50),
      offset: z.coerce.number().int().min(0).default(0),
    }),
    reply: reply<{ items: BusinessVatInvoice[]; total: number }>(),
  }),
  create: endpoint('POST /api/business-vat-invoices', 'invoices:create', {
    act: ['create', 'invoice'],
    body: NewVatInvoice,
    reply: reply<BusinessVatInvoice>(),
  }),
  statistics: endpoint('GET /api/business-vat-invoices/statistics', 'invoices:view', {
    query: z
      .object({ date_from: Day.optional(), date_to: Day.optional() })
      .refine(({ date_from, date_to }) => inOrder(date_from, date_to), { path: ['date_from'], message: wrongOrder }),
    reply: reply<BusinessVatInvoiceStatistics>(),
  }),
  /** A ZIP archive of the tax authority's XML files, as the form's part `file`. */
  batchImport: endpoint('POST /api/business-vat-invoices/batch-import', 'invoices:create', {
    act: ['import', 'invoice'],
    body: upload,
    mostRows: 10_000,
    reply: reply<VatInvoiceImportResult>(),
  }),
  batchCreateEntries: endpoint(
    'POST /api/business-vat-invoices/batch-create-entries',
    ['entries:create', 'entries:edit'],
    {
      act: ['create', 'journal_entry'],
      body: Chosen.extend({ supplier_accounts: SupplierAccounts.optional() }),
      largestBody: longBody,
      reply: reply<BatchVouchers>(),
    },
  ),
  /** Whom to ask about before these invoices are booked. */
  newSuppliers: endpoint('POST /api/business-vat-invoices/new-suppliers', ['entries:create', 'entries:edit'], {
    isLogged: false,
    body: Chosen,
    reply: reply<{ suppliers: NewSupplier[] }>(),
  }),
  one: endpoint('GET /api/business-vat-invoices/:id', 'invoices:view', { reply: reply<BusinessVatInvoice>() }),
  update: endpoint('PUT /api/business-vat-invoices/:id', 'invoices:configure', {
    act: ['update', 'invoice'],
    body: VatInvoiceChanges,
    reply: reply<BusinessVatInvoice>(),
  }),
  /** For one that was entered by mistake. Its number is free again. */
  void: endpoint('POST /api/business-vat-invoices/:id/void', 'invoices:configure', {
    act: ['cancel', 'invoice'],
    reply: reply<BusinessVatInvoice>(),
  }),
  createEntry: endpoint('POST /api/business-vat-invoices/:id/create-entry', ['entries:create', 'entries:edit'], {
    act: ['create', 'journal_entry'],
    body: z.object({ supplier_accounts: SupplierAccounts.max(1).optional() }).optional(),
    reply: reply<{ entry_number: string; journal_entry_id: string }>(),
  }),
}
