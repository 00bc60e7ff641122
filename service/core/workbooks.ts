import writeWorkbook, { type CellObject } from 'write-excel-file/node'
import { type Cents, toDecimal } from '#domain/money.ts'
import { printed } from '#domain/table-files/print.ts'

/** The answer that saves a workbook on the reader's machine. */
export const workbookAnswer = (fileName: string, file: Uint8Array<ArrayBuffer> | Blob): Response =>
  new Response(file, {
    headers: {
      'content-type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
      'content-disposition': `attachment; filename*=UTF-8''${encodeURIComponent(fileName)}`,
    },
  })

export interface TableSheet {
  sheet: string
  /** Lines of text above the headings, the first of them its title. */
  above?: readonly string[]
  columns: readonly { title: string; width: number }[]
  /** Texts stay texts, so that numbers of people and accounts keep all their digits; cents become amounts. */
  rows: readonly (readonly (string | Cents | null)[])[]
}

const cellOf = (value: string | Cents | null): CellObject | null => {
  if (value === null || value === '') return null
  return typeof value === 'string'
    ? { value, type: String, wrap: true, alignVertical: 'top' }
    : { value: Number(toDecimal(value)), type: Number, format: '#,##0.00', alignVertical: 'top' }
}

/** A workbook of plain tables, whose headings stay in view. */
export async function tableWorkbook(sheets: readonly TableSheet[]): Promise<Uint8Array<ArrayBuffer>> {
  const workbook = writeWorkbook(
    sheets.map(({ sheet, above = [], columns, rows }) => ({
      sheet,
      columns: columns.map(({ width }) => ({ width })),
      stickyRowsCount: above.length + 1,
      data: [
        ...above.map((value, line) => [
          { value, type: String, ...(line === 0 && { fontWeight: 'bold' as const, fontSize: 14 }) },
        ]),
        columns.map(({ title }) => ({ value: title, type: String, fontWeight: 'bold' as const, wrap: true })),
        ...rows.map((row) => row.map(cellOf)),
      ],
    })),
    { features: [printed({ isOnePage: false })] },
  )
  return new Uint8Array(await workbook.toBuffer())
}
