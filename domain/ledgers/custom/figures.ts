import { type Cents, formatAmount, formatCount, portionOf, sidesOf, sumOf, toDecimal } from '../../money.ts'
import type { AccountSums } from '../books.ts'
import { amountOf, type Evaluated, evaluateForm } from '../statements/form.ts'
import { linesOf } from '../statements/forms.ts'
import {
  smallBalanceLines,
  smallBalanceSheet,
  smallIncomeLines,
  smallIncomeStatement,
} from '../statements/small-enterprise.ts'
import type { Aggregation, MetricId } from './metrics.ts'

/** The books of the chosen days, and the statements over them, with which these figures agree. */
interface Read {
  sums: readonly AccountSums[]
  balance: Evaluated
  income: Evaluated
}

export const readSums = (sums: readonly AccountSums[]): Read => ({
  sums,
  balance: evaluateForm(linesOf(smallBalanceSheet), sums),
  income: evaluateForm(smallIncomeStatement.items, sums),
})

export interface Figure {
  /** Cents of an amount, hundredths of a ratio. Undefined where it can't be told. */
  value: bigint | undefined
  kind: 'amount' | 'count' | 'ratio'
  /** What it is made of. */
  accounts: readonly { id: string; lines: number }[]
}

const totalOf = (sums: readonly AccountSums[], side: 'debit' | 'credit'): Cents => sumOf(sums.map((sum) => sum[side]))
const linesIn = (accounts: Figure['accounts']): bigint =>
  BigInt(accounts.reduce((count, { lines }) => count + lines, 0))

const overall =
  (from: (sums: readonly AccountSums[]) => bigint | undefined, kind: Figure['kind'] = 'amount') =>
  ({ sums }: Read): Figure => ({ value: from(sums), kind, accounts: sums })

const onStatement =
  (form: 'balance' | 'income', ...lines: number[]) =>
  (read: Read): Figure => ({
    value: amountOf(read[form], form === 'balance' ? 'closing' : 'activity', ...lines),
    kind: 'amount',
    accounts: lines.flatMap((no) => read[form].get(no)?.accounts ?? []),
  })

function debitToCredit(sums: readonly AccountSums[]): bigint | undefined {
  const credit = totalOf(sums, 'credit')
  return credit === 0n ? undefined : portionOf(100n, toDecimal(totalOf(sums, 'debit')), toDecimal(credit))
}

const figures: Record<MetricId, (read: Read) => Figure> = {
  debit: overall((sums) => totalOf(sums, 'debit')),
  credit: overall((sums) => totalOf(sums, 'credit')),
  net: overall((sums) => totalOf(sums, 'debit') - totalOf(sums, 'credit')),
  count: overall(linesIn, 'count'),
  balance: overall((sums) => sumOf(sums.map(({ closing }) => sidesOf(closing).debit))),
  debit_to_credit: overall(debitToCredit, 'ratio'),
  ledger_total: overall((sums) => totalOf(sums, 'debit')),
  cash_balance: onStatement('balance', smallBalanceLines.cash),
  receivable: onStatement('balance', smallBalanceLines.notesReceivable, smallBalanceLines.accountsReceivable),
  payable: onStatement('balance', smallBalanceLines.notesPayable, smallBalanceLines.accountsPayable),
  revenue: onStatement('income', smallIncomeLines.revenue),
  expense: onStatement('income', ...smallIncomeStatement.expenses),
}

const makers: ReadonlyMap<string, (read: Read) => Figure> = new Map(Object.entries(figures))

/** One metric of a definition; undefined when nobody knows its id. */
export function figureOf(read: Read, id: string, aggregation: Aggregation, months: number): Figure | undefined {
  const figure = makers.get(id)?.(read)
  if (!figure) return undefined
  if (aggregation === 'count') return { ...figure, kind: 'count', value: linesIn(figure.accounts) }
  if (aggregation === 'average' && figure.value !== undefined)
    return { ...figure, value: portionOf(figure.value, '1', String(months)) }
  return figure
}

/** As people read it. */
export function written(value: bigint, kind: Figure['kind'], currency: string): string {
  if (kind === 'amount') return formatAmount(value, currency)
  return kind === 'ratio' ? toDecimal(value) : formatCount(value)
}
