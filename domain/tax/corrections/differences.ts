import type { TaxCorrectionTask } from './task.ts'

type Reconciled = Pick<TaxCorrectionTask, 'account_reconciliation' | 'financial_reconciliation'>

/** The four of them below a cent, one that can't be told among them. */
export function areDifferencesClosed({
  account_reconciliation: accounts,
  financial_reconciliation: books,
}: Reconciled) {
  const { cashDifference, closedAccountDifference } = accounts
  const { balanceDifference, assetBridgeDifference = 0 } = books
  const all = [cashDifference, closedAccountDifference, balanceDifference, assetBridgeDifference]
  return all.every((difference) => Math.abs(difference) < 0.01)
}

export const isReadyForDataConfirmation = (task: Reconciled & Pick<TaxCorrectionTask, 'status'>): boolean =>
  task.status === 'WAITING_FOR_DATA_CONFIRMATION' && areDifferencesClosed(task)
