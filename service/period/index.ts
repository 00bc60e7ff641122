export { type ClosingPeriod, periodCloses } from './events.ts'
export { assertOpen, holdPeriods, isOpen } from './lock.ts'
export { periodRoutes } from './routes.ts'
export { openDueYears, openMonths, openYear } from './year.ts'
