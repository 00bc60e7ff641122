import writeWorkbook, { type CellObject, type SheetData } from 'write-excel-file/node'
import { isFiledForm, type ReportHeader, type ReportLine } from '#domain/ledgers/statements/api.ts'
import type { PeriodType } from '#domain/period/periods.ts'
import { printed } from '#domain/table-files/print.ts'
import type { Act } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { workbookAnswer } from '../core/http/workbooks.ts'
import { refuse } from '../core/refusal.ts'
import { holdPeriods } from '../period/index.ts'
import {
  allStatements,
  type generateBalanceSheet,
  type generateCashFlowStatement,
  type generateIncomeStatement,
  subjectOf,
} from './statements.ts'

/** Null for what an earlier cell of the row covers. */
type Cell = CellObject | null

const frame = { borderStyle: 'thin', alignVertical: 'center', height: 18 } as const
const text = (value: string, style: Partial<CellObject> = {}): Cell => ({ value, type: String, ...style }) as CellObject
const heading = (value: string): Cell => text(value, { ...frame, align: 'center', fontWeight: 'bold' })
const amount = (value: string): Cell => ({ value: Number(value), type: Number, format: '#,##0.00', ...frame })
const over = (cell: Cell, columns: number): Cell[] => [
  { ...cell, columnSpan: columns } as CellObject,
  ...Array<null>(columns - 1).fill(null),
]

type Column = 'current_amount' | 'previous_amount' | 'unknown'

const lineCells = (line: ReportLine, columns: readonly Column[]): Cell[] => [
  text(line.item_name, {
    ...frame,
    wrap: true,
    align: 'left',
    indent: line.indent_level,
    ...(line.is_total || line.is_subtotal ? { fontWeight: 'bold' } : {}),
  }),
  { value: line.line_no, type: Number, align: 'center', ...frame },
  ...columns.map((column) => {
    const known = column === 'unknown' ? null : line[column]
    return known === null ? text('', frame) : amount(known)
  }),
]
const sectionCells = (name: string): Cell[] => [
  text(name, { ...frame, fontWeight: 'bold' }),
  ...['', '', ''].map((blank) => text(blank, frame)),
]

function head(title: string, { report_code, taxpayer_name, unit }: ReportHeader, days: string, width: number) {
  const middle = width > 4 ? width - 4 : 1
  return [
    over(
      text(title, { align: 'center', alignVertical: 'center', fontSize: 16, fontWeight: 'bold', height: 30 }),
      width,
    ),
    over(text(report_code, { align: 'right' }), width),
    [
      ...over(text(`编制单位：${taxpayer_name}`), width > 4 ? 2 : 1),
      ...over(text(days, { align: 'center' }), width > 4 ? middle : 2),
      ...over(text(`单位：${unit}`, { align: 'right' }), width > 4 ? 2 : 1),
    ],
  ]
}

const widthsOf = (name: number, amount: number) => [name, 5, amount, amount].map((width) => ({ width }))
const flowWidths = widthsOf(54, 18)
const sideWidths = widthsOf(36, 16)

type Sheet<Result> = Extract<Result, { success: true }>
type BalanceSheet = Sheet<Awaited<ReturnType<typeof generateBalanceSheet>>>
type IncomeStatement = Sheet<Awaited<ReturnType<typeof generateIncomeStatement>>>
type CashFlowStatement = Sheet<Awaited<ReturnType<typeof generateCashFlowStatement>>>

/** Both sides beside each other, each line where the official form has it. */
function balanceSheetRows({ header, assets, liabilities, equity }: BalanceSheet): SheetData {
  const columns = ['current_amount', 'previous_amount'] as const
  const cells = (lines: readonly ReportLine[]) => lines.map((line) => lineCells(line, columns))
  const left = [
    sectionCells('流动资产：'),
    ...cells([...assets.current_assets, assets.current_assets_total]),
    sectionCells('非流动资产：'),
    ...cells([...assets.non_current_assets, assets.non_current_assets_total, assets.total_assets]),
  ]
  const owed = [
    sectionCells('流动负债：'),
    ...cells([...liabilities.current_liabilities, liabilities.current_liabilities_total]),
    sectionCells('非流动负债：'),
    ...cells([
      ...liabilities.non_current_liabilities,
      liabilities.non_current_liabilities_total,
      liabilities.total_liabilities,
    ]),
  ]
  const owned = [
    sectionCells('所有者权益（或股东权益）：'),
    ...cells([...equity.equity_items, equity.total_equity, equity.total_liabilities_and_equity]),
  ]
  const between = Array.from({ length: left.length - owed.length - owned.length }, () => sectionCells(''))
  const right = [...owed, ...between, ...owned]
  const titles = ['行次', '期末余额', '年初余额']
  return [
    ...head('资产负债表', header, header.period_end, 8),
    ['资产', ...titles, '负债和所有者权益', ...titles].map(heading),
    ...left.map((row, place) => [...row, ...(right[place] ?? [])]),
    ...(header.gap ? [over(text(`注：${header.gap}`, { wrap: true }), 8)] : []),
  ]
}

