import { absolute, type Cents, sidesOf, signOf, sumOf, toDecimal } from '../money.ts'
import type { TableFile, TableRow } from '../table-files/api.ts'
import { amountIn } from '../table-files/cells.ts'
import { type Columns, type Entry, findTable, unknownColumns } from '../table-files/find-table.ts'
import type { Sides } from './books.ts'
import { accountCodeIn } from './opening.ts'

/** What an account held at the end of the old books, on one of the two sides. */
export interface OpeningBalanceImportRow {
  accountCode: string
  accountName: string
  debitAmount: string
  creditAmount: string
  /** What it moved in that year, where the file tells. */
  yearDebit?: string
  yearCredit?: string
  /** How the file calls the accounts above it, from the first level on. */
  namesAbove?: string[]
}

const mostImportRows = 1000
const mostColumns = 20

type Amounts = 'debit' | 'credit' | 'yearDebit' | 'yearCredit' | 'startDebit' | 'startCredit'
type Field = 'code' | 'name' | 'side' | 'balance' | Amounts

const movedNames = ['本年累计#', '本年累计#发生额', '本年累计发生额#', '本年累计发生#', '本年#累计', '本年#累计发生额']
const otherMovedNames = [
  '累计#',
  '累计#发生额',
  '累计发生额#',
  '累计发生#',
  '#累计',
  '#累计发生额',
  '本年#发生额',
  '本年发生额#',
]
const startNames = ['年初余额#', '年初#余额', '年初#', '年初数#', '年初余额#金额']
const onSide = (names: readonly string[], side: '借方' | '贷方') => names.map((name) => name.replace('#', side))

/** A table of balances may also tell how the year began and what moved: the closing balances are the opening ones. */
const columns: Columns<Field> = {
  code: ['科目编码', '科目代码', 'code', 'account_code'],
  name: ['科目名称', '科目', 'name', 'account_name'],
  debit: ['期末余额借方', '期末借方余额', '期末借方', '借方金额', '借方余额', '借方', 'debit', 'debit_amount'],
  credit: ['期末余额贷方', '期末贷方余额', '期末贷方', '贷方金额', '贷方余额', '贷方', 'credit', 'credit_amount'],
  side: ['期末余额方向', '期末方向', '余额方向', '方向', '借贷方向', '借贷', 'direction'],
  yearDebit: onSide([...movedNames, ...otherMovedNames], '借方'),
  yearCredit: onSide([...movedNames, ...otherMovedNames], '贷方'),
  startDebit: onSide(startNames, '借方'),
  startCredit: onSide(startNames, '贷方'),
  balance: ['期末余额金额', '期末余额', '期末金额', '余额', '金额', '期初余额', 'balance', 'amount'],
}

/** How other times began and what moved in them, what kind of account it is, and by what its balance is told apart. */
const unneeded =
  /期初|年初|上期|本期|本月|本年|累计|发生|科目|类别|类型|级次|级别|层级|序号|币|汇率|数量|单位|单价|辅助|核算|部门|项目|往来|客户|供应商|职员|备注|^方向$/

/** The balances in a file of another program. Fails with the one sentence that tells its user what to mend. */
export function openingBalancesIn(
  { rows }: TableFile,
  kind: 'Excel' | 'CSV',
  currency = 'CNY',
): OpeningBalanceImportRow[] {
  if (kind === 'Excel' && rows.length < 2) throw new Error('Excel文件数据不足。至少需要表头和一行数据。')
  const wide = rows.find(({ cells }) => cells.findLastIndex(Boolean) >= mostColumns)
  if (wide) throw new Error(`${kind}文件第${wide.line}行列数过多。最多支持${mostColumns}列。`)
  const entries = findTable(rows, columns, ['code', 'name'])
  if (!entries) throw new Error(`第${lineBelowTop(rows)}行: 缺少必需列(科目编码、科目名称)`)
  if (entries.length > mostImportRows) throw new Error(`${kind}文件行数过多。最多支持${mostImportRows}行余额数据。`)
  const accounts = entries.filter(isOfAccount)
  const [unknown] = unknownColumns(accounts, unneeded)
  if (unknown) throw new Error(`${unknown}。`)
  // One column of balances with their sides in another: then columns for debit and credit tell what moved.
  if (entries.some(({ values }) => values.side && values.balance))
    return normalizeOpeningBalanceRows(accounts.map(onItsSide), currency)
  if (entries.length > 0 && entries.every(({ values }) => !values.debit && !values.credit))
    throw new Error('未找到余额。请把余额分别填写在“借方余额”和“贷方余额”两列后重新上传。')
  return normalizeOpeningBalanceRows(entries, currency)
}

