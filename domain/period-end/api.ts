import { z } from 'zod'
import type { BankTransactionStatus } from '../banking/lines/api.ts'
import type { AccountType } from '../bookkeeping/accounts.ts'
import { endpoint, reply } from '../endpoint.ts'
import { type PeriodStatus, periodClosers } from '../period/api.ts'

export const periodEndApi = {
  /** Without a period it is the one that is to be closed next. */
  transferProfit: endpoint('POST /api/rpc/close_revenue_expenses_to_profit', periodClosers, {
    act: ['transfer', 'period'],
    body: z.object({ p_workspace_id: z.uuid(), p_period_id: z.uuid('请选择会计期间').optional() }),
    reply: reply<ProfitTransferResult>(),
  }),
  closeYear: endpoint('POST /api/rpc/year_end_closing', periodClosers, {
    act: ['lock', 'period'],
    body: z.object({ p_workspace_id: z.uuid(), p_year: z.number().int().min(1900).max(2200) }),
    reply: reply<{ success: true; message: string }>(),
  }),
  quality: endpoint('GET /api/finance-data-quality', ['reports:view', 'entries:view'], {
    query: z.object({ period_id: z.uuid('请选择会计期间').optional() }),
    reply: reply<FinanceDataQuality>(),
  }),
}

export interface ProfitTransferResult {
  success: true
  /** Of the voucher that did it, now or earlier. None where the year has never had anything to transfer. */
  entry_number?: string
  /** Of the same voucher: names the period. */
  description?: string
  /** The profit that it took over, a loss below zero. */
  amount?: string
  /** Vouchers up to the period's end that aren't posted: what they bring has to be transferred later. */
  unposted: number
}

export interface FinanceDataQuality {
  receivables: { normal_balance: string; reverse_balance: string; account_count: number; entry_count: number }
  payables: { normal_balance: string }
  prepayments: { net: string }
  period: {
    status?: PeriodStatus
    source: 'accounting_period' | 'as_of' | 'calendar_month'
    /** "2026年12月". */
    name: string
    start_date: string
    end_date: string
  }
  quality: {
    has_issues: boolean
    issue_count: number
    /** Drafts and vouchers that wait for their review. */
    unposted_entries: number
    approved_entries: number
    unmatched_bank_transactions: number
    reverse_balance_accounts: number
    duplicate_posted_voucher_groups: number
    duplicate_posted_voucher_rows: number
    duplicate_bank_transaction_groups: number
    duplicate_bank_transaction_rows: number
    ignored_bank_transactions: number
  }
  /** Each opens exactly the records that were counted. */
  links: {
    checks_page: string
    journal_entries_pending: string
    bank_reconciliation: string
    period_end: string
    receivables_ledger: string
  }
  /** As the preflight judges the period. */
  close_readiness?: { can_close: boolean; blockers: { message: string }[]; warnings: { message: string }[] }
  issues: {
    reverse_balance_accounts: ReverseBalanceAccount[]
    duplicate_bank_transactions: DuplicateBankTransactions[]
    /** The latest of them. */
    ignored_bank_transactions: IgnoredBankTransaction[]
    duplicate_posted_vouchers: DuplicateVouchers[]
  }
  receivables_by_counterparty: CounterpartyReceivables[]
}

export interface CounterpartyReceivables {
  counterparty: string
  debit: string
  credit: string
  net: string
  entry_count: number
  entry_ids: string[]
}

export interface ReverseBalanceAccount {
  account_id: string
  code: string
  name: string
  type: AccountType
  /** The balance on the wrong side. */
  balance: string
  entry_count: number
}

/** The lists belong together: element i of each tells of the i-th transaction. */
export interface DuplicateBankTransactions {
  transaction_date: string
  amount: string
  duplicate_count: number
  bank_account_name: string | null
  reconciliation_url: string
  transaction_ids: string[]
  statuses: BankTransactionStatus[]
  counterparties: (string | null)[]
  descriptions: (string | null)[]
  reference_numbers: (string | null)[]
}

export interface IgnoredBankTransaction {
  transaction_id: string
  transaction_date: string
  counterparty: string | null
  description: string | null
  reference_number: string | null
  amount: string
}

export interface DuplicateVouchers {
  date: string
  description: string
  total_debit: string
  voucher_count: number
  entry_ids: string[]
  entry_numbers: string[]
  /** Those that have a reversal. */
  reversed_entry_ids: string[]
}
