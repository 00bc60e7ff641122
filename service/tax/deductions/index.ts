export { openLossesFor, takeLosses } from './losses.ts'
export { superDeductionUntil } from './research.ts'
export { deductionRoutes } from './routes.ts'
