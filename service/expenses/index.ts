import './reversals.ts'

export { expenseClaims } from './claims-module.ts'
export { expenseRoutes } from './routes.ts'
export { claimSearch } from './search.ts'
