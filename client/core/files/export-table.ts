/*
 * Turns tables into Excel and PDF files and hands them to the browser's downloads. For Excel,
 * records pass through sheetRows, which puts texts and headings above them, and the columns are
 * measured to choose the paper's direction. For PDF, rows of finished text are drawn through
 * savePdf, which loads the font, numbers the pages and also serves other documents with their own
 * drawing. The libraries are imported only when something is exported. A failure is logged with
 * its cause and reaches the caller as one short error.
 */
import type { jsPDF } from 'jspdf'
import type { UserOptions } from 'jspdf-autotable'
import type { Cell, CellObject } from 'write-excel-file/browser'
import { printed } from '#domain/table-files/print.ts'
import { loadCjkFont } from './cjk-font.ts'
import { downloadBlob } from './download.ts'

export interface TableExportOptions {
  /** Without its ending. */
  fileName: string
  sheetName?: string
  title?: string
  companyName?: string
  /** The period, or when the table was made. */
  periodInfo?: string
}

const twoDigits = (number: number): string => String(number).padStart(2, '0')

/** The reader's clock: 20250301_093005. */
export function exportTimestamp(now = new Date()): string {
  const day = [now.getMonth() + 1, now.getDate()].map(twoDigits).join('')
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(twoDigits).join('')
  return `${now.getFullYear()}${day}_${time}`
}

export const buildExportFileName = (base: string, suffix = ''): string => `${base}_${exportTimestamp()}${suffix}`

const isCell = (value: unknown): value is CellObject =>
  typeof value === 'object' && value !== null && Object.hasOwn(value, 'value')

/** A record may bring cells with a look of their own. */
const cellOf = (value: unknown): Cell => {
  // Only null and undefined become empty; zero and false are kept as values.
  if (value === null || value === undefined) return ''
  const isPlain = ['string', 'number', 'boolean'].includes(typeof value) || value instanceof Date || isCell(value)
  return isPlain ? (value as Cell) : String(value)
}

const contentOf = (cell: unknown): unknown => (isCell(cell) ? cell.value : cell)

/** Stands over figures where they stand. */
function headingOf(field: string, records: readonly Record<string, unknown>[]): CellObject {
  // The first number found decides, so blanks at the top of an amount column do not send its
  // heading to the left. A cell that brings its own alignment passes it on to the heading.
  const figure = records.map((record) => record[field]).find((cell) => typeof contentOf(cell) === 'number')
  const align = isCell(figure) && figure.align ? figure.align : figure === undefined ? 'left' : 'right'
  return { value: field, type: String, fontWeight: 'bold', align }
}

/** The company, the title and the period above the table; its columns are the fields of the first record. */
export function sheetRows(
  records: readonly Record<string, unknown>[],
  { companyName, title, periodInfo }: Omit<TableExportOptions, 'fileName'>,
): Cell[][] {
  const fields = Object.keys(records[0] ?? {})
  const headings = fields.map((field) => headingOf(field, records))
  // Text beside a figure would touch it.
  const isBeside = fields.map((_, place) => headings[place]?.align === 'left' && headings[place - 1]?.align === 'right')
  // With the columns 科目, 金额 and 备注, the note stands left just after figures that stand right, so
  // its heading and its texts are indented by one.
  const apart = (cell: Cell, place: number): Cell =>
    isBeside[place] && typeof cell === 'string' ? { value: cell, type: String, align: 'left', indent: 1 } : cell
  return [
    ...(companyName ? [[companyName], []] : []),
    ...(title ? [[{ value: title, type: String, fontWeight: 'bold', fontSize: 14 } as const]] : []),
    ...(periodInfo ? [[periodInfo], []] : []),
    ...(fields.length > 0
      ? [
          headings.map((heading, place) => (isBeside[place] ? { ...heading, indent: 1 } : heading)),
          ...records.map((record) => fields.map((field, place) => apart(cellOf(record[field]), place))),
        ]
      : []),
  ]
}