/** The year to date stands first, beside it the period alone or, for a year, the one before. */
const flowColumns = {
  month: { titles: ['本年累计金额', '本月金额'], order: ['previous_amount', 'current_amount'] },
  quarter: { titles: ['本年累计金额', '本期金额'], order: ['previous_amount', 'current_amount'] },
  year: { titles: ['本年累计金额', '上年金额'], order: ['current_amount', 'previous_amount'] },
} as const satisfies Record<PeriodType, { titles: string[]; order: Column[] }>

/** A year that was told in part only is no year for the authorities: its column stays empty. */
const flowOrder = ({ current_since }: ReportHeader, type: PeriodType): Column[] =>
  flowColumns[type].order.map((column) =>
    type === 'year' && current_since && column === 'current_amount' ? 'unknown' : column,
  )

const missing = ({ current_since, gap }: ReportHeader, type: PeriodType): SheetData => {
  const isCutShort = type === 'year' && current_since
  const note = isCutShort ? `账簿从 ${current_since} 开始，此前的发生额未录齐，本年累计金额留空。` : gap
  return note ? [over(text(`注：${note}`, { wrap: true, height: 36 }), 4)] : []
}

const flowHead = (title: string, header: ReportHeader, type: PeriodType) => [
  ...head(title, header, `${header.period_start} 至 ${header.period_end}`, 4),
  ['项目', '行次', ...flowColumns[type].titles].map(heading),
]

const incomeRows = ({ header, items }: IncomeStatement, type: PeriodType): SheetData => [
  ...flowHead('利润表', header, type),
  ...items.map((line) => lineCells(line, flowOrder(header, type))),
  ...missing(header, type),
]

function cashFlowRows({ header, ...flow }: CashFlowStatement, type: PeriodType): SheetData {
  const cells = (...lines: ReportLine[]) => lines.map((line) => lineCells(line, flowOrder(header, type)))
  return [
    ...flowHead('现金流量表', header, type),
    sectionCells('一、经营活动产生的现金流量：'),
    ...cells(...flow.operating_activities, flow.operating_activities_total),
    sectionCells('二、投资活动产生的现金流量：'),
    ...cells(...flow.investing_activities, flow.investing_activities_total),
    sectionCells('三、筹资活动产生的现金流量：'),
    ...cells(...flow.financing_activities, flow.financing_activities_total),
    ...cells(flow.net_increase, flow.beginning_balance, flow.ending_balance),
    ...missing(header, type),
  ]
}

/** The three forms of small enterprises in one workbook, with the columns in which tax authorities take them. */
export async function filingTemplate(db: Db, periodId: string, record: (act: Act) => void): Promise<Response> {
  const { period, forms } = await subjectOf(db, periodId)
  if (!isFiledForm(forms.codeOf(1))) {
    throw refuse(
      409,
      'FILING_TEMPLATE_MISSING',
      '税局报送格式仅适用于执行《小企业会计准则》的企业，请改用 Excel 或 PDF 导出',
    )
  }
  // Nobody posts in between, so the three sheets agree.
  await holdPeriods(db)
  const { error, balance, income, cash } = await allStatements(db, periodId)
  if (error !== undefined) throw refuse(409, 'STATEMENT_UNAVAILABLE', error)
  const sides = [...sideWidths, ...sideWidths]
  const workbook = writeWorkbook(
    [
      { sheet: '资产负债表', data: balanceSheetRows(balance), columns: sides, orientation: 'landscape' },
      { sheet: '利润表', data: incomeRows(income, period.type), columns: flowWidths },
      { sheet: '现金流量表', data: cashFlowRows(cash, period.type), columns: flowWidths },
    ],
    { features: [printed({ isOnePage: true })] },
  )
  record({
    action: 'export',
    entityType: 'report',
    entityDescription: `小企业财务报表报送 ${period.start} 至 ${period.end}`,
  })
  return workbookAnswer(`小企业财务报表报送_${period.end}.xlsx`, new Uint8Array(await workbook.toBuffer()))
}
