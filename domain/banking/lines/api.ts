import { z } from 'zod'
import { ChosenId } from '../../bookkeeping/inputs.ts'
import { endpoint, reply, upload } from '../../endpoint.ts'
import { Day, PageNumber, PageSize } from '../../inputs.ts'

export const BankTransactionStatuses = ['unmatched', 'matched', 'manual', 'ignored'] as const
/** `manual` is only read: a match by hand is `matched` like any other. */
export type BankTransactionStatus = (typeof BankTransactionStatuses)[number]

/** As the bank sees it: `debit` is money paid out, `credit` money received. */
const BankTransactionTypes = ['debit', 'credit'] as const
export type BankTransactionType = (typeof BankTransactionTypes)[number]

export interface BankTransaction {
  id: string
  bank_account_id: string
  transaction_date: string
  transaction_type: BankTransactionType
  amount: string
  currency: string
  description: string
  counterparty: string | null
  reference_number: string | null
  status: BankTransactionStatus
  matched_journal_entry_id: string | null
  notes: string | null
}

export interface BankTransactionDetail extends BankTransaction {
  /** On which the books keep its bank account. */
  ledger_account_id: string
}

/** A line that looks like a wage payment. */
export interface BankPayrollCandidate extends BankTransaction {
  /** `needs_employee` where nobody on the roster has the name. */
  payroll_match_status: 'needs_employee' | 'suggested'
}

export interface BankStatementImport {
  imported: number
  /** The account has them already. */
  skipped: number
  /** Each names its row and the reason. */
  errors: string[]
}

export const bankTransactionsApi = {
  /** Newest first, then by id, so that pages read side by side fit together. */
  list: endpoint('GET /api/bank-transactions', 'entries:view', {
    query: z.object({
      bank_account_id: ChosenId.optional(),
      status: z.enum(BankTransactionStatuses).optional(),
      transaction_type: z.enum(BankTransactionTypes).optional(),
      start_date: Day.optional(),
      end_date: Day.optional(),
      page: PageNumber,
      limit: PageSize(200, 200),
    }),
    reply: reply<{ items: BankTransaction[]; pagination: { total: number; page: number; total_pages: number } }>(),
  }),
  payrollCandidates: endpoint('GET /api/bank-transactions/payroll-candidates', 'entries:view', {
    reply: reply<{ items: BankPayrollCandidate[] }>(),
  }),
  one: endpoint('GET /api/bank-transactions/:id', 'entries:view', { reply: reply<BankTransactionDetail>() }),
  /** Marks a line as a duplicate, or takes that back. Matches change elsewhere. */
  update: endpoint('PUT /api/bank-transactions/:id', 'entries:edit', {
    act: ['update', 'bank_transaction'],
    body: z.object({ status: z.enum(['unmatched', 'ignored']) }),
    reply: reply<BankTransaction>(),
  }),
  /**
   * The same for the whole import that brought a line, such as a statement of another account. What is matched stays as
   * it is; taken back are those that were ignored together with the line.
   */
  updateImport: endpoint('PUT /api/bank-transactions/:id/import', 'entries:edit', {
    act: ['update', 'bank_transaction'],
    body: z.object({ status: z.enum(['unmatched', 'ignored']) }),
    reply: reply<{ changed: number; matched: number }>(),
  }),
  /** The form's parts are `file` and `bank_account_id`. */
  import: endpoint('POST /api/bank-transactions/import', 'entries:edit', {
    act: ['import', 'bank_transaction'],
    body: upload,
    // A year of a busy account, of which each row may be refused.
    mostRows: 20_000,
    reply: reply<BankStatementImport>(),
  }),
}
