/*
 * Turns the sheets of a filled-in correction workbook into typed accounts, figures, fields and
 * costs, and gathers in words what is wrong with them. One `Reading` goes through the reader of
 * each sheet, and its rows push to the same `blockers` array, so the result is put together after
 * the readers have run. An amount that can't be read stays undefined, or becomes zero beside its
 * blocker. The costs can then be counted by whether their voucher or their evidence is still
 * missing.
 */
import { type Cents, formatFigure } from '../../money.ts'
import type { TableSheet } from '../../table-files/api.ts'
import { dayIn } from '../../table-files/cells.ts'
import { isSum } from '../../table-files/find-table.ts'
import { taxLineOf } from './disclosure.ts'
import { inYuan, type TaxCorrectionCostItem } from './task.ts'
import {
  type Amount,
  accountColumns,
  correctedAssets,
  costColumns,
  fieldColumns,
  figureColumns,
  figureNames,
  mostRows,
  Reading,
} from './workbook-sheets.ts'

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
  /**
   * `correctedAssets` can't be undefined, unlike the other figures: without a row or an amount it
   * is zero.
   */
  figures: Readonly<Record<keyof typeof figureNames, Amount>> & { correctedAssets: Cents }
  fields: MappedField[]
  costs: TaxCorrectionCostItem[]
}

export interface CheckedWorkbook {
  workbook: CorrectionWorkbook
  /** In words, each with its sheet and row. None, and every amount is there. */
  blockers: string[]
}

/**
 * A workbook comes back even when there are blockers, so a caller has to look at these before it
 * relies on an amount.
 */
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

/**
 * Keys are in lower case because the cell is lowered before the lookup, so "TRUE" counts as yes.
 * Other words give undefined, which blocks the row.
 */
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
      // `row.amount` has already blocked what is missing here, and the sum below needs all four.
      if (opening === undefined || inflow === undefined || outflow === undefined || closing === undefined) {
        return account
      }
      // With 100.00 at first, 50.00 in and 30.00 out, 120.00 is expected. These are whole cents as
      // bigints, so a closing balance of 119.99 is blocked without any tolerance.
      const expected = opening + inflow - outflow
      const of = account.name && `“${account.name}”`
      if (expected !== closing) {
        row.blocked(`${of}期初加流入减流出为 ${formatFigure(expected)}，与期末 ${formatFigure(closing)} 不符`)
      }
      if (isClosed && closing !== 0n) row.blocked(`账户${of}已注销，期末仍有 ${formatFigure(closing)}`)
      return account
    })

function figuresIn(reading: Reading): CorrectionWorkbook['figures'] {
  const amounts = new Map<string, Amount>()
  const known: readonly string[] = [...Object.values(figureNames), correctedAssets]
  for (const row of reading.rowsOf('财务数据', figureColumns, ['item', 'amount'])) {
    const item = row.text('item')
    // Rows with other items are passed over without a blocker.
    if (!known.includes(item)) continue
    if (amounts.has(item)) row.blocked(`“${item}”重复`)
    // Only this item may have a blank amount; for the others `row.amount` blocks it.
    const isLeftOut = item === correctedAssets && !row.text('amount')
    amounts.set(item, isLeftOut ? 0n : row.amount('amount'))
  }
  const figure = (item: string): Amount => {
    // Asks for the key, not the value: a row with an unreadable amount is in the map as undefined
    // and has its blocker already.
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
    // NFKC and the removal of blanks let "Ａ100000" and "A 100000" count as the same form. The line
    // break stays, so that form and field can't run into each other.
    const key = `${field.form}\n${field.field}`.normalize('NFKC').replace(/[^\S\n]/g, '')
    const earlier = seen.get(key)
    // The map keeps the first row of a key, so a third copy also points to the first. Without a
    // field name the row is blocked for that alone.
    if (earlier && field.field) row.blocked(`${field.form} ${field.field} 与第 ${earlier} 行重复`)
    else seen.set(key, row.entry.line)
    return field
  })
  // A sheet without rows has its own blocker from `rowsOf`.
  if (fields.length > 0 && !taxLineOf(fields)) {
    reading.blockers.push('“申报映射”缺少税额行：请加入 A100000 的“实际应纳所得税额”，否则无法确认提交')
  }
  return fields
}

/** What the workbook calls so is backed by evidence. */
export const TaxDeductionLabels = { deductible_supported: '有据可扣' } as const
const deductionCode = (told: string): string =>
  told === TaxDeductionLabels.deductible_supported ? 'deductible_supported' : told

/**
 * The sheet is optional, and rows with a sum in the date or account column are left out. A date
 * that `dayIn` can't read stays as it was typed, and an unreadable amount becomes zero beside its
 * blocker. The row's line in the sheet serves as its id.
 */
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
/**
 * Matches what begins with 待, 缺 or 未, but 无 only alone or before 凭证, 发票 or 证据: "无发票" is missing,
 * "无需发票" is not. It has to match `missing`, which stands in for blank cells.
 */
const isMissing = (told: string): boolean => /^[待缺未]|^无(?:凭证|发票|证据)?$/.test(told)

export const costReconciliationOf = (costs: readonly TaxCorrectionCostItem[]) => ({
  missing_voucher_count: costs.filter(({ voucher_status: told }) => isMissing(told)).length,
  pending_evidence_count: costs.filter(({ tax_deduction_treatment: told }) => isMissing(told)).length,
})
