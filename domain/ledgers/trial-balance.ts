import { z } from 'zod'
import type { BalanceDirection } from '../bookkeeping/accounts.ts'
import { mostAccounts } from '../bookkeeping/api.ts'
import { Amount } from '../bookkeeping/inputs.ts'
import { endpoint, reply } from '../endpoint.ts'
import { days } from '../inputs.ts'
import { mayReadBooks } from '../permissions.ts'
import { type ReportAccountType, ReportAccountTypes } from './api.ts'

/** An account with those below it. */
export interface TrialBalanceRow {
  account_id: string
  account_code: string
  account_name: string
  account_type: ReportAccountType
  /** The account's own side. */
  balance_direction: BalanceDirection
  debit_amount: string
  credit_amount: string
  /** At the range's end, positive on the account's own side. */
  balance: string
}

/**
 * What each account moved. Posted vouchers always balance, so only the opening balances can be off: while they are,
 * they count into both columns, whatever the range.
 */
export interface TrialBalanceReport {
  accounts: TrialBalanceRow[]
  total_debit: string
  total_credit: string
  difference: string
  is_balanced: boolean
  /** Why debits and credits hold less than the range, where it begins before the books. */
  gap?: string
}

const Text = z.string().max(500)

const Difference = z.object({ diff: Amount })

const Findings = z.object({
  difference: Amount,
  opening_imbalance: Difference.extend({ has_issue: z.boolean() }),
  period_diffs: z.array(Difference.extend({ period: Text })).max(100),
  type_diffs: z.array(Difference.extend({ account_type: z.enum(ReportAccountTypes) })).max(10),
  /** On the other side than their own. */
  abnormal_accounts: z
    .array(
      z.object({
        account_code: Text,
        account_name: Text,
        account_type: z.enum(ReportAccountTypes),
        total_debit: Amount,
        total_credit: Amount,
      }),
    )
    .max(100),
  suspicious_entries: z
    .array(z.object({ entry_number: Text, date: Text, description: Text.optional(), entry_diff: Amount }))
    .max(100),
})

/** What the rules found, and what an explanation is made from. */
export type TrialBalanceFindings = z.output<typeof Findings>
export interface TrialBalanceDiagnosis extends TrialBalanceFindings {
  is_balanced: boolean
}

export interface TrialBalanceExplanation {
  explanation: string
  generated_by: 'rules' | 'model'
}

export const trialBalanceApi = {
  report: endpoint('GET /api/reports/trial-balance', mayReadBooks, {
    query: days({}),
    mostRows: mostAccounts,
    reply: reply<TrialBalanceReport>(),
  }),
  diagnose: endpoint('POST /api/reports/trial-balance-diagnose', mayReadBooks, {
    isLogged: false,
    body: days({}),
    reply: reply<TrialBalanceDiagnosis>(),
  }),
  explain: endpoint('POST /api/reports/trial-balance-ai-explain', mayReadBooks, {
    isLogged: false,
    largestBody: 100_000,
    body: Findings,
    reply: reply<TrialBalanceExplanation>(),
  }),
}
