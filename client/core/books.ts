import { refresh } from './cache/client.ts'

/** What shows the company's VAT invoices. */
export const invoiceFamilies = [
  'business-vat-invoices',
  'business-vat-invoice',
  'business-vat-invoice-statistics',
  'related-invoices',
  'journal-entry-evidence',
  'invoice-payments',
]

/** What shows bank accounts, the lines of their statements, or how far they agree with the books. */
export const bankFamilies = [
  'bank-accounts',
  'bank-transactions',
  'bank-transaction',
  'bank-payroll-candidates',
  'invoice-payments',
  'reconciliation-matches',
  'reconciliation-statement',
  'reconciliation-records',
  'reconciliation-details',
  'dashboard-kpis',
  'close-preflight',
  'finance-data-quality',
]

/**
 * What shows what people are paid, and whether a month can be closed with it. Drafts are worked out anew with everything
 * that changes somebody's year.
 */
export const payFamilies = ['payroll-records', 'withheld-income', 'deductions-in-force', 'close-preflight']

/** What shows deadlines: filings, reminders, duties and to-dos, each by itself or all in one calendar. */
export const calendarFamilies = [
  'tax-calendar',
  'tax-calendar-configs',
  'compliance-calendar',
  'user-custom-tasks',
  'legal-reminders',
  'tax-compliance-dashboard',
]

/** Every query family whose answers hold figures of the books, by the first element of its key. */
export const bookFamilies = [
  ...invoiceFamilies,
  ...bankFamilies,
  ...payFamilies,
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
  'opening_cash_flows',
  'validate_trial_balance',
  'balance_sheet',
  'income_statement',
  'cash_flow_statement',
  'equity_changes',
  'financial_ratios',
  'statement_line_trace',
  'tax-data-extraction',
  'tax-annual-report',
  'expense-claims',
  'expense-claim',
  'iit-filings',
  'daily-trend',
  'revenue-status',
  'tax-compliance-dashboard',
  'compliance-calendar',
]

/** For every write that changes the books. */
export const invalidateBooks = (): Promise<void> => refresh(bookFamilies)
