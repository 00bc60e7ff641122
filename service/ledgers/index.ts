export { accountLedger, balanceOn, type Dimension, sumsByDimension } from './account-ledger.ts'
export { accountBalances, accountSums, type Range, statementLines } from './balances.ts'
export { saveOpening } from './opening.ts'
export { ledgerRoutes } from './routes.ts'
