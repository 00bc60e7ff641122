export { type ElectronicInvoice, invoiceIn, invoiceNumberIn } from './electronic-invoice.ts'
export { type Contents, readDocument, shortened } from './read-document.ts'
export { readTable } from './read-table.ts'
export { tableFileRoutes } from './routes.ts'
