export { payrollRoutes } from './routes.ts'
export { payrollTools } from './tools.ts'
