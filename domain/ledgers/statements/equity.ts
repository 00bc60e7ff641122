import { type Cents, sumOf, toDecimal } from '../../money.ts'
import type { AccountSums } from '../books.ts'
import type { EquityChangesResult, EquityLine } from './api.ts'

/** 会企04表, without the rows and columns that none of our accounts can fill. */
const EquityColumns = ['实收资本（或股本）', '资本公积', '盈余公积', '未分配利润', '所有者权益合计'] as const

const [capital, reserve, surplus, retained] = [0, 1, 2, 3] as const

/** What stands in each column but the last, which is their sum. Credit is above zero. */
export type EquityAmounts = readonly Cents[]
const columns = [capital, reserve, surplus, retained]

const amountsBy = (amountIn: (column: number) => Cents): EquityAmounts => columns.map(amountIn)
export const sumUp = (all: readonly EquityAmounts[]): EquityAmounts =>
  amountsBy((column) => sumOf(all.map((amounts) => amounts[column] ?? 0n)))

/** In which column an account of equity stands; income that wasn't transferred yet is retained too. */
export function equityColumnOf({ code }: { code: string }): number | undefined {
  if (!/^[356]/.test(code)) return undefined
  if (code.startsWith('3001')) return capital
  if (code.startsWith('30')) return reserve
  return code.startsWith('3101') ? surplus : retained
}

const rows = {
  opening: '一、上年年末余额',
  corrected: '加：前期差错更正',
  begun: '二、本年年初余额',
  changed: '三、本年增减变动金额（减少以“-”号填列）',
  earned: '（一）综合收益总额',
  contributed: '（二）所有者投入和减少资本',
  paidIn: '1.所有者投入的普通股',
  shared: '（三）利润分配',
  toSurplus: '1.提取盈余公积',
  distributed: '2.对所有者（或股东）的分配',
  moved: '（四）所有者权益内部结转',
  reserveToCapital: '1.资本公积转增资本（或股本）',
  surplusToCapital: '2.盈余公积转增资本（或股本）',
  surplusToLosses: '3.盈余公积弥补亏损',
  movedOtherwise: '4.其他',
  closing: '四、本年年末余额',
} as const
type Row = keyof typeof rows

const marks: Partial<Record<Row, 'total' | 'subtotal'>> = {
  opening: 'subtotal',
  begun: 'subtotal',
  changed: 'subtotal',
  closing: 'total',
}

/** A voucher that touches equity: what it did to each column beside the income that it books. */
export interface EquityVoucher {
  amounts: EquityAmounts
  /** It takes another voucher back, so it belongs where that one stands. */
  isTakenBack: boolean
  /** It puts earlier years right, so the year begins with it. */
  isOfEarlierYears: boolean
}

/** Between two columns it is a transfer, and the usual ones have a row of their own. */
const transfers: readonly (readonly [from: number, to: number, row: Row])[] = [
  [retained, surplus, 'toSurplus'],
  [reserve, capital, 'reserveToCapital'],
  [surplus, capital, 'surplusToCapital'],
  [surplus, retained, 'surplusToLosses'],
  ...columns.flatMap((from) => columns.map((to) => [from, to, 'movedOtherwise'] as const)),
]

function changesBy({ amounts, isTakenBack, isOfEarlierYears }: EquityVoucher): [Row, EquityAmounts][] {
  if (isOfEarlierYears) return [['corrected', amounts]]
  const sign = isTakenBack ? -1n : 1n
  const left = amounts.map((amount) => sign * amount)
  const changes: [Row, EquityAmounts][] = []
  const change = (row: Row, amount: Cents, to: number, from?: number) => {
    left[to] = (left[to] ?? 0n) - amount
    if (from !== undefined) left[from] = (left[from] ?? 0n) + amount
    changes.push([row, amountsBy((column) => sign * (column === to ? amount : column === from ? -amount : 0n))])
  }
  for (const [from, to, row] of transfers) {
    const [given, taken] = [-(left[from] ?? 0n), left[to] ?? 0n]
    if (given > 0n && taken > 0n) change(row, given < taken ? given : taken, to, from)
  }
  for (const column of columns) {
    const rest = left[column]
    if (rest) change(column === capital || column === reserve ? 'paidIn' : 'distributed', rest, column)
  }
  return changes
}

export interface EquityYear {
  earned: Cents
  vouchers: readonly EquityVoucher[]
}

function yearFrom(opening: EquityAmounts, { earned, vouchers }: EquityYear): Record<Row, EquityAmounts> {
  const changes = vouchers.flatMap(changesBy)
  const of = (row: Row) => sumUp(changes.filter(([name]) => name === row).map(([, amounts]) => amounts))
  const [paidIn, toSurplus, distributed] = [of('paidIn'), of('toSurplus'), of('distributed')]
  const corrected = of('corrected')
  const begun = sumUp([opening, corrected])
  const inside = {
    reserveToCapital: of('reserveToCapital'),
    surplusToCapital: of('surplusToCapital'),
    surplusToLosses: of('surplusToLosses'),
    movedOtherwise: of('movedOtherwise'),
  }
  const profit = amountsBy((column) => (column === retained ? earned : 0n))
  const [shared, moved] = [sumUp([toSurplus, distributed]), sumUp(Object.values(inside))]
  const changed = sumUp([profit, paidIn, shared, moved])
  return {
    opening,
    corrected,
    begun,
    changed,
    earned: profit,
    contributed: paidIn,
    paidIn,
    shared,
    toSurplus,
    distributed,
    moved,
    ...inside,
    closing: sumUp([begun, changed]),
  }
}

const heldIn = (sums: readonly AccountSums[], column: number, amountOn: (sum: AccountSums) => Cents): Cents =>
  -sumOf(sums.filter((sum) => equityColumnOf(sum) === column).map(amountOn))

/** What the old books did to each column in the year in which they ended, beside the income that they tell. */
export const equityMovedBefore = (sums: readonly AccountSums[]): EquityAmounts =>
  amountsBy((column) => {
    const moved = heldIn(sums, column, ({ movedBefore: { debit, credit } }) => debit - credit)
    return column === retained ? moved + sumOf(sums.map(({ earnedBefore }) => earnedBefore)) : moved
  })

/** What stood in each column when a range began, without what the old books earned and moved in their last year. */
export const equityBefore = (sums: readonly AccountSums[], earned: Cents, moved: EquityAmounts): EquityAmounts =>
  amountsBy((column) => {
    const held = heldIn(sums, column, ({ opening }) => opening) - (moved[column] ?? 0n)
    return column === retained ? held - earned : held
  })

const written = (amounts: EquityAmounts): string[] => [...amounts, sumOf(amounts)].map(toDecimal)

/** This year goes on from what last year left. */
export function equityChanges(
  opening: EquityAmounts,
  lastYear: EquityYear,
  thisYear: EquityYear,
): Pick<Extract<EquityChangesResult, { success: true }>, 'columns' | 'items'> {
  const previous = yearFrom(opening, lastYear)
  const current = yearFrom(previous.closing, thisYear)
  const items = Object.entries(rows).map(([key, name], place): EquityLine => {
    const row = key as Row
    return {
      line_no: place + 1,
      item_name: name,
      current_amounts: written(current[row]),
      previous_amounts: written(previous[row]),
      is_total: marks[row] === 'total',
      is_subtotal: marks[row] === 'subtotal',
      indent_level: marks[row] ? 0 : name.startsWith('（') ? 1 : 2,
    }
  })
  return { columns: [...EquityColumns], items }
}
