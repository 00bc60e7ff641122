export { periodEndRoutes } from './routes.ts'
export { transferProfit } from './transfer.ts'
export { closeYear } from './year-end.ts'
