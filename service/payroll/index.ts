export { seesTerms } from './contracts/contracts.ts'
export { payrollRoutes } from './routes.ts'
export { payrollTools } from './tools.ts'
