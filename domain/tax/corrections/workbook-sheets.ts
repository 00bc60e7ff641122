import type { Cents } from '../../money.ts'
import type { TableSheet } from '../../table-files/api.ts'
import { amountIn } from '../../table-files/cells.ts'
import { type Columns, type Entry, findTable, isSignature } from '../../table-files/find-table.ts'
import { oneLine } from '../../text.ts'

/* The one workbook of a correction: what its sheets are called, and what stands in them. */

export const accountColumns = {
  name: ['账户名称'],
  closed: ['已注销'],
  opening: ['期初'],
  inflow: ['流入'],
  outflow: ['流出'],
  closing: ['期末'],
} as const satisfies Columns<string>

export const figureColumns = { item: ['项目'], amount: ['金额'] } as const satisfies Columns<string>

export const fieldColumns = {
  form: ['申报表'],
  field: ['字段'],
  original: ['门户原值'],
  proposed: ['拟更正值'],
  source: ['来源'],
  note: ['说明'],
} as const satisfies Columns<string>

export const costColumns = {
  date: ['日期'],
  account: ['账户'],
  amount: ['金额'],
  classification: ['分类'],
  accounting: ['会计口径'],
  deduction: ['所得税口径'],
  voucher: ['凭证'],
  source: ['来源'],
  basis: ['依据'],
  followUp: ['后补任务'],
} as const satisfies Columns<string>

export const figureNames = {
  cash: '货币资金',
  totalAssets: '资产总额',
  liabilities: '负债合计',
  equity: '所有者权益合计',
  averageAssets: '年度平均资产',
} as const
/** Of last year's errors, which are booked this year: by so much the return's assets go beyond those of the books. */
export const correctedAssets = '资产更正额'

const titlesOf = (columns: Columns<string>): string[] => Object.values(columns).flatMap(([title = '']) => title)

/** For the empty workbook that people fill in. */
export const CorrectionSheets = [
  { name: '账户', titles: titlesOf(accountColumns), rows: [] },
  {
    name: '财务数据',
    titles: titlesOf(figureColumns),
    rows: [...Object.values(figureNames), correctedAssets].map((item) => [item]),
  },
  { name: '申报映射', titles: titlesOf(fieldColumns), rows: [] },
  { name: '成本明细', titles: titlesOf(costColumns), rows: [] },
] as const satisfies readonly { name: string; titles: string[]; rows: string[][] }[]
export type SheetName = (typeof CorrectionSheets)[number]['name']

/** What isn't there, or is no amount, is undefined, and among the blockers. */
export type Amount = Cents | undefined

/** Of each sheet; a portal's return has some hundreds of fields. */
export const mostRows = 1000
export const MostWorkbookRows = 4 * mostRows
const longestName = 200
/** Formulas leave them where the sheet shows two decimals only. */
const finerThanCents = /^-?[\d,]*\.\d{3,}$/

export class Reading {
  readonly blockers: string[] = []

  constructor(readonly sheets: readonly TableSheet[]) {}

  rowsOf<Name extends string>(
    sheet: SheetName,
    columns: Columns<Name>,
    required: readonly NoInfer<Name>[],
    isOptional = false,
  ): Row<Name>[] {
    const found = this.sheets.find(({ name }) => name.trim() === sheet)
    if (!found) {
      if (!isOptional) this.blockers.push(`缺少工作表“${sheet}”`)
      return []
    }
    const entries = findTable(found.rows, columns, required)
    if (!entries) {
      // An optional sheet may be as empty as it was handed out.
      const titles = required.map((name) => `“${columns[name][0]}”`).join('、')
      if (!isOptional || found.rows.length > 0) this.blockers.push(`“${sheet}”没有找到表头，需要有${titles}`)
      return []
    }
    const rows = entries.filter(({ values }) => {
      const filled = Object.values<string>(values).filter((cell) => cell.trim())
      // Who made the sheet stands below it, in a row of its own.
      return filled.length > 1 || (filled.length === 1 && !filled.some(isSignature))
    })
    if (rows.length === 0 && !isOptional) this.blockers.push(`“${sheet}”没有数据`)
    if (rows.length > mostRows) this.blockers.push(`“${sheet}”超过 ${mostRows} 行，请合并或拆分后重新上传`)
    return rows.slice(0, mostRows).map((entry) => new Row(this.blockers, sheet, columns, entry))
  }
}

export class Row<Name extends string> {
  constructor(
    readonly blockers: string[],
    readonly sheet: SheetName,
    readonly columns: Columns<Name>,
    readonly entry: Entry<Name>,
  ) {}

  blocked(why: string): void {
    this.blockers.push(`“${this.sheet}”第 ${this.entry.line} 行：${why}`)
  }

  text(name: Name): string {
    return oneLine(this.entry.values[name])
  }

  name(name: Name): string {
    const text = this.text(name)
    if (!text) this.blocked(`缺少“${this.columns[name][0]}”`)
    if (text.length > longestName) this.blocked(`“${this.columns[name][0]}”超过 ${longestName} 个字符`)
    return text.slice(0, longestName)
  }

  /** A cell without a result is no zero. */
  amount(name: Name): Amount {
    const title = this.columns[name][0]
    const cell = this.text(name)
    if (!cell) this.blocked(`缺少“${title}”`)
    const amount = cell ? amountIn(cell) : undefined
    if (cell && amount === undefined) {
      const fault = finerThanCents.test(cell) ? '精确到分，请四舍五入到两位小数' : '不是有效金额'
      this.blocked(`“${title}”${fault}：${cell.slice(0, 40)}`)
    }
    return amount
  }
}
