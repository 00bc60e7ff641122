import './reversals.ts'

export { claimedInvoices } from './claimed-invoices.ts'
export { expenseClaims } from './claims-module.ts'
export { expenseRoutes } from './routes.ts'
export { claimSearch } from './search.ts'
export { expenseTools } from './tools.ts'
