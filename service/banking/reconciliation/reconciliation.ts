import type { ReconciliationStatement } from '#domain/banking/reconciliation/api.ts'
import { ReconciliationInputMessages } from '#domain/banking/reconciliation/reconciliation-input.ts'
import type { Day } from '#domain/dates.ts'
import { type Cents, toCents, toDecimal } from '#domain/money.ts'
import type { Db } from '../../core/database/database.ts'
import { refuse } from '../../core/refusal.ts'
import { bookBalanceOn } from '../accounts/book-balance.ts'
import { findBankAccount } from '../accounts/read-accounts.ts'
import { ignoredUntil, outstandingOn } from '../outstanding.ts'

export interface ReconciliationWish {
  bankAccountId: string
  start: Day
  end: Day
  /** What the bank's own statement says for the end of the last day. */
  bankBalance: Cents
  /** Of each kind of outstanding items; all without it. */
  mostItems?: number
}

/** Books and bank at the end of the last day, each put right by what only the other one holds. */
export async function reconciliationOf(
  db: Db,
  { bankAccountId, start, end, bankBalance, mostItems }: ReconciliationWish,
): Promise<ReconciliationStatement> {
  if (start > end) throw refuse(422, 'PERIOD_ORDER', ReconciliationInputMessages.PERIOD_ORDER)
  const account = await findBankAccount(db, bankAccountId)
  const bookBalance = await bookBalanceOn(db, account, end)
  const outstanding = await outstandingOn(db, account.id, end, mostItems)
  const total = (kind: keyof typeof outstanding) => toCents(outstanding[kind].totalAmount)
  const adjustedBook = bookBalance + total('bankRecordedCompanyNot') - total('bankPaidCompanyNot')
  const adjustedBank = bankBalance + total('companyRecordedBankNot') - total('companyPaidBankNot')
  return {
    bankAccountName: account.accountName,
    reconciliationStartDate: start,
    reconciliationEndDate: end,
    bookBalance: toDecimal(bookBalance),
    bankStatementBalance: toDecimal(bankBalance),
    adjustedBookBalance: toDecimal(adjustedBook),
    adjustedBankBalance: toDecimal(adjustedBank),
    difference: toDecimal(adjustedBook - adjustedBank),
    isBalanced: adjustedBook === adjustedBank,
    currency: account.currency,
    outstandingEntries: outstanding,
    ...(adjustedBook !== adjustedBank && { ignored: await ignoredUntil(db, account.id, end) }),
  }
}
