import { z } from 'zod'
import { ChosenId } from '../../bookkeeping/inputs.ts'
import { endpoint, reply } from '../../endpoint.ts'
import { Day, inOrder, wrongOrder } from '../../inputs.ts'
import { InvoiceDirections } from '../invoices/invoice.ts'

/** What one customer or supplier owes for its invoices of the days asked for. */
export interface CustomerReconciliationRow {
  customer: string
  blue: string
  red: string
  net: string
  received: string
  /** Never below zero. */
  unpaid: string
  /** In percent; null where `net` isn't above zero. */
  rate: number | null
}

export interface AbnormalCollectionWarning {
  customer: string
  net: string
  received: string
  rate: number
  suggestion: string
}

export interface SmartReconciliationResult {
  customers: CustomerReconciliationRow[]
  summary: { total_net: string; total_received: string; unpaid: string; rate: number | null }
  abnormal: AbnormalCollectionWarning[]
}

const ReconciliationRequest = z
  .object({ date_from: Day, date_to: Day, direction: z.enum(InvoiceDirections) })
  .refine(({ date_from, date_to }) => inOrder(date_from, date_to), { path: ['date_from'], message: wrongOrder })

/** Neither writes anything. */
export const smartReconciliationApi = {
  prepare: endpoint('POST /api/invoice-smart-reconciliation/prepare', 'invoices:view', {
    isLogged: false,
    body: ReconciliationRequest,
    reply: reply<{ invoices: number }>(),
  }),
  match: endpoint('POST /api/invoice-smart-reconciliation/smart-match', 'invoices:view', {
    isLogged: false,
    body: ReconciliationRequest,
    mostRows: 10_000,
    reply: reply<SmartReconciliationResult>(),
  }),
}

export interface InvoiceMatchSuggestion {
  match_type: 'exact' | 'fuzzy'
  /** Names invoice, seller, day and amount: the preview shows nothing else of them. */
  match_reason: string
  /** Out of 100. */
  match_score: number
}

export interface InvoiceMatchPreview {
  matches: InvoiceMatchSuggestion[]
  total_matches: number
}
export interface InvoiceMatchOutcome {
  created: number
  skipped: number
}

const leastScore = 50

export const invoiceMatchesApi = {
  /** Pairs purchase invoices with payments: suggests them, or keeps them with `auto_create`, which alone is logged. */
  match: endpoint('POST /api/reconciliation-matches/auto-match', 'entries:edit', {
    isLogged: false,
    body: z.object({
      date_tolerance_days: z.number().int('请填写整数天数').min(0).max(90, '日期容差最多90天').default(30),
      /** 0.01 is one percent. */
      amount_tolerance_percent: z.number().min(0).max(0.1, '金额容差最多10%').default(0.01),
      min_score: z
        .number()
        .max(100, '匹配分数最高100')
        .default(70)
        .transform((score) => Math.max(score, leastScore)),
      auto_create: z.boolean().default(false),
    }),
    mostRows: 10_000,
    reply: reply<InvoiceMatchPreview | InvoiceMatchOutcome>(),
  }),
}

/** A bank line that pays a purchase invoice, as somebody has confirmed. */
export interface InvoicePayment {
  invoice_id: string
  invoice_number: string
  seller_name: string
  bank_transaction_id: string
  transaction_date: string
  counterparty: string | null
  /** What it pays of the invoice. */
  amount: string
}

export const invoicePaymentsApi = {
  /** Those of an invoice or of a bank line. */
  list: endpoint('GET /api/invoice-payments', 'entries:view', {
    query: z.object({ invoice_id: ChosenId.optional(), bank_transaction_id: ChosenId.optional() }),
    reply: reply<{ payments: InvoicePayment[] }>(),
  }),
  remove: endpoint('DELETE /api/invoice-payments/:invoice/:line', 'entries:edit', {
    act: ['unmatch', 'invoice'],
    reply: reply<{ invoice_id: string; bank_transaction_id: string }>(),
  }),
}

export const ReconciliationReportTypes = [
  'input_invoice_reconciliation',
  'unpaid_invoices',
  'personal_advance_analysis',
  'supplier_payment_summary',
] as const
export type ReconciliationReportType = (typeof ReconciliationReportTypes)[number]

interface ReportedInvoice {
  id: string
  invoice_number: string
  issue_date: string
  seller_name: string
  amount_incl_tax: string
}

export type ReconciliationReport =
  | {
      report_type: 'input_invoice_reconciliation'
      generated_at: string
      /** The days of issue that were asked for, either end open. */
      date_from: string | null
      date_to: string | null
      /** Rates are text with their sign: "66.7%". */
      summary: { total_invoices: number; paid_invoices: number; unpaid_invoices: number; payment_rate: string }
      invoices: (ReportedInvoice & { payment_status: 'paid' | 'unpaid' })[]
    }
  | {
      report_type: 'unpaid_invoices'
      summary: { total_unpaid_count: number; total_unpaid_amount: string }
      /** Since the day of issue: no invoice says when it is due. */
      invoices: (ReportedInvoice & { unpaid_amount: string; days_overdue: number })[]
    }
  | {
      report_type: 'personal_advance_analysis'
      summary: { total_advances: number; total_amount: string; deductible_cost: string; estimated_tax_saving: string }
      top_suppliers: { supplier: string; count: number; total: string }[]
    }
  | {
      report_type: 'supplier_payment_summary'
      summary: { total_suppliers: number }
      suppliers: {
        supplier: string
        invoice_count: number
        total_amount: string
        paid_amount: string
        unpaid_amount: string
        payment_rate: string
      }[]
    }

export const reconciliationReportsApi = {
  generate: endpoint('POST /api/reconciliation-reports/generate', 'invoices:view', {
    isLogged: false,
    body: z
      .object({
        report_type: z.enum(ReconciliationReportTypes),
        date_from: Day.optional(),
        date_to: Day.optional(),
        format: z.literal('json').default('json'),
      })
      .refine(({ date_from, date_to }) => inOrder(date_from, date_to), { path: ['date_from'], message: wrongOrder }),
    mostRows: 10_000,
    reply: reply<ReconciliationReport>(),
  }),
}
