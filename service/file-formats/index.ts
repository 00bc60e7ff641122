export { type ElectronicInvoice, invoiceIn, invoiceNumberIn, readElectronicInvoice } from './electronic-invoice.ts'
export { labelReader } from './labelled-text.ts'
export { anyInvoiceIn, kindOfPaper } from './paper-kind.ts'
export { type ArchivedFile, readXmlArchive } from './read-archive.ts'
export {
  type Contents,
  type DocumentPage,
  readDocument,
  readWhole,
  shortened,
  type WholeDocument,
} from './read-document.ts'
export { type Receipt, receiptIn, receiptOf } from './read-receipt.ts'
export { readSheets, readTable } from './read-table.ts'
export { tableFileRoutes } from './routes.ts'
export { textPdf } from './text-pdf.ts'
export { changeCells, readCells } from './workbook-cells.ts'
