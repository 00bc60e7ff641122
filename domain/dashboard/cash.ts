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

type Reconciliation = Pick<ReconciliationRecord, 'status'> &
  Partial<{
    [Field in 'adjusted_bank_balance' | 'bank_balance' | 'book_balance' | 'difference' | 'reconciliation_end_date']:
      | string
      | null
  }>

/** An older one would tell of a month that is long over. */
export const isFreshReconciliation = ({ reconciliation_end_date: end }: Reconciliation, today: Day): boolean =>
  !end || end >= addDays(firstOfMonth(today), -1)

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
