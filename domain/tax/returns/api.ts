import { z } from 'zod'
import { ChosenId } from '../../bookkeeping/inputs.ts'
import type { Day } from '../../dates.ts'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import { Year } from '../../inputs.ts'
import { keysOf } from '../../options.ts'
import { Seen } from '../../seen.ts'
import type { AppliedRule } from '../calculations/api.ts'
import {
  type TaxFilingFormData,
  type TaxFilingFormStatus,
  TaxFilingFormStatusLabels,
  type TaxFilingPeriodType,
} from './forms.ts'
import { returnTypes, type TaxFilingFormType } from './kinds.ts'
import { periodOptions } from './periods.ts'

export interface TaxFilingForm {
  id: string
  form_type: TaxFilingFormType
  fiscal_year: number
  period_type: TaxFilingPeriodType
  period_number: number
  status: TaxFilingFormStatus
  form_data: TaxFilingFormData
  /** Of the lines that people have changed: what the books say. */
  book_figures: Record<string, string>
  rule: AppliedRule | null
  /** Returns whose figures it carries on, though nobody has confirmed them. */
  unconfirmed: KeptPeriod[]
  /** When the figures were last taken from the books. */
  created_at: string
  updated_at: string
  /** Told when it is confirmed: the next return that was confirmed before it and no longer fits what it carries on. */
  outdates?: KeptPeriod | undefined
}

/** Names a return. */
export type KeptPeriod = Pick<TaxFilingForm, 'form_type' | 'fiscal_year' | 'period_type' | 'period_number'>

/** An invoice or a voucher, as people tell it apart. */
export interface DealPaperInfo {
  id: string
  number: string
  day: Day
  /** The partner of an invoice, the summary of a voucher. */
  about: string
  /** With tax. */
  amount: string
}

/** What a return can't know by itself of the deals that it counts. */
export interface ReturnDeals {
  /**
   * Invoices that one or more of these vouchers may have booked already, beside those that are known to: until somebody
   * says so, they count together. Those that say the same as the invoice are proposed, by their ids.
   */
  questions: { invoice: DealPaperInfo; booked: DealPaperInfo[]; vouchers: DealPaperInfo[]; proposed: string[] }[]
  /** What somebody has answered for this period, with the vouchers that book it. */
  answered: { invoice: DealPaperInfo; vouchers: DealPaperInfo[] }[]
  /** Vouchers of general taxpayers that tell of a sale and neither of its tax nor of an invoice, the largest first. */
  untaxed: {
    count: number
    total: string
    vouchers: DealPaperInfo[]
    /** Sales invoices without a voucher, one of which may belong there. */
    invoices: DealPaperInfo[]
  }
}

const FiscalYear = Year('请选择年度')

export const TaxFilingFormFilter = z.object({
  form_type: z.enum(returnTypes).optional(),
  fiscal_year: FiscalYear.optional(),
  status: z.enum(keysOf(TaxFilingFormStatusLabels)).optional(),
})

export const taxFilingFormsApi = {
  list: endpoint('GET /api/tax-filing-forms', 'tax:view', {
    query: TaxFilingFormFilter,
    reply: reply<TaxFilingForm[]>(),
  }),
  /** What the company has to file for a year. */
  types: endpoint('GET /api/tax-filing-forms/types', 'tax:view', {
    query: z.object({ fiscal_year: FiscalYear }),
    reply: reply<{ types: TaxFilingFormType[] }>(),
  }),
  generate: endpoint('POST /api/tax-filing-forms/generate', 'tax:manage', {
    act: ['create', 'tax_filing_form'],
    body: z
      .object({
        form_type: z.enum(returnTypes, '请选择申报表类型'),
        fiscal_year: FiscalYear,
        period_number: z.number('请选择申报期间').int(),
      })
      .refine(
        ({ form_type, period_number }) => periodOptions(form_type).some(({ value }) => value === String(period_number)),
        { path: ['period_number'], message: '该申报表没有这个期间，请重新选择' },
      ),
    reply: reply<TaxFilingForm>(),
  }),
  /** Takes the lines that people may correct, any of them; the others follow. */
  save: endpoint('PUT /api/tax-filing-forms/:id', 'tax:manage', {
    act: ['update', 'tax_filing_form'],
    body: z.object({ form_data: z.record(z.string(), z.unknown()), seen: Seen }),
    reply: reply<TaxFilingForm>(),
  }),
  deals: endpoint('GET /api/tax-filing-forms/:id/deals', 'tax:view', { reply: reply<ReturnDeals>() }),
  /** Says which vouchers book an invoice, all of them or none; without a list, an earlier answer is forgotten. */
  answerDeals: endpoint('POST /api/tax-filing-forms/:id/deals', 'tax:manage', {
    act: ['update', 'invoice'],
    body: z.object({
      answers: z
        .array(
          z.object({
            invoice_id: ChosenId,
            entry_ids: z.array(ChosenId).max(100, '一张发票最多对应100张凭证').optional(),
          }),
        )
        .min(1)
        .max(200, '一次最多确认200张发票'),
    }),
    largestBody: longBody,
    /** Generated anew, with what was said. */
    reply: reply<TaxFilingForm>(),
  }),
  /** Who says which state of the return they have `seen` confirms no other one. */
  confirm: endpoint('PUT /api/tax-filing-forms/:id/confirm', ['tax:manage', 'tax:file'], {
    act: ['confirm', 'tax_filing_form'],
    query: z.object({ seen: z.string().optional() }),
    reply: reply<TaxFilingForm>(),
  }),
}
