import { type Cents, formatFigure, toDecimal } from '../../money.ts'
import type { TableSheet } from '../../table-files/api.ts'
import { amountIn, dayIn } from '../../table-files/cells.ts'
import { type Columns, type Entry, findTable, isSignature, isSum } from '../../table-files/find-table.ts'
import { taxLineOf } from './disclosure.ts'
import type { TaxCorrectionCostItem, WorkbookPreflight } from './task.ts'

/* The one workbook of a correction: what its sheets are called, what stands in them, and what keeps it from being loaded. */

const accountColumns = {
  name: ['账户名称'],
  closed: ['已注销'],
  opening: ['期初'],
  inflow: ['流入'],
  outflow: ['流出'],
  closing: ['期末'],
} as const satisfies Columns<string>

const figureColumns = { item: ['项目'], amount: ['金额'] } as const satisfies Columns<string>

const fieldColumns = {
  form: ['申报表'],
  field: ['字段'],
  original: ['门户原值'],
  proposed: ['拟更正值'],
  source: ['来源'],
  note: ['说明'],
} as const satisfies Columns<string>

const costColumns = {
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

const figureNames = {
  cash: '货币资金',
  totalAssets: '资产总额',
  liabilities: '负债合计',
  equity: '所有者权益合计',
  averageAssets: '年度平均资产',
} as const
/** Of last year's errors, which are booked this year: by so much the return's assets go beyond those of the books. */
const correctedAssets = '资产更正额'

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
type SheetName = (typeof CorrectionSheets)[number]['name']

/** What isn't there, or is no amount, is undefined, and among the blockers. */
type Amount = Cents | undefined

interface Account {
  name: string
  isClosed: boolean
  opening: Amount
  inflow: Amount
  outflow: Amount
  closing: Amount
}

export interface MappedField {
  form: string
  field: string
  original: Amount
  proposed: Amount
  source: string
  note: string
}

export interface CorrectionWorkbook {
  accounts: Account[]
  figures: Readonly<Record<keyof typeof figureNames, Amount>> & { correctedAssets: Cents }
  fields: MappedField[]
  costs: TaxCorrectionCostItem[]
}

export interface CheckedWorkbook {
  workbook: CorrectionWorkbook
  /** In words, each with its sheet and row. None, and every amount is there. */
  blockers: string[]
}

/** Of each sheet; a portal's return has some hundreds of fields. */
const mostRows = 1000
export const MostWorkbookRows = 4 * mostRows
const longestName = 200

export function readCorrectionWorkbook({
  sheets,
  is_whole: isWhole,
}: {
  sheets: readonly TableSheet[]
  is_whole: boolean
}): CheckedWorkbook {
  const reading = new Reading(sheets)
  if (!isWhole) reading.blockers.push(`底稿的行数过多，每张工作表最多 ${mostRows} 行`)
  const workbook = {
    accounts: accountsIn(reading),
    figures: figuresIn(reading),
    fields: fieldsIn(reading),
    costs: costsIn(reading),
  }
  return { workbook, blockers: reading.blockers }
}

class Reading {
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
    const rows = entries
      .filter(({ values }) => Object.values<string>(values).some((cell) => cell.trim()))
      .filter(({ values }) => !Object.values<string>(values).some(isSignature))
    if (rows.length === 0 && !isOptional) this.blockers.push(`“${sheet}”没有数据`)
    if (rows.length > mostRows) this.blockers.push(`“${sheet}”超过 ${mostRows} 行，请合并或拆分后重新上传`)
    return rows.slice(0, mostRows).map((entry) => new Row(this.blockers, sheet, columns, entry))
  }
}

class Row<Name extends string> {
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
    return this.entry.values[name].trim()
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
    if (cell && amount === undefined) this.blocked(`“${title}”不是有效金额：${cell.slice(0, 40)}`)
    return amount
  }
}

const answers: Readonly<Record<string, boolean>> = {
  '': false,
  否: false,
  未注销: false,
  false: false,
  是: true,
  已注销: true,
  true: true,
}

const accountsIn = (reading: Reading): Account[] =>
  reading
    .rowsOf('账户', accountColumns, ['name', 'opening', 'inflow', 'outflow', 'closing'])
    .filter((row) => !isSum(row.text('name')))
    .map((row) => {
      const isClosed = answers[row.text('closed').toLowerCase()]
      if (isClosed === undefined) row.blocked('“已注销”请填写“是”或“否”')
      const account = {
        name: row.name('name'),
        isClosed: isClosed ?? false,
        opening: row.amount('opening'),
        inflow: row.amount('inflow'),
        outflow: row.amount('outflow'),
        closing: row.amount('closing'),
      }
      const { opening, inflow, outflow, closing } = account
      if (opening === undefined || inflow === undefined || outflow === undefined || closing === undefined) {
        return account
      }
      const expected = opening + inflow - outflow
      if (expected !== closing) {
        row.blocked(`期初加流入减流出为 ${formatFigure(expected)}，与期末 ${formatFigure(closing)} 不符`)
      }
      if (isClosed && closing !== 0n) row.blocked(`账户已注销，期末仍有 ${formatFigure(closing)}`)
      return account
    })

