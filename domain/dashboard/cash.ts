import type { ReconciliationRecord } from '../banking/reconciliation/api.ts'
import { addDays, type Day, firstOfMonth } from '../dates.ts'
import { toCents, toDecimal } from '../money.ts'
import type { DashboardKpis } from './api.ts'

/** Cash as the bank tells it, beside what the books say. */
interface BankSourcedCash {
  book_balance: string
  statement_balance: string
  reconciliation_difference: string
  reconciliation_status: string
  reconciliation_end_date?: Day
  balance_source: 'bank_reconciliation'
}

export type HomeFigures = Omit<DashboardKpis, 'cash'> & { cash: DashboardKpis['cash'] & Partial<BankSourcedCash> }

/** Whose balance it is, where that isn't the books'. */
export const cashLabelOf = (figures: HomeFigures | undefined): string =>
  figures?.cash.balance_source === 'bank_reconciliation' ? '现金余额（银行）' : '现金余额'

type Reconciliation = Pick<ReconciliationRecord, 'status'> &
  Partial<{
    [Field in 'adjusted_bank_balance' | 'bank_balance' | 'book_balance' | 'difference' | 'reconciliation_end_date']:
      | string
      | null
  }>

/** As long as the books stand as they did then, and in the month after: later the bank's balance is one of the past. */
export function stillHolds(
  { reconciliation_end_date: end, book_balance: book }: Reconciliation,
  { balance, last_entry_date: last }: DashboardKpis['cash'],
  today: Day,
): boolean {
  if (book && toCents(book) !== toCents(balance)) return false
  return !end || (end >= addDays(firstOfMonth(today), -1) && (!last || last <= end))
}

/** Shows what the bank has confirmed in place of the books' balance. */
export function applyBankReconciliation(kpis: DashboardKpis, record: Reconciliation | undefined): HomeFigures {
  const statement = record?.adjusted_bank_balance ?? record?.bank_balance
  if (record?.status !== 'completed' || !statement) return kpis
  const book = record.book_balance ?? kpis.cash.balance
  const { reconciliation_end_date: end } = record
  return {
    ...kpis,
    cash: {
      ...kpis.cash,
      balance: statement,
      book_balance: book,
      statement_balance: statement,
      reconciliation_difference: record.difference ?? toDecimal(toCents(book) - toCents(statement)),
      reconciliation_status: record.status,
      ...(end && { reconciliation_end_date: end }),
      balance_source: 'bank_reconciliation',
    },
  }
}
