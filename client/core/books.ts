import { refresh } from './query/client.ts'

/** Every query family whose answers hold figures of the books, by the first element of its key. */
export const bookFamilies = [
  'journal-entries',
  'journal-entry',
  'next-entry-number',
  'account-balances',
  'general-ledger',
  'account-ledger',
  'auxiliary-ledger',
  'auxiliary-summary',
  'custom-ledger',
  'cash-journal',
  'bank-journal',
  'trial-balance',
  'multi-column-ledger',
  'multi-column-summary',
  'opening_balances',
  'validate_trial_balance',
  'balance_sheet',
  'income_statement',
  'cash_flow_statement',
  'equity_changes',
  'financial_ratios',
  'statement_line_trace',
  'close-preflight',
  'finance-data-quality',
  'tax-data-extraction',
]

/** For every write that changes the books. */
export const invalidateBooks = (): Promise<void> => refresh(bookFamilies)