function figuresIn(reading: Reading): CorrectionWorkbook['figures'] {
  const amounts = new Map<string, Amount>()
  const known: readonly string[] = [...Object.values(figureNames), correctedAssets]
  for (const row of reading.rowsOf('财务数据', figureColumns, ['item', 'amount'])) {
    const item = row.text('item')
    if (!known.includes(item)) continue
    if (amounts.has(item)) row.blocked(`“${item}”重复`)
    const isLeftOut = item === correctedAssets && !row.text('amount')
    amounts.set(item, isLeftOut ? 0n : row.amount('amount'))
  }
  const figure = (item: string): Amount => {
    if (!amounts.has(item)) reading.blockers.push(`“财务数据”缺少“${item}”`)
    return amounts.get(item)
  }
  return {
    cash: figure(figureNames.cash),
    totalAssets: figure(figureNames.totalAssets),
    liabilities: figure(figureNames.liabilities),
    equity: figure(figureNames.equity),
    averageAssets: figure(figureNames.averageAssets),
    correctedAssets: amounts.get(correctedAssets) ?? 0n,
  }
}

function fieldsIn(reading: Reading): MappedField[] {
  const seen = new Map<string, number>()
  const fields = reading.rowsOf('申报映射', fieldColumns, ['form', 'field', 'original', 'proposed']).map((row) => {
    const field = {
      form: row.name('form'),
      field: row.name('field'),
      original: row.amount('original'),
      proposed: row.amount('proposed'),
      source: row.name('source'),
      note: row.text('note').slice(0, 500),
    }
    const key = `${field.form}\n${field.field}`.normalize('NFKC').replace(/[^\S\n]/g, '')
    const earlier = seen.get(key)
    if (earlier && field.field) row.blocked(`${field.form} ${field.field} 与第 ${earlier} 行重复`)
    else seen.set(key, row.entry.line)
    return field
  })
  if (fields.length > 0 && !taxLineOf(fields)) {
    reading.blockers.push('“申报映射”缺少税额行：请加入 A100000 的“实际应纳所得税额”，否则无法确认提交')
  }
  return fields
}

/** What the workbook calls so is backed by evidence. */
export const TaxDeductionLabels = { deductible_supported: '有据可扣' } as const
const deductionCode = (told: string): string =>
  told === TaxDeductionLabels.deductible_supported ? 'deductible_supported' : told

const costsIn = (reading: Reading): TaxCorrectionCostItem[] =>
  reading
    .rowsOf('成本明细', costColumns, ['date', 'account', 'amount'], true)
    .filter((row) => ![row.text('date'), row.text('account')].some(isSum))
    .map((row) => {
      const followUp = row.text('followUp')
      return {
        id: String(row.entry.line),
        transaction_date: dayIn(row.text('date')) ?? row.text('date'),
        account: row.text('account'),
        amount: inYuan(row.amount('amount') ?? 0n),
        classification: row.text('classification'),
        accounting_treatment: row.text('accounting'),
        tax_deduction_treatment: deductionCode(row.text('deduction')) || missing,
        voucher_status: row.text('voucher') || missing,
        source: row.text('source'),
        classification_basis: row.text('basis'),
        ...(followUp && { follow_up_task: followUp }),
      }
    })

const missing = '待补'
const isMissing = (told: string): boolean => /^[待缺未无]/.test(told)

export const costReconciliationOf = (costs: readonly TaxCorrectionCostItem[]) => ({
  missing_voucher_count: costs.filter(({ voucher_status: told }) => isMissing(told)).length,
  pending_evidence_count: costs.filter(({ tax_deduction_treatment: told }) => isMissing(told)).length,
})

/** A figure as it leaves the service; all reckoning is done before, in cents. */
export const inYuan = (amount: Cents): number => Number(toDecimal(amount))
const told = (amount: Amount): number | null => (amount === undefined ? null : inYuan(amount))

export function preflightOf({ workbook, blockers }: CheckedWorkbook): WorkbookPreflight {
  const { accounts, figures, fields } = workbook
  return {
    modelStatus: blockers.length > 0 ? 'FAIL' : 'PASS',
    blockers,
    workbook: {
      accounts: accounts.map(({ name, isClosed, opening, inflow, outflow, closing }) => ({
        name,
        closed: isClosed,
        opening: told(opening),
        inflow: told(inflow),
        outflow: told(outflow),
        closing: told(closing),
      })),
      financials: {
        cash: told(figures.cash),
        totalAssets: told(figures.totalAssets),
        annualAverageAssetsWan: figures.averageAssets === undefined ? null : inYuan(figures.averageAssets) / 10_000,
      },
      fieldMappings: fields.map(({ form, field, proposed, source }) => ({
        form,
        field,
        proposedValue: told(proposed),
        source,
      })),
    },
  }
}
