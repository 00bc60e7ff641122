export { periodRoutes } from './routes.ts'
export { openYear } from './year.ts'
