export { openBasicAccount } from './accounts/basic-account.ts'
export {
  bankLineCounts,
  duplicateBankLines,
  latestIgnoredLines,
} from './doubtful-lines.ts'
export { employeeNames } from './lines/payroll-candidates.ts'
export { bankingRoutes } from './routes.ts'
export { reconciliationReportRoutes } from './settlement/report-routes.ts'
