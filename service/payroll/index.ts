export { seesTerms } from './contracts/contracts.ts'
export { withheldAmounts } from './filings/index.ts'
export { payrollRoutes } from './routes.ts'
export { payrollTools } from './tools.ts'
