import type { CellObject } from 'write-excel-file/browser'
import { buildExportFileName, exportToExcel, millimetresOfPoint, savePdf } from '#client/core/files/export-table.ts'
import { formatFigure } from '#domain/money.ts'
import { besideEachOther, rowsOf, type Sheet, type SheetPart, type SheetRow } from './sheets.ts'

const companyOf = ({ header }: Sheet): string => header.taxpayer_name || '公司名称'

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
  return [number, { value: name, type: String, align: 'left', indent: level, ...look }, ...figures]
}

/** One part below the other; the later ones begin with a heading of their own. */
function workbookRecords({ parts, header }: Sheet): Record<string, CellObject>[] {
  const [first] = parts
  if (!first) return []
  const fields = titlesOf(first)
  const record = (cells: readonly CellObject[]) =>
    Object.fromEntries(fields.map((field, place) => [field, cells[place] ?? { value: '' }]))
  const heading = (value: string, place: number): CellObject => ({
    value,
    type: String,
    fontWeight: 'bold',
    align: place === 0 ? 'center' : place === 1 ? 'left' : 'right',
  })
  const lines = parts.flatMap((part) => [
    ...(part === first ? [] : [record(titlesOf(part).map(heading))]),
    ...rowsOf(part).map((row) => record(cellsOf(row, part.columns.length))),
  ])
  return header.gap ? [...lines, record([{ value: '' }, { value: header.gap, type: String, wrap: true }])] : lines
}

export async function saveWorkbook(sheet: Sheet): Promise<string> {
  const fileName = buildExportFileName(sheet.name)
  const texts = { title: sheet.name, sheetName: sheet.name, companyName: companyOf(sheet), periodInfo: periodOf(sheet) }
  await exportToExcel(workbookRecords(sheet), { fileName, isOnePage: true, ...texts })
  return `Excel 导出成功: ${fileName}.xlsx`
}

/** Each line of paper with what stands on it: one line of the statement, or one of both sides. */
function linesOf({ parts }: Sheet): { texts: string[]; rows: SheetRow[] }[] {
  const sides = besideEachOther(parts)
  const textsOf = ({ no, name, amounts }: SheetRow, side: number) => [
    String(no ?? ''),
    name,
    ...(parts[side]?.columns ?? []).map((_, place) => (amounts[place] ? formatFigure(amounts[place]) : '')),
  ]
  return (sides[0] ?? []).map((_, place) => {
    const rows = sides.flatMap((side) => side[place] ?? [])
    return { rows, texts: rows.flatMap(textsOf) }
  })
}

const edge = 14
const tableTop = 28
/** Room to sign, and for the page's number. */
const foot = 30
const ink = 30
const signatures = ['单位负责人：', '主管会计工作负责人：', '会计机构负责人：']

/** Chinese characters stand higher than the letters that the table centres. */
const padding = (indent = 0) => ({ top: 0.6, bottom: 0, right: 1.2, left: 1.2 + indent })

/** One sheet of paper to print and sign: its lines are as high as the page allows. */
export async function savePrintout(sheet: Sheet): Promise<string> {
  const fileName = buildExportFileName(sheet.name)
  const { header, name, parts } = sheet
  const titles = parts.map(titlesOf)
  const isWide = titles.flat().length > 4
  await savePdf(fileName, isWide ? 'landscape' : 'portrait', (pdf, autoTable) => {
    const { width, height } = pdf.internal.pageSize
    const write = (text: string, top: number, align: 'left' | 'center' | 'right') =>
      pdf.text(text, { left: edge, center: width / 2, right: width - edge }[align], top, { align })
    pdf.setFontSize(16)
    write(name, 17, 'center')
    pdf.setFontSize(9)
    write(header.report_code, 17, 'right')
    const period = periodOf(sheet)
    write(period, 25, 'center')
    // A long name goes on upwards, beside the title.
    const nameWidth = (width - pdf.getTextWidth(period)) / 2 - edge - 4
    const company: string[] = pdf.splitTextToSize(`编制单位：${companyOf(sheet)}`, nameWidth)
    for (const [place, line] of company.reverse().entries()) write(line, 25 - 4 * place, 'left')
    write(`单位：${header.unit}`, 25, 'right')

    const lines = linesOf(sheet)
    const rowHeight = Math.min(6.6, (height - tableTop - foot) / (lines.length + 1))
    const columns = titles[0]?.length ?? 0
    const room = (width - 2 * edge) / titles.length
    const amountWidth = titles.length > 1 ? 30 : 36
    const widths = [9, room - 9 - amountWidth * (columns - 2)]
    const { fontName: font } = pdf.getFont()
    autoTable(pdf, {
      startY: tableTop,
      theme: 'grid',
      head: [titles.flat()],
      body: lines.map(({ texts }) => texts),
      margin: { left: edge, right: edge, bottom: 10 },
      styles: {
        font,
        fontSize: Math.min(9, (rowHeight * 0.68) / millimetresOfPoint),
        minCellHeight: rowHeight,
        valign: 'middle',
        cellPadding: padding(),
        textColor: ink,
        lineColor: ink,
        lineWidth: 0.1,
      },
      headStyles: { fontStyle: 'normal', halign: 'center', fillColor: 235 },
      columnStyles: Object.fromEntries(
        titles.flat().map((_, place) => [place, { cellWidth: widths[place % columns] ?? amountWidth }]),
      ),
      didParseCell: ({ cell, column, row, section }) => {
        if (section !== 'body') return
        const line = lines[row.index]?.rows[Math.floor(column.index / columns)]
        const place = column.index % columns
        cell.styles.halign = place === 0 ? 'center' : place === 1 ? 'left' : 'right'
        if (place === 1 && line) cell.styles.cellPadding = padding(3 * line.level)
        // Our font has a single weight.
        if (line?.mark) Object.assign(cell.styles, { textOptions: { renderingMode: 'fillThenStroke' } })
        if (line?.mark && line.mark !== 'heading') cell.styles.fillColor = 245
      },
    })
    pdf.setFontSize(9)
    if (header.gap) write(header.gap, height - 25, 'left')
    signatures.forEach((who, place) => {
      pdf.text(who, edge + (place * (width - 2 * edge)) / signatures.length, height - 18)
    })
  })
  return `PDF 导出成功: ${fileName}.pdf`
}
