import { addDays, type Day } from '../../dates.ts'
import type { JurisdictionCode } from '../../jurisdictions/index.ts'
import { absolute, type Cents } from '../../money.ts'
import type { TableRow } from '../../table-files/api.ts'
import { amountIn, dayIn } from '../../table-files/cells.ts'
import { type Entry, findTable, isSum, unknownColumns } from '../../table-files/find-table.ts'
import { inSimplified } from '../../table-files/simplified.ts'
import { beginningOf, oneLine } from '../../text.ts'
import { type Movement, readingOf } from './amount-directions.ts'
import type { BankTransactionType } from './api.ts'
import { type BankStatementColumn, bankStatementColumns, unneededOfStatements } from './bank-statement-columns.ts'
import { currencyIn } from './currency-names.ts'
import { withYearFirst } from './day-order.ts'

/** One payment of a bank statement. */
export interface BankStatementLine {
  day: Day
  type: BankTransactionType
  /** Above zero. */
  amount: Cents
  description: string
  counterparty: string | null
  reference: string | null
  /** What the account held after it, where the bank says so. */
  balance?: Cents | undefined
}

export interface BankStatement {
  lines: BankStatementLine[]
  /** Each names its row or column and what is wrong with it. With one, none of the lines may be taken. */
  problems: string[]
  /** Rows that belong to other accounts, and to which. */
  elsewhere: string[]
}

export interface BankStatementOwner {
  number: string
  currency: string
  /** Numbers of the company's other accounts, whose payments don't belong here. */
  otherNumbers: readonly string[]
  jurisdiction: JurisdictionCode
  today: Day
}

type Values = Entry<BankStatementColumn>['values']
type Row = { day: Day; values: Values } & Movement

/** Reads a bank's export. Undefined without a table of payments; a row that can't be read in full is a problem. */
export function readBankStatement(rows: readonly TableRow[], owner: BankStatementOwner): BankStatement | undefined {
  const found = paymentsIn(rows)
  if (!found) return undefined
  const other = otherAccountAbove(rows, found, owner)
  if (other) return { lines: [], problems: [], elsewhere: [other] }
  const days = withYearFirst(
    found.map(({ values }) => values.day),
    owner.jurisdiction,
  )
  const entries = found.map((entry, place) => ({ ...entry, values: { ...entry.values, day: days[place] ?? '' } }))
  const cellsOf = new Map(rows.map(({ line, cells }) => [line, cells]))
  const payments = entries.filter(({ line, values }) => !isAside(values, cellsOf.get(line) ?? []))
  const elsewhere = payments.flatMap(({ line, values }) => {
    const other = otherOwnerOf(values, owner)
    return other ? `第${line}行：${other}` : []
  })
  const own = payments.filter(({ values }) => !otherOwnerOf(values, owner))
  const read = own.map(({ line, values }) => ({ line, row: rowIn(values, owner) }))
  const reading = readingOf(read.flatMap(({ row }) => (typeof row === 'string' ? [] : [row])))
  const statement: BankStatement = { lines: [], problems: unknownColumns(own, unneededOfStatements), elsewhere }
  for (const { line, row } of read) {
    const flow = typeof row === 'string' ? undefined : reading(row)
    if (typeof row === 'string') statement.problems.push(`第${line}行：${row}`)
    else if (flow === undefined) statement.problems.push(`第${line}行：${noDirection}`)
    else statement.lines.push(lineOf(row, flow))
  }
  return statement
}

/** Income and outlay stand in two columns, perhaps with their names below a common one, or in a single column. */
function paymentsIn(rows: readonly TableRow[]): Entry<BankStatementColumn>[] | undefined {
  const inTwo = findTable(rows, bankStatementColumns, ['day', 'income', 'outlay'])
  if (inTwo) return inTwo
  const below = findTable(rows, bankStatementColumns, ['day'])
  if (below?.some(({ values }) => values.income || values.outlay)) return below
  return findTable(rows, bankStatementColumns, ['day', 'amount'])
}

/** Whose payments they are often stands only above the table. */
function otherAccountAbove(
  rows: readonly TableRow[],
  [first]: readonly Entry<BankStatementColumn>[],
  owner: BankStatementOwner,
) {
  const titles = rows.filter(({ line }) => first && line < first.line).flatMap(({ cells }) => cells)
  return otherAccountIn(titles, owner)
}

