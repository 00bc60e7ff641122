export { dailyStandings } from './daily.ts'
export { dashboardRoutes } from './routes.ts'
export { dashboardTools } from './tools.ts'
