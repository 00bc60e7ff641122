import { z } from 'zod'
import { type BalanceDirection, isValidAccountCode } from '../bookkeeping/accounts.ts'
import { mostAccounts } from '../bookkeeping/api.ts'
import { plays } from '../bookkeeping/chart-roles.ts'
import { endpoint, longBody, reply } from '../endpoint.ts'
import { Day, days, PageNumber, PageSize } from '../inputs.ts'
import { mayReadBooks } from '../permissions.ts'
import { Seen } from '../seen.ts'
import type { NewAccountOfFile } from './new-accounts.ts'
import { OldCashFlows, OpeningAmount } from './opening-inputs.ts'

export const ReportAccountTypes = ['asset', 'liability', 'equity', 'revenue', 'expense'] as const
export type ReportAccountType = (typeof ReportAccountTypes)[number]

/** With the accounts below it, as in the general ledger. */
export interface AccountBalance {
  account_id: string
  account_code: string
  account_name: string
  account_type: ReportAccountType
  /** The account's own side, on which its balances are positive. */
  balance_direction: BalanceDirection
  opening_balance: string
  total_debit: string
  total_credit: string
  balance: string
}

export interface LedgerLine {
  /** The voucher's. */
  id: string
  entry_date: string
  entry_number: string
  description: string
  debit_amount: string
  credit_amount: string
  /** Of the account, after this line. */
  balance: string
}

export interface AccountLedgerPage {
  account: { id: string; code: string; name: string }
  summary: {
    opening_balance: string
    total_debit: string
    total_credit: string
    closing_balance: string
    balance_direction: BalanceDirection
  }
  entries: LedgerLine[]
  pagination: { total: number; page: number; total_pages: number }
}

/** An account with those below it, which follow it: who adds up takes the top level alone. */
export interface GeneralLedgerAccount {
  account_id: string
  account_code: string
  account_name: string
  account_type: ReportAccountType
  balance_direction: BalanceDirection
  opening_balance: string
  total_debit: string
  total_credit: string
  closing_balance: string
  /** Of the whole range; `transactions` are the first of them. */
  line_count: number
  transactions: LedgerLine[]
}

export interface CashJournalResult {
  cashAccount: { code: string; name: string }
  openingBalance: string
  entries: LedgerLine[]
  totalDebit: string
  totalCredit: string
  closingBalance: string
}

export interface BankJournalRow extends Omit<LedgerLine, 'debit_amount' | 'credit_amount'> {
  account_id: string
  account_code: string
  account_name: string
  debit: string
  credit: string
}

/** Journals come whole; who wants more than this reads them by the month. */
export const mostJournalLines = 20_000

export const reportsApi = {
  accountBalances: endpoint('GET /api/reports/account-balances', mayReadBooks, {
    query: days({ account_type: z.enum(ReportAccountTypes).optional() }),
    mostRows: mostAccounts,
    reply: reply<AccountBalance[]>(),
  }),
  generalLedger: endpoint('GET /api/reports/general-ledger', mayReadBooks, {
    query: days({}),
    mostRows: mostAccounts,
    reply: reply<GeneralLedgerAccount[]>(),
  }),
  /** For an account with others below it, all of them together. */
  accountLedger: endpoint('GET /api/general-ledger/accounts/:id', mayReadBooks, {
    query: days({ page: PageNumber, page_size: PageSize(1000, 200) }),
    reply: reply<AccountLedgerPage>(),
  }),
  cashJournal: endpoint('GET /api/reports/cash-journal', mayReadBooks, {
    query: days({}),
    mostRows: mostJournalLines,
    reply: reply<CashJournalResult>(),
  }),
  /** Line by line for each account, by code. */
  bankJournal: endpoint('GET /api/reports/bank-journal', mayReadBooks, {
    query: days({
      /** Together with those below it. */
      account_code: z
        .string()
        .refine((code) => isValidAccountCode(code) && plays({ code }, 'bank'), '请选择银行存款科目')
        .optional(),
    }),
    mostRows: mostJournalLines,
    reply: reply<BankJournalRow[]>(),
  }),
}

export interface OpeningBalance {
  account_id: string
  opening_debit: string
  opening_credit: string
  /** What moved since the year began; of the first period what the old books told. */
  ytd_debit: string
  ytd_credit: string
}

export interface OpeningTrialBalanceResult {
  /** The day at whose end the balances stood. */
  as_of_date: string
  /** Assets equal liabilities and equity. */
  is_balanced: boolean
  debit_credit_balanced: boolean
  total_debit: string
  total_credit: string
  difference: string
  asset_total: string
  liability_total: string
  equity_total: string
}

