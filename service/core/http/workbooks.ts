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
  below?: readonly string[]
}

const frame = { borderStyle: 'thin', alignVertical: 'center', wrap: true } as const

const cellOf = (value: string | Cents | null): CellObject =>
  typeof value === 'bigint'
    ? { ...frame, value: Number(toDecimal(value)), type: Number, format: '#,##0.00' }
    : { ...frame, value: value ?? '', type: String }

const headingOf = ({ title }: { title: string }): CellObject => ({
  ...frame,
  value: title,
  type: String,
  align: 'center',
  fontWeight: 'bold',
  backgroundColor: '#F0F2F5',
})

const line = (value: string): CellObject[] => [{ value, type: String }]
const titleLine = (value: string): CellObject[] => [{ value, type: String, fontWeight: 'bold', fontSize: 14 }]

/** In characters that an upright sheet of paper shows legibly. */
const uprightWidth = 110

/** A workbook of plain tables, whose headings stay in view. */
export async function tableWorkbook(sheets: readonly TableSheet[]): Promise<Uint8Array<ArrayBuffer>> {
  const workbook = writeWorkbook(
    sheets.map(({ sheet, above = [], columns, rows, below = [] }) => ({
      sheet,
      columns: columns.map(({ width }) => ({ width })),
      stickyRowsCount: above.length + 1,
      ...(columns.reduce((sum, { width }) => sum + width, 0) > uprightWidth && { orientation: 'landscape' as const }),
      data: [
        ...above.map((text, place) => (place === 0 ? titleLine(text) : line(text))),
        columns.map(headingOf),
        ...rows.map((row) => row.map(cellOf)),
        ...below.map(line),
      ],
    })),
    { features: [printed({ isOnePage: false })] },
  )
  return new Uint8Array(await workbook.toBuffer())
}