function onItsSide(entry: Entry<Field>): Entry<Field> {
  const { line, values } = entry
  const { side, balance } = values
  const [debit, credit] = [/^(借|debit|dr)/i, /^(贷|credit|cr)/i].map((name) => (name.test(side.trim()) ? balance : ''))
  if (!debit && !credit && amountIn(balance) !== 0n)
    throw new Error(`第${line}行: 余额方向"${side.trim()}"无法识别。应为“借”或“贷”。`)
  return { ...entry, values: { ...values, debit: debit ?? '', credit: credit ?? '' } }
}

const lineBelowTop = ([top, next]: readonly TableRow[]): number => next?.line ?? (top?.line ?? 1) + 1

interface Balance {
  line: number
  code: string
  name: string
  /** Debit above zero. A negative amount belongs to the other side. */
  net: Cents
  /** How the year began, likewise. */
  start: Cents
  moved: Sides
}

/** One row for each account; what stands on accounts above others of the file are totals. */
export function normalizeOpeningBalanceRows(
  entries: readonly Entry<Field>[],
  currency: string,
): OpeningBalanceImportRow[] {
  const codes = entries.map(({ values }) => accountCodeIn(values.code) ?? '')
  // Each level has three characters, as in 1002.01.03.
  const parents = new Set(codes.flatMap((code) => [code.slice(0, -3), code.slice(0, -6)]))
  const balances = entries.filter(isOfAccount).map((entry) => balanceIn(entry, parents))
  const accounts = withYear(addedUp(balances.filter(({ code }) => !parents.has(code))))
  for (const total of addedUp(balances.filter(({ code }) => parents.has(code)))) checkTotal(total, accounts)
  const rows = accounts.filter(({ net, moved }) => net !== 0n || hasMoved(moved))
  if (rows.every(({ net }) => net === 0n)) throw new Error('未找到有效的余额数据')
  const difference = imbalanceOf(
    rows.map(({ net }) => net),
    currency,
  )
  if (difference) throw new Error(difference)
  const names = new Map(balances.map(({ code, name }) => [code, name]))
  return rows.map(({ code, name, net, moved }) => {
    const { debit, credit } = sidesOf(net)
    const above = [4, 7]
      .filter((length) => length < code.length)
      .map((length) => names.get(code.slice(0, length)) ?? '')
    return {
      accountCode: code,
      accountName: name,
      debitAmount: toDecimal(debit),
      creditAmount: toDecimal(credit),
      ...(hasMoved(moved) && { yearDebit: toDecimal(moved.debit), yearCredit: toDecimal(moved.credit) }),
      ...(above.some(Boolean) && { namesAbove: above }),
    }
  })
}

const hasMoved = ({ debit, credit }: Sides): boolean => debit !== 0n || credit !== 0n

/** Where a file only tells how the year began, the rest is how far each balance has moved since. */
function withYear(balances: readonly Balance[]): Balance[] {
  const isStartTold = balances.some(({ start }) => start !== 0n)
  if (!isStartTold) return [...balances]
  if (!balances.some(({ moved }) => hasMoved(moved)))
    return balances.map((balance) => ({ ...balance, moved: sidesOf(balance.net - balance.start) }))
  const wrong = balances.find(({ start, moved, net }) => start + moved.debit - moved.credit !== net)
  if (!wrong) return [...balances]
  throw new Error(
    `第${wrong.line}行: 科目${wrong.code}的年初余额加本年累计发生额(${sided(wrong.start + wrong.moved.debit - wrong.moved.credit)})与期末余额(${sided(wrong.net)})不一致。请核对后重新上传。`,
  )
}