const Period = z.uuid('请先初始化会计期间')

export interface OpeningBalanceImportResult {
  success: boolean
  /** What the user has to mend; nothing has been stored then. */
  error?: string
  lines_created: number
  /** Codes of the file that the chart doesn't have. */
  missing_accounts: string[]
  /** The same with all that is needed to open them, where only they stand in the way. */
  new_accounts?: NewAccountOfFile[]
}

/** What stands before an import replaces it. */
export interface OpeningSet {
  accounts: number
  as_of_date: string | null
}

export interface OpeningCashFlows {
  /** What the lines tell of; null unless the old books ended within a year. */
  days: { start: string; end: string } | null
  lines: { line_no: number; item_name: string; section: string; amount: string; is_paid: boolean }[]
  /** By how much cash had grown, as the accounts tell it; null where nobody has told what they moved. */
  growth: string | null
}

const OpeningAmounts = z.object({
  opening_debit: OpeningAmount,
  opening_credit: OpeningAmount,
  ytd_debit: OpeningAmount.optional(),
  ytd_credit: OpeningAmount.optional(),
})

export const openingBalancesApi = {
  list: endpoint('GET /api/opening-balances', 'entries:view', {
    query: z.object({ period_id: Period }),
    mostRows: mostAccounts,
    reply: reply<OpeningBalance[]>(),
  }),
  save: endpoint('POST /api/opening-balances/batch', 'entries:edit', {
    act: ['update', 'opening_balance'],
    largestBody: longBody,
    body: z.object({
      period_id: Period,
      balances: z
        .array(
          OpeningAmounts.extend({
            account_id: z.uuid('请从列表中重新选择'),
            /** What its writer saw stored; the save is refused where somebody has changed it since. */
            seen: OpeningAmounts.optional(),
          }),
        )
        .max(mostAccounts),
    }),
    /** The difference of debit and credit, over which no period can be closed. */
    reply: reply<{ success: true; difference: string }>(),
  }),
  /** Replaces the whole set by one from other books, as of their last day or else the last one of the month. */
  import: endpoint('POST /api/rpc/import_opening_balances', 'entries:edit', {
    act: ['import', 'opening_balance'],
    largestBody: longBody,
    body: z.object({
      p_workspace_id: z.uuid().optional(),
      p_year: z.number().int().min(1900).max(2200),
      p_month: z.number().int().min(1).max(12),
      p_as_of_date: Day.optional(),
      /** Opens the accounts that the chart lacks; their list has been read by then. */
      p_open_accounts: z.boolean().default(false),
      p_balances: z
        .array(
          z.object({
            accountCode: z.string().trim().max(50),
            accountName: z.string().trim().max(200).default(''),
            /** The account of this chart that was seen beside it, where the file has another code for it. */
            place: z.string().refine(isValidAccountCode, '请从列表中重新选择科目').optional(),
            namesAbove: z.array(z.string().trim().max(200)).max(2).optional(),
            debitAmount: OpeningAmount,
            creditAmount: OpeningAmount,
            /** What moved in the last year of the old books, up to the same day. */
            yearDebit: OpeningAmount.default(0n),
            yearCredit: OpeningAmount.default(0n),
          }),
        )
        .min(1, '未找到有效的余额数据')
        .max(mostAccounts),
    }),
    reply: reply<OpeningBalanceImportResult>(),
  }),
  present: endpoint('GET /api/opening-balances/present', 'entries:view', { reply: reply<OpeningSet>() }),
  /** What accounts can't tell of the time before the books: for what cash came in and went out. */
  cashFlows: endpoint('GET /api/opening-balances/cash-flows', 'entries:view', { reply: reply<OpeningCashFlows>() }),
  saveCashFlows: endpoint('PUT /api/opening-balances/cash-flows', 'entries:edit', {
    act: ['update', 'opening_balance'],
    body: OldCashFlows.extend({ seen: Seen }),
    reply: reply<OpeningCashFlows>(),
  }),
  zero: endpoint('POST /api/opening-balances/initialize-zero', 'entries:edit', {
    act: ['update', 'opening_balance'],
    body: z.object({ period_id: Period }),
    reply: reply<{ success: true }>(),
  }),
  validate: endpoint('POST /api/rpc/validate_opening_balance_trial_balance', 'entries:view', {
    isLogged: false,
    body: z.object({ p_period_id: Period }),
    reply: reply<OpeningTrialBalanceResult>(),
  }),
}