/**
 * Measures a number much as the sheet shows it: 1234.5 counts as 1,234.50, eight characters.
 */
const twoDecimals = new Intl.NumberFormat('en', { minimumFractionDigits: 2 })

/** In characters; Chinese ones take the room of two. */
const roomOf = (cell: unknown): number => {
  const value = contentOf(cell)
  const text = typeof value === 'number' ? twoDecimals.format(value) : String(value ?? '')
  // Goes by whole code points, so a character made of two code units is counted once. 甲公司 takes 6,
  // 1001 takes 4.
  return [...text].reduce((room, char) => room + (char > '\u2e80' ? 2 : 1), 0)
}

/** As wide as what it holds, so that a table fits on a sheet of paper. */
function columnWidth(records: readonly Record<string, unknown>[], field: string): number {
  const widest = records.reduce((most, record) => Math.max(most, roomOf(record[field])), roomOf(field))
  // Three characters of air, but no less than 8 and no more than 60 in all: if the widest content
  // is 1,234.50, the column gets 11.
  return Math.min(Math.max(widest + 3, 8), 60)
}

/** In characters that a sheet lying on its side shows legibly. */
const legibleWidth = 200
/**
 * A sheet whose columns add up to more than this is laid on its side.
 */
const uprightWidth = 120

/** Whatever number a table holds is an amount. */
const asAmount = (cell: Cell): Cell =>
  typeof cell === 'number' ? { value: cell, type: Number, format: '#,##0.00' } : cell

interface WorkbookOptions extends TableExportOptions {
  /** Where it is printed; else as many as its rows need. */
  isOnePage?: boolean
}

export async function exportToExcel(
  records: readonly Record<string, unknown>[],
  { fileName, sheetName = 'Sheet1', isOnePage = false, ...texts }: WorkbookOptions,
): Promise<void> {
  try {
    const { default: writeWorkbook } = await import('write-excel-file/browser')
    const columns = Object.keys(records[0] ?? {}).map((field) => ({ width: columnWidth(records, field) }))
    const rows = sheetRows(records, texts).map((cells) => cells.map(asAmount))
    // When there are columns, the rows end with one for each record, so the rest stands above
    // them. Company, blank, title, period, blank and headings make 6, with the headings last; that
    // many rows stay in view while scrolling.
    const headingRow = rows.length - records.length
    // A sum of 100 stays upright, 130 is laid on its side and asks for one page across, and 250
    // asks for two.
    const width = columns.reduce((sum, column) => sum + column.width, 0)
    const workbook = writeWorkbook(
      rows,
      {
        sheet: sheetName,
        columns,
        dateFormat: 'yyyy-mm-dd',
        ...(!isOnePage && { stickyRowsCount: headingRow, stickyColumnsCount: 1 }),
        ...(width > uprightWidth && { orientation: 'landscape' }),
      },
      {
        fontFamily: 'Arial',
        features: [
          printed({ isOnePage, pagesWide: Math.ceil(width / legibleWidth), ...(!isOnePage && { headingRow }) }),
        ],
      },
    )
    downloadBlob(await workbook.toBlob(), `${fileName}.xlsx`)
  } catch (error) {
    console.error('[exportToExcel] Export failed:', error)
    throw new Error('Excel 导出失败')
  }
}

interface PdfExportOptions extends Omit<TableExportOptions, 'sheetName'> {
  title: string
  orientation?: 'portrait' | 'landscape'
}

const margin = 14
/**
 * The PDF writer gives its line height in points even though the document counts in millimetres.
 */
export const millimetresOfPoint = 0.3528
/** In characters. */
const longestWhole = 20
/** Not the code of an account, such as 1002.01. */
const isFigure = (text = ''): boolean => /^-?\d{1,3}(,\d{3})*\.\d\d$/.test(text)

