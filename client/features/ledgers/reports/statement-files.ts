import type { CellObject } from 'write-excel-file/browser'
import { buildExportFileName, exportToExcel, savePdf } from '#client/core/files/export-table.ts'
import { formatFigure } from '#domain/money.ts'
import { rowsOf, type Sheet, type SheetPart, type SheetRow } from './sheets.ts'

const nameOf = ({ header }: Sheet): string => header.taxpayer_name || '公司名称'

const periodOf = ({ header, isDay }: Sheet): string =>
  isDay ? `期末日期: ${header.period_end}` : `所属期: ${header.period_start} 至 ${header.period_end}`

const titlesOf = ({ title, columns }: SheetPart): string[] => ['行次', title, ...columns]

function cellsOf({ no, name, amounts, level, mark }: SheetRow, width: number): CellObject[] {
  const look = mark ? ({ fontWeight: 'bold' } as const) : {}
  const figures = Array.from({ length: width }, (_, place): CellObject => {
    const amount = amounts[place]
    return amount === undefined ? { value: '' } : { value: Number(amount), type: Number, format: '#,##0.00', ...look }
  })
  const number: CellObject = no === null ? { value: '' } : { value: no, type: Number, align: 'center' }
  return [number, { value: name, type: String, indent: level, ...look }, ...figures]
}

/** One part below the other; the later ones begin with a heading of their own. */
export function workbookRecords({ parts }: Sheet): Record<string, CellObject>[] {
  const [first] = parts
  if (!first) return []
  const fields = titlesOf(first)
  const record = (cells: readonly CellObject[]) =>
    Object.fromEntries(fields.map((field, place) => [field, cells[place] ?? { value: '' }]))
  const heading = (value: string): CellObject => ({ value, type: String, fontWeight: 'bold' })
  return parts.flatMap((part) => [
    ...(part === first ? [] : [record(titlesOf(part).map(heading))]),
    ...rowsOf(part).map((row) => record(cellsOf(row, part.columns.length))),
  ])
}

export async function saveWorkbook(sheet: Sheet): Promise<string> {
  const fileName = buildExportFileName(sheet.name)
  const texts = { title: sheet.name, sheetName: sheet.name, companyName: nameOf(sheet), periodInfo: periodOf(sheet) }
  await exportToExcel(workbookRecords(sheet), { fileName, ...texts })
  return `Excel 导出成功: ${fileName}.xlsx`
}

/** The sides of a balance sheet end on one line, as on the official form: what is missing stands above the last group. */
function besideEachOther(parts: readonly SheetPart[]): SheetRow[][] {
  const sides = parts.map((part) => {
    const last = part.groups.slice(-1)
    return { before: rowsOf({ ...part, groups: part.groups.slice(0, -1) }), last: rowsOf({ ...part, groups: last }) }
  })
  const height = Math.max(...sides.map(({ before, last }) => before.length + last.length))
  const blank: SheetRow = { no: null, name: '', amounts: [], level: 0 }
  return sides.map(({ before, last }) => [
    ...before,
    ...Array<SheetRow>(height - before.length - last.length).fill(blank),
    ...last,
  ])
}

const textsOf = ({ no, name, amounts }: SheetRow, width: number): string[] => [
  String(no ?? ''),
  name,
  ...Array.from({ length: width }, (_, place) => (amounts[place] === undefined ? '' : formatFigure(amounts[place]))),
]

interface Table {
  head: string[]
  /** For each row its texts, and which line of the statement each of them belongs to. */
  body: { texts: string[]; rows: SheetRow[] }[]
}

