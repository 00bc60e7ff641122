export { periodRoutes } from './routes.ts'
export { openMonths, openYear } from './year.ts'
