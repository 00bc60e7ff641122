/*
 * Reckons how far a correction workbook is from adding up, and decides whether its data can be
 * confirmed. Sums are done in cents and turned into yuan at the end; the checks then work on those
 * yuan, as a task carries them.
 */
import { type Cents, sumOf } from '../../money.ts'
import type { AccountReconciliation, FinancialReconciliation, TaxCorrectionTask } from './task.ts'
import { inYuan } from './task.ts'
import type { CorrectionWorkbook } from './workbook.ts'

/**
 * A `TaxCorrectionTask` has both fields, so it can be passed to the checks as it is.
 */
export interface Reconciled {
  account_reconciliation: AccountReconciliation
  financial_reconciliation: FinancialReconciliation
}

/** `bookAssets` are those at the year's end, undefined where the books begin later. */
export function differencesOf({ accounts, figures }: CorrectionWorkbook, bookAssets: Cents | undefined): Reconciled {
  // An account without a closing balance counts as 0.
  const closingOf = (isClosed: boolean) =>
    sumOf(accounts.filter((account) => account.isClosed === isClosed).map(({ closing = 0n }) => closing))
  const { cash = 0n, totalAssets = 0n, liabilities = 0n, equity = 0n, correctedAssets } = figures
  return {
    account_reconciliation: {
      cashDifference: inYuan(closingOf(false) - cash),
      closedAccountDifference: inYuan(closingOf(true)),
    },
    financial_reconciliation: {
      balanceDifference: inYuan(totalAssets - liabilities - equity),
      ...(bookAssets !== undefined && { assetBridgeDifference: inYuan(totalAssets - bookAssets - correctedAssets) }),
    },
  }
}

/** The four of them below a cent; one that can't be told doesn't count. */
export function areDifferencesClosed({
  account_reconciliation: accounts,
  financial_reconciliation: books,
}: Reconciled): boolean {
  const { cashDifference, closedAccountDifference } = accounts
  const { balanceDifference, assetBridgeDifference = 0 } = books
  const all = [cashDifference, closedAccountDifference, balanceDifference, assetBridgeDifference]
  // Figures in whole cents pass only at zero: a single cent, 0.01, is already open, in either
  // direction.
  return all.every((difference) => Math.abs(difference) < 0.01)
}

/**
 * Closed differences alone are not enough: in any other status the answer is no.
 */
export const isReadyForDataConfirmation = (task: Reconciled & Pick<TaxCorrectionTask, 'status'>): boolean =>
  task.status === 'WAITING_FOR_DATA_CONFIRMATION' && areDifferencesClosed(task)