/** Saves a document in our own font, its pages numbered. */
export async function savePdf(
  fileName: string,
  orientation: 'portrait' | 'landscape',
  draw: (pdf: jsPDF, autoTable: (pdf: jsPDF, options: UserOptions) => void) => void,
  footOf = (page: number, pages: number) => `第 ${page} 页 / 共 ${pages} 页`,
): Promise<void> {
  try {
    const [{ jsPDF }, { autoTable }] = await Promise.all([import('jspdf'), import('jspdf-autotable')])
    const pdf = new jsPDF({ orientation, unit: 'mm', format: 'a4' })
    // Has to come before the drawing, which measures and writes its text in this font.
    await loadCjkFont(pdf)
    draw(pdf, autoTable)
    const { width, height } = pdf.internal.pageSize
    // Counted only now, since the drawing may have added pages; the feet need the final number.
    const pages = pdf.getNumberOfPages()
    pdf.setFontSize(8)
    for (let page = 1; page <= pages; page += 1) {
      pdf.setPage(page)
      pdf.text(footOf(page, pages), width / 2, height - 10, { align: 'center' })
    }
    downloadBlob(pdf.output('blob'), `${fileName}.pdf`)
  } catch (error) {
    console.error('[exportToPDF] Export failed:', error)
    throw new Error('PDF 导出失败')
  }
}

/**
 * Cells belong to headers by their place, and must come as finished text: nothing is formatted
 * here.
 */
export function exportToPDF(
  headers: readonly string[],
  rows: readonly (readonly string[])[],
  { fileName, title, companyName, periodInfo, orientation = 'portrait' }: PdfExportOptions,
): Promise<void> {
  return savePdf(fileName, orientation, (pdf, autoTable) => {
    let top = 20
    const write = (text: string | undefined, size: number, height: number) => {
      if (!text) return
      pdf.setFontSize(size)
      const lines: string[] = pdf.splitTextToSize(text, pdf.internal.pageSize.width - 2 * margin)
      pdf.text(lines, margin, top)
      // The given height covers the first line, and each further one adds its own: a title of size
      // 16 that breaks once moves the table down by 10 and about 6.5 mm.
      top += height + (lines.length - 1) * pdf.getLineHeight() * millimetresOfPoint
    }
    write(companyName, 12, 8)
    write(title, 16, 10)
    write(periodInfo, 10, 10)

    // Handed to the table by name, which would otherwise write in its own default font, and that
    // has no Chinese characters.
    const { fontName: font } = pdf.getFont()
    // One amount is enough to make a column one of figures: 1,002.00 counts, but 1002.01 does not,
    // for want of the comma.
    const hasFigures = headers.map((_, place) => rows.some((cells) => isFigure(cells[place])))
    // Only what is long gives way: days and amounts stay on one line.
    const isShort = headers.map((_, place) => rows.every((cells) => (cells[place] ?? '').length <= longestWhole))
    // A column with a single cell of more than 20 characters gets no entry here, and so may be
    // narrowed and broken into lines.
    const columnStyles = Object.fromEntries(
      isShort.flatMap((short, place) => (short ? [[place, { cellWidth: 'wrap' as const }]] : [])),
    )
    // Columns that find no room go on over the page, beside the first one again.
    const spread = headers.length > 9 ? { horizontalPageBreak: true, horizontalPageBreakRepeat: 0 } : {}
    autoTable(pdf, {
      startY: top,
      head: [[...headers]],
      body: rows.map((cells) => [...cells]),
      styles: { font, fontSize: 9, cellPadding: 2 },
      columnStyles,
      headStyles: { font, fontStyle: 'bold', fillColor: [66, 139, 202], textColor: 255 },
      alternateRowStyles: { fillColor: [245, 245, 245] },
      // Runs for the headings too, so that they stand right above their amounts.
      didParseCell: ({ cell, column }) => {
        if (hasFigures[column.index]) cell.styles.halign = 'right'
      },
      margin: { top: 10, bottom: 10, left: margin, right: margin },
      ...spread,
    })
  })
}
