export { type ClosingPeriod, periodCloses } from './events.ts'
export { assertOpen, isOpen } from './lock.ts'
export { periodRoutes } from './routes.ts'
export { openMonths, openYear } from './year.ts'
