import './period-tasks.ts'

export { accountLedger, balanceOn, ownBalancesOn } from './account-ledger.ts'
export { accountBalances, accountSums, type Range, readBooks, statementLines } from './balances.ts'
export { sumsByCounterparty } from './counterparties.ts'
export { sumsByDimension } from './dimension-sums.ts'
export { taxOnPurchases } from './purchase-tax.ts'
export { ledgerRoutes } from './routes.ts'
export { ledgerTools } from './tools.ts'
