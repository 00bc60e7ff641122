/*
 * Declares the HTTP endpoints for carried-forward tax losses and research expense deductions, with
 * the row shapes they reply with. Each endpoint ties a route to its permission, and those that
 * write also name an act. Bodies for creating pass through the schemas of inputs.ts, while replies
 * are described by type alone.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { Year } from '../../inputs.ts'
import { keysOf } from '../../options.ts'
import { type TaxFilingFormStatus, TaxFilingFormStatusLabels } from '../returns/forms.ts'
import { NewResearchExpense, NewTaxLoss } from './inputs.ts'
import type { LossStatus } from './losses.ts'
import type { ResearchCost } from './research.ts'

export interface TaxLoss {
  id: string
  loss_year: number
  original_amount: string
  remaining_amount: string
  /**
   * The last year whose income the loss may lower, itself included: by isWithinTerm, a loss of
   * 2020 expiring in 2025 counts for 2021 through 2025.
   */
  expiry_year: number
  /**
   * By lossStatus, nothing remaining means exhausted, even after expiry; otherwise a loss expiring
   * in 2025 stays active through 2026-05-31.
   */
  status: LossStatus
  notes: string | null
}

export const taxLossesApi = {
  list: endpoint('GET /api/tax-loss-carryforward', 'tax:view', { reply: reply<TaxLoss[]>() }),
  create: endpoint('POST /api/tax-loss-carryforward', 'tax:manage', {
    act: ['create', 'tax_loss'],
    body: NewTaxLoss,
    reply: reply<TaxLoss>(),
  }),
  remove: endpoint('DELETE /api/tax-loss-carryforward/:id', 'tax:manage', {
    act: ['delete', 'tax_loss'],
    reply: reply<{ success: true }>(),
  }),
}

/**
 * Holds one text amount per key of ResearchCosts, so a cost added there becomes a required field
 * here.
 */
export interface ResearchExpense extends Record<ResearchCost, string> {
  id: string
  fiscal_year: number
  quarter: number | null
  /**
   * A number here, whereas NewResearchExpense yields the rate as text.
   */
  super_deduction_rate: number
  total_rd_expense: string
  super_deduction_amount: string
  /** Filed with the annual return of its year. */
  status: TaxFilingFormStatus
}

export interface ResearchSummary {
  record_count: number
  total_rd_expense: string
  total_super_deduction: string
}

/**
 * Creating takes deduction:manage, but confirming takes deduction:configure.
 */
export const researchExpensesApi = {
  list: endpoint('GET /api/rd-expense-deductions', 'deduction:view', {
    query: z.object({
      year: Year('请选择年度').optional(),
      status: z.enum(keysOf(TaxFilingFormStatusLabels)).optional(),
    }),
    reply: reply<ResearchExpense[]>(),
  }),
  summary: endpoint('GET /api/rd-expense-deductions/summary/:year', 'deduction:view', {
    reply: reply<ResearchSummary>(),
  }),
  create: endpoint('POST /api/rd-expense-deductions', 'deduction:manage', {
    act: ['create', 'rd_expense'],
    body: NewResearchExpense,
    reply: reply<ResearchExpense>(),
  }),
  confirm: endpoint('PUT /api/rd-expense-deductions/:id/confirm', 'deduction:configure', {
    act: ['confirm', 'rd_expense'],
    reply: reply<ResearchExpense>(),
  }),
  /** Of confirmed records only for who may confirm them. */
  remove: endpoint('DELETE /api/rd-expense-deductions/:id', ['deduction:manage', 'deduction:configure'], {
    act: ['delete', 'rd_expense'],
    reply: reply<{ success: true }>(),
  }),
}
