import { absolute, type Cents, sidesOf, sumOf, toDecimal } from '../money.ts'
import type { TableFile, TableRow } from '../table-files/api.ts'
import { amountIn } from '../table-files/cells.ts'
import { type Columns, type Entry, findTable, unknownColumns } from '../table-files/find-table.ts'
import { accountCodeIn } from './opening.ts'

/** What an account held at the end of the old books, on one of the two sides. */
export interface OpeningBalanceImportRow {
  accountCode: string
  accountName: string
  debitAmount: string
  creditAmount: string
}

export const mostImportRows = 1000
const mostColumns = 20

type Field = 'code' | 'name' | 'debit' | 'credit' | 'side' | 'balance'

/** A table of balances may also tell how the year began and what moved: the closing balances are the ones. */
const columns: Columns<Field> = {
  code: ['科目编码', '科目代码', 'code', 'account_code'],
  name: ['科目名称', '科目', 'name', 'account_name'],
  debit: ['期末余额借方', '期末借方余额', '期末借方', '借方金额', '借方余额', '借方', 'debit', 'debit_amount'],
  credit: ['期末余额贷方', '期末贷方余额', '期末贷方', '贷方金额', '贷方余额', '贷方', 'credit', 'credit_amount'],
  side: ['期末余额方向', '期末方向', '余额方向', '方向', '借贷方向', '借贷', 'direction'],
  balance: ['期末余额金额', '期末余额', '期末金额', '余额', '金额', '期初余额', 'balance', 'amount'],
}

/** How the year began and what moved, what kind of account it is, and by what its balance is told apart. */
const unneeded =
  /期初|年初|上期|本期|本月|本年|累计|发生|科目|类别|类型|级次|级别|层级|序号|币|汇率|数量|单位|单价|辅助|核算|部门|项目|往来|客户|供应商|职员|备注|^方向$/

/** The balances in a file of another program. Fails with the one sentence that tells its user what to mend. */
export function openingBalancesIn({ rows }: TableFile, kind: 'Excel' | 'CSV'): OpeningBalanceImportRow[] {
  if (kind === 'Excel' && rows.length < 2) throw new Error('Excel文件数据不足。至少需要表头和一行数据。')
  const wide = rows.find(({ cells }) => cells.findLastIndex(Boolean) >= mostColumns)
  if (wide) throw new Error(`${kind}文件第${wide.line}行列数过多。最多支持${mostColumns}列。`)
  const entries = findTable(rows, columns, ['code', 'name'])
  if (!entries) throw new Error(`第${lineBelowTop(rows)}行: 缺少必需列(科目编码、科目名称)`)
  if (entries.length > mostImportRows) throw new Error(`${kind}文件行数过多。最多支持${mostImportRows}行余额数据。`)
  const [unknown] = unknownColumns(
    entries.filter(({ values }) => isAccount(values.code)),
    unneeded,
  )
  if (unknown) throw new Error(`${unknown}。`)
  // One column of balances with their sides in another: then columns for debit and credit tell what moved.
  if (entries.some(({ values }) => values.side && values.balance))
    return normalizeOpeningBalanceRows(entries.map(onItsSide))
  if (entries.length > 0 && entries.every(({ values }) => !values.debit && !values.credit))
    throw new Error('未找到余额。请把余额分别填写在“借方余额”和“贷方余额”两列后重新上传。')
  return normalizeOpeningBalanceRows(entries)
}

function onItsSide(entry: Entry<Field>): Entry<Field> {
  const { line, values } = entry
  const { code, side, balance } = values
  const [debit, credit] = [/^(借|debit|dr)/i, /^(贷|credit|cr)/i].map((name) => (name.test(side.trim()) ? balance : ''))
  if (isAccount(code) && !debit && !credit && amountIn(balance) !== 0n)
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
}

/** One row for each account; what stands on accounts above others of the file are totals. */
export function normalizeOpeningBalanceRows(entries: readonly Entry<Field>[]): OpeningBalanceImportRow[] {
  const codes = entries.map(({ values }) => accountCodeIn(values.code) ?? '')
  // Each level has three characters, as in 1002.01.03.
  const parents = new Set(codes.flatMap((code) => [code.slice(0, -3), code.slice(0, -6)]))
  const balances = entries.filter(({ values }) => isAccount(values.code)).map((entry) => balanceIn(entry, parents))
  const accounts = addedUp(balances.filter(({ code }) => !parents.has(code)))
  for (const total of addedUp(balances.filter(({ code }) => parents.has(code)))) checkTotal(total, accounts)
  const rows = accounts.filter(({ net }) => net !== 0n)
  if (rows.length === 0) throw new Error('未找到有效的余额数据')
  const difference = imbalanceOf(rows.map(({ net }) => net))
  if (difference) throw new Error(difference)
  return rows.map(({ code, name, net }) => {
    const { debit, credit } = sidesOf(net)
    return { accountCode: code, accountName: name, debitAmount: toDecimal(debit), creditAmount: toDecimal(credit) }
  })
}

/** Blank in rows without an account, and a word such as 合计 below the table. */
const isAccount = (code: string): boolean => code.trim() !== '' && !/^\D*计$/.test(code.trim())

function balanceIn({ line, values }: Entry<Field>, parents: ReadonlySet<string>): Balance {
  const code = accountCodeIn(values.code)
  const name = values.name.trim()
  if (!code) {
    throw new Error(`第${line}行: 科目编码"${values.code.trim()}"格式错误。应为4位数字(如1001)，下级科目如1002.01`)
  }
  const amount = (side: 'debit' | 'credit'): Cents => {
    const cents = amountIn(values[side])
    if (cents !== undefined) return cents
    throw new Error(
      `第${line}行: ${side === 'debit' ? '借方' : '贷方'}金额"${values[side]}"格式错误。应为最多两位小数的数字`,
    )
  }
  const [debit, credit] = [amount('debit'), amount('credit')]
  if (debit !== 0n && credit !== 0n && !parents.has(code)) {
    throw new Error(`第${line}行: 科目"${name}"同时有借方和贷方金额。每个科目只能有一侧金额。`)
  }
  return { line, code, name, net: debit - credit }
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

const together = (sum: Balance, { name, net }: Balance): Balance => ({
  ...sum,
  name: sum.name === name || sum.name.endsWith(' 等') ? sum.name : `${sum.name} 等`,
  net: sum.net + net,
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
export function imbalanceOf(nets: readonly Cents[]): string | undefined {
  const sides = nets.map(sidesOf)
  const debit = sumOf(sides.map((side) => side.debit))
  const credit = sumOf(sides.map((side) => side.credit))
  if (debit === credit) return undefined
  const difference = toDecimal(absolute(debit - credit))
  return `借贷不平衡! 借方合计: ¥${toDecimal(debit)}, 贷方合计: ¥${toDecimal(credit)}, 差额: ¥${difference}`
}
