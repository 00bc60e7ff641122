export { openBasicAccount } from './accounts/basic-account.ts'
export { accountToPayFrom } from './accounts/pay-from.ts'
export { type DocumentFacts, type DocumentKind, documentFacts } from './document-facts.ts'
export {
  bankLineCounts,
  duplicateBankLines,
  latestIgnoredLines,
} from './doubtful-lines.ts'
export { answerBooking } from './invoices/answer-booking.ts'
export { invoiceRecounted } from './invoices/change-invoice.ts'
export { type KnownPurchase, knownPurchases, linkPurchases } from './invoices/known-purchases.ts'
export { identifierOf, invoiceLinks } from './invoices/read-invoices.ts'
export { employeeNames } from './lines/payroll-candidates.ts'
export { bankingRoutes } from './routes.ts'
export { bankLineSearch, invoiceSearch } from './search.ts'
export { reconciliationReportRoutes } from './settlement/report-routes.ts'
export { bankingTools } from './tools.ts'
