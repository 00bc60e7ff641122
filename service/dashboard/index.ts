export { dashboardRoutes } from './routes.ts'
export { dailyStandings } from './standings.ts'
export { dashboardTools } from './tools.ts'
