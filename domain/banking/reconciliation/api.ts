import { z } from 'zod'
import { Amount, ChosenId } from '../../bookkeeping/inputs.ts'
import { endpoint, reply } from '../../endpoint.ts'
import { Day, PageSize } from '../../inputs.ts'

export interface OutstandingItem {
  id: string
  transaction_date: string
  description: string
  counterparty: string | null
  amount: string
}

export interface OutstandingGroup {
  transactions: OutstandingItem[]
  totalAmount: string
  /** How many more there are; the total holds them. */
  unlisted?: number
}

/** What one side holds and the other doesn't yet. */
export const OutstandingKinds = [
  'companyRecordedBankNot',
  'companyPaidBankNot',
  'bankRecordedCompanyNot',
  'bankPaidCompanyNot',
] as const
export type OutstandingKind = (typeof OutstandingKinds)[number]
export type OutstandingEntries = Record<OutstandingKind, OutstandingGroup>

export interface ReconciliationStatement {
  bankAccountName: string
  reconciliationStartDate: string
  reconciliationEndDate: string
  bookBalance: string
  bankStatementBalance: string
  adjustedBookBalance: string
  adjustedBankBalance: string
  /** Adjusted book balance less adjusted bank balance; balanced means 0.00. */
  difference: string
  isBalanced: boolean
  currency: string
  outstandingEntries: OutstandingEntries
  /** Where there is a difference: the lines that somebody has ignored, which the bank's balance holds. Paid ones are negative. */
  ignored?: OutstandingGroup | undefined
}

export type ReconciliationStatus = 'completed' | 'failed' | 'in_progress'

export interface ReconciliationRecord {
  id: string
  bank_account_id: string
  bank_account_name: string
  currency: string
  period_start: string
  period_end: string
  /** The same day and balance once more, by the names under which the home page reads them. */
  reconciliation_end_date: string
  bank_balance: string
  bank_statement_balance: string
  book_balance: string
  adjusted_book_balance: string
  adjusted_bank_balance: string
  difference: string
  status: ReconciliationStatus
  notes: string | null
  created_at: string
}

export interface ReconciliationRecordAnswer extends ReconciliationRecord {
  outstanding_entries: OutstandingEntries
  /** Of the period's lines, without ignored ones. */
  matched_transactions: number
  unmatched_transactions: number
  total_transactions: number
}

const period = { period_start: Day, period_end: Day }

/** The balances are those that the screen showed; the service works the statement out again and stores its own. */
export const NewReconciliationRecord = z.object({
  bank_account_id: ChosenId,
  ...period,
  bank_statement_balance: Amount,
  book_balance: Amount,
  adjusted_book_balance: Amount,
  adjusted_bank_balance: Amount,
  notes: z.string().max(2000, '备注最多2000个字符').nullish(),
})

export const reconciliationRecordsApi = {
  statement: endpoint('GET /api/reconciliation-records/statement/:account', 'entries:view', {
    query: z.object({ start_date: Day, end_date: Day, bank_statement_balance: Amount }),
    mostRows: 100_000,
    reply: reply<ReconciliationStatement>(),
  }),
  /** The latest period first, then the latest record. */
  list: endpoint('GET /api/reconciliation-records', 'entries:view', {
    query: z.object({
      bank_account_id: ChosenId.optional(),
      status: z.enum(['completed', 'failed', 'in_progress']).optional(),
      limit: PageSize(1000, 1000),
    }),
    // The home page asks for the latest one every minute.
    isBackground: true,
    reply: reply<ReconciliationRecord[]>(),
  }),
  one: endpoint('GET /api/reconciliation-records/:id', 'entries:view', {
    mostRows: 100_000,
    reply: reply<ReconciliationRecordAnswer>(),
  }),
  save: endpoint('POST /api/reconciliation-records', 'entries:edit', {
    act: ['create', 'reconciliation'],
    body: NewReconciliationRecord,
    reply: reply<ReconciliationRecord>(),
  }),
  remove: endpoint('DELETE /api/reconciliation-records/:id', 'entries:edit', {
    act: ['delete', 'reconciliation'],
    reply: reply<{ id: string }>(),
  }),
}
