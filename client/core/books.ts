import { queryClient } from './query/client.ts'

/** Every query family whose answers hold figures of the books, by the first element of its key. */
export const bookFamilies = [
  'journal-entries',
  'journal-entry',
  'next-entry-number',
  'account-balances',
  'general-ledger',
  'account-ledger',
  'auxiliary-ledger',
  'custom-ledger',
  'cash-journal',
  'bank-journal',
  'trial-balance',
  'multi-column-ledger',
  'opening_balances',
  'validate_trial_balance',
  'balance_sheet',
  'income_statement',
  'cash_flow_statement',
  'financial_ratios',
  'statement_line_trace',
  'finance-data-quality',
  'tax-data-extraction',
]

const families = new Set<unknown>(bookFamilies)

/** For every write that changes the books: what the screens show is read anew, the rest when it is next shown. */
export const invalidateBooks = (): Promise<void> =>
  queryClient.invalidateQueries({ predicate: ({ queryKey }) => families.has(queryKey[0]) })
