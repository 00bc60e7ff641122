export { lossesBefore, openLossesFor, takeLosses } from './losses.ts'
export { researchOf, superDeductionUntil } from './research.ts'
export { deductionRoutes } from './routes.ts'