function otherAccountIn(cells: readonly string[], { number, otherNumbers }: BankStatementOwner): string | undefined {
  const text = cells.map((cell) => cell.replace(/[\s-]/g, '')).join()
  const other = text.includes(number) ? undefined : otherNumbers.find((other) => text.includes(other))
  return other && `文件属于另一个账户（${other}），请选择该账户后导入`
}

const noDirection = '无法判断是收入还是支出，请填写“借贷标志”，或在金额前加正负号'

const balance = /(余额|结余)[:：]?$|balance/i

/** Sums, opening balances, notes and repeated headings stand among the payments and below them. */
function isAside(values: Values, cells: readonly string[]): boolean {
  if (cells.some(isSum) || !cells.some((cell) => /\d/.test(cell))) return true
  const isEmpty = !values.income && !values.outlay && !values.amount
  return isEmpty && (dayIn(values.day) === undefined || cells.some((cell) => balance.test(inSimplified(cell))))
}

/** One file may hold payments in several currencies and of several accounts. */
function otherOwnerOf(values: Values, owner: BankStatementOwner): string | undefined {
  const stated = currencyIn(values.currency)
  if (stated && stated !== owner.currency) return `币种为 ${stated}，与所选账户的 ${owner.currency} 不一致`
  return otherAccountIn([values.account], owner)
}

/** What a row says, or why it can't be taken. */
function rowIn(values: Values, owner: BankStatementOwner): Row | string {
  const day = dayIn(values.day)
  if (!day) return values.day ? `日期“${shown(values.day)}”无法识别，请写成 2026-01-03` : '缺少日期'
  // Over a weekend some banks book on the next working day.
  if (day > addDays(owner.today, 7)) return `日期“${shown(values.day)}”还没有到，请核对年份`
  const movement = movementIn(values)
  return typeof movement === 'string' ? movement : { day, values, ...movement }
}

function movementIn(values: Values): Movement | string {
  const [income, outlay, single] = [values.income, values.outlay, values.amount].map(amountIn)
  const unread = [values.income, values.outlay, values.amount].find((text) => amountIn(text) === undefined)
  if (unread !== undefined) return `金额“${shown(unread)}”无法识别`
  if (income && outlay) return '收入和支出都有金额，请分为两行'
  const amount = income || outlay || single
  if (!amount) return '没有金额'
  return {
    amount,
    side: income ? 'credit' : outlay ? 'debit' : sideIn(values.direction),
    hasSign: /^[+(-]/.test(values.amount.normalize('NFKC')),
    balance: values.balance ? amountIn(values.balance) : undefined,
  }
}

const shown = (text: string): string => beginningOf(oneLine(text), 30)

const outWords = ['debit', 'dr', 'd', '借', '借方', '支', '支出', '付', '付款', '往账', '转出', '支取', '出账']
const inWords = ['credit', 'cr', 'c', '贷', '贷方', '收', '收入', '收款', '来账', '转入', '存入', '入账']

function sideIn(text: string): Movement['side'] {
  const word = inSimplified(text.normalize('NFKC').toLowerCase().trim())
  if (outWords.includes(word)) return 'debit'
  return inWords.includes(word) ? 'credit' : undefined
}

function lineOf({ day, values, balance }: Row, flow: Cents): BankStatementLine {
  const type = flow > 0n ? 'credit' : 'debit'
  const texts = [values.summary, values.purpose, values.remark].map(textIn).filter(Boolean)
  return {
    day,
    type,
    amount: absolute(flow),
    description: beginningOf([...new Set(texts)].join(' '), 500),
    counterparty: textIn(values.counterparty || (type === 'credit' ? values.payer : values.payee)) || null,
    reference: referenceIn(values.reference),
    ...(balance !== undefined && { balance }),
  }
}

/** Some files guard their cells against spreadsheet programs: ="00123". */
const textIn = (cell: string): string => {
  const text = beginningOf(oneLine(cell.replace(/^="?(.*?)"?$/, '$1').replace(/^'/, '')), 300)
  return /^[-—/]*$/.test(text) ? '' : text
}

/** A long number that a spreadsheet program took for an amount has lost its end and names nothing any more. */
const lostEnd = /^\d(\.\d+)?e\+?\d+$|^\d{15}0{3,}$/i

function referenceIn(cell: string): string | null {
  const text = textIn(cell)
  return /^0*$/.test(text) || lostEnd.test(text) ? null : text
}