/** Beside each other, or each for itself. */
function tablesOf({ parts, isDay }: Sheet): Table[] {
  if (!isDay)
    return parts.map((part) => ({
      head: titlesOf(part),
      body: rowsOf(part).map((row) => ({ texts: textsOf(row, part.columns.length), rows: [row] })),
    }))
  const sides = besideEachOther(parts)
  const lines = sides[0]?.map((_, place) => sides.flatMap((side) => side[place] ?? [])) ?? []
  return [
    {
      head: parts.flatMap(titlesOf),
      body: lines.map((rows) => ({
        texts: rows.flatMap((row, side) => textsOf(row, parts[side]?.columns.length ?? 0)),
        rows,
      })),
    },
  ]
}

const side = 14
const signatures = ['单位负责人：', '主管会计工作负责人：', '会计机构负责人：']
const millimetres = 0.3528

/** One sheet of paper to print and sign: rows are as high as the page allows. */
export async function savePrintout(sheet: Sheet): Promise<string> {
  const fileName = buildExportFileName(sheet.name)
  const { header, name, isDay } = sheet
  await savePdf(fileName, isDay ? 'landscape' : 'portrait', (pdf, autoTable) => {
    const { width, height } = pdf.internal.pageSize
    const write = (text: string, top: number, align: 'left' | 'center' | 'right') =>
      pdf.text(text, { left: side, center: width / 2, right: width - side }[align], top, { align })
    pdf.setFontSize(16)
    write(name, 17, 'center')
    pdf.setFontSize(9)
    write(header.report_code, 17, 'right')
    write(`编制单位：${nameOf(sheet)}`, 25, 'left')
    write(periodOf(sheet), 25, 'center')
    write(`单位：${header.unit}`, 25, 'right')

    const tables = tablesOf(sheet)
    const lines = tables.reduce((sum, { body }) => sum + body.length + 1, 0)
    const [top, foot] = [28, 30]
    const rowHeight = Math.min(6.6, (height - top - foot - 4 * (tables.length - 1)) / lines)
    const fontSize = Math.min(9, (rowHeight * 0.68) / millimetres)
    const { fontName: font } = pdf.getFont()
    let startY = top
    for (const { head, body } of tables) {
      const each = head.length / (body[0]?.rows.length ?? 1)
      const room = (width - 2 * side) / (body[0]?.rows.length ?? 1)
      const numberWidth = 9
      const amountWidth = each > 4 ? 22.5 : isDay ? 30 : 36
      const nameWidth = room - numberWidth - amountWidth * (each - 2)
      autoTable(pdf, {
        startY,
        theme: 'grid',
        head: [head],
        body: body.map(({ texts }) => texts),
        margin: { left: side, right: side, bottom: 10 },
        styles: {
          font,
          fontSize,
          minCellHeight: rowHeight,
          valign: 'middle',
          cellPadding: { vertical: 0, horizontal: 1.2 },
          textColor: 20,
          lineColor: 90,
          lineWidth: 0.1,
        },
        headStyles: { fontStyle: 'normal', halign: 'center', fillColor: 235, textColor: 20 },
        columnStyles: Object.fromEntries(
          head.map((_, place) => [place, { cellWidth: [numberWidth, nameWidth][place % each] ?? amountWidth }]),
        ),
        didParseCell: ({ cell, column, row, section }) => {
          if (section !== 'body') return
          const line = body[row.index]?.rows[Math.floor(column.index / each)]
          const place = column.index % each
          cell.styles.halign = place === 0 ? 'center' : place === 1 ? 'left' : 'right'
          if (place === 1 && line) cell.styles.cellPadding = { vertical: 0, right: 1, left: 1.2 + 3 * line.level }
          if (line?.mark === 'total' || line?.mark === 'subtotal') cell.styles.fillColor = 245
        },
        didDrawPage: ({ cursor }) => {
          startY = (cursor?.y ?? startY) + 4
        },
      })
    }
    pdf.setFontSize(9)
    const signing = (width - 2 * side) / signatures.length
    signatures.forEach((who, place) => {
      pdf.text(who, side + place * signing, height - 18)
    })
  })
  return `PDF 导出成功: ${fileName}.pdf`
}
