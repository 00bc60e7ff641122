export { accountLedger, balanceOn, type Dimension, sumsByDimension } from './account-ledger.ts'
export { accountBalances, accountSums, type Range, statementLines } from './balances.ts'
export { ledgerRoutes } from './routes.ts'
export { ledgerTools } from './tools.ts'