/** Who made, checked or printed the table, and what else stands below it. */
const signed =
  /^(制表|制单|编制|审核|复核|记账|主管|会计|财务|出纳|经办|操作员|单位|公司|打印|导出|日期|备注|说明|注|第\s*\d+\s*页|共\s*\d+\s*页)[^\d]*([:：]|$|页)/

/** Not so in blank rows, and below the table, where there are totals and signatures. */
const isOfAccount = ({ values }: Entry<Field>): boolean => {
  const code = values.code.trim()
  return code !== '' && !/^\D*计$/.test(code) && !signed.test(code)
}

function balanceIn({ line, values }: Entry<Field>, parents: ReadonlySet<string>): Balance {
  const code = accountCodeIn(values.code)
  const name = values.name.trim()
  if (!code) {
    throw new Error(`第${line}行: 科目编码"${values.code.trim()}"格式错误。应为4位数字(如1001)，下级科目如1002.01`)
  }
  const amount = (field: Amounts): Cents => {
    const cents = amountIn(values[field])
    if (cents !== undefined) return cents
    const side = /debit/i.test(field) ? '借方' : '贷方'
    throw new Error(`第${line}行: ${side}金额"${values[field]}"格式错误。应为最多两位小数的数字`)
  }
  const [debit, credit] = [amount('debit'), amount('credit')]
  if (debit !== 0n && credit !== 0n && !parents.has(code)) {
    throw new Error(`第${line}行: 科目"${name}"同时有借方和贷方金额。每个科目只能有一侧金额。`)
  }
  return {
    ...{ line, code, name },
    net: debit - credit,
    start: amount('startDebit') - amount('startCredit'),
    moved: { debit: amount('yearDebit'), credit: amount('yearCredit') },
  }
}

/** An account may have a row for each of its customers. */
function addedUp(balances: readonly Balance[]): Balance[] {
  const sums = new Map<string, Balance>()
  for (const balance of balances) {
    const sum = sums.get(balance.code)
    sums.set(balance.code, sum ? together(sum, balance) : balance)
  }
  return [...sums.values()]
}

const together = (sum: Balance, { name, net, start, moved }: Balance): Balance => ({
  ...sum,
  name: sum.name === name || sum.name.endsWith(' 等') ? sum.name : `${sum.name} 等`,
  net: sum.net + net,
  start: sum.start + start,
  moved: { debit: sum.moved.debit + moved.debit, credit: sum.moved.credit + moved.credit },
})

/** Blank where somebody has filled in the accounts below only. */
function checkTotal({ line, code, net }: Balance, accounts: readonly Balance[]): void {
  const below = sumOf(accounts.filter((account) => account.code.startsWith(`${code}.`)).map((account) => account.net))
  if (net === 0n || net === below) return
  const [total, sum] = [net, below].map(sided)
  throw new Error(`第${line}行: 科目${code}的余额(${total})与其下级科目合计(${sum})不一致。请核对后重新上传。`)
}

const sided = (net: Cents): string => `${net < 0n ? '贷方' : '借方'}${toDecimal(absolute(net))}`

/** Undefined where debit and credit are equal to the cent. */
export function imbalanceOf(nets: readonly Cents[], currency: string): string | undefined {
  const sides = nets.map(sidesOf)
  const debit = sumOf(sides.map((side) => side.debit))
  const credit = sumOf(sides.map((side) => side.credit))
  if (debit === credit) return undefined
  const [debits, credits, difference] = [debit, credit, absolute(debit - credit)].map(
    (amount) => signOf(currency) + toDecimal(amount),
  )
  return `借贷不平衡! 借方合计: ${debits}, 贷方合计: ${credits}, 差额: ${difference}`
}
