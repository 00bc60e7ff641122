import type { ReactNode } from 'react'
import { type Cents, formatAmount, formatCount, formatFigure, sumOf, toCents, toDecimal } from '#domain/money.ts'
import type { useBatchSelection } from './batch-selection.tsx'
import { useVirtualRows } from './virtual-rows.ts'

/** Said once, for the screen, the phone and the exported file. */
export interface Column<Row> {
  title: string
  /** Where the head shows more than the title. */
  heading?: ReactNode
  /** An amount is a decimal here, and a number in a file; an empty one leaves its cell empty. */
  value: (row: Row) => string
  /** Where the screen shows more than the plain value. */
  show?: (row: Row) => ReactNode
  isAmount?: boolean
  /** A number that is no amount; `figureColumn` sets it. */
  isFigure?: boolean
  /** A second, quiet line in the same cell, which makes all rows of the list higher. Files leave it out. */
  below?: (row: Row) => ReactNode
  /** Writes no movement as "-", so that figures stand out. */
  isBlankAtZero?: boolean
  /** 借, 贷 or 平 beside an amount. */
  side?: (row: Row) => string
  isOnWrongSide?: (row: Row) => boolean
  /** A function names the rows that count, where some hold the sum of others. */
  hasTotal?: boolean | ((row: Row) => boolean)
  /** Tells whose row it is, where the first column doesn't. */
  isRowName?: boolean
  /** For what helps to find a row but isn't read. */
  isQuiet?: boolean
  /**
   * As a class such as "w-31". With widths every row takes one line, and what is longer is cut. A long list needs them,
   * or the rows in view would move the columns.
   */
  width?: string
  /** Gives way first where there is little room. */
  isWideOnly?: boolean
}

/** A column of counts, which are compared digit by digit. */
export const figureColumn = <Row,>({
  value,
  ...column
}: Omit<Column<Row>, 'value'> & { value: (row: Row) => number }): Column<Row> => ({
  ...column,
  value: (row) => String(value(row)),
  show: column.show ?? ((row) => formatCount(value(row))),
  isFigure: true,
})

const cellsOf = <Row,>(
  { title, value, isAmount, isFigure, side }: Column<Row>,
  row: Row,
): [string, string | number][] => [
  ...(side ? [[`${title}方向`, side(row)] as [string, string]] : []),
  [title, (isAmount || isFigure) && value(row) !== '' ? Number(value(row)) : value(row)],
]

export const totalOf = <Row,>({ value, hasTotal }: Column<Row>, rows: readonly Row[]): Cents =>
  sumOf((typeof hasTotal === 'function' ? rows.filter(hasTotal) : rows).map((row) => toCents(value(row) || '0')))

/** The column that names a row to whoever listens: an opening balance has no voucher's number, but says what it is. */
export const namingColumn = <Row,>(columns: readonly Column<Row>[], row: Row): Column<Row> | undefined => {
  const texts = columns.filter(({ isAmount, isFigure }) => !isAmount && !isFigure)
  return [...texts.filter(({ isRowName }) => isRowName), ...texts].find(({ value }) => value(row)) ?? columns[0]
}

/** What a file gets of the same table, its totals as the last row. */
export function recordsOf<Row>(
  rows: readonly Row[],
  columns: readonly Column<Row>[],
): Record<string, string | number>[] {
  const records = rows.map((row) => Object.fromEntries(columns.flatMap((column) => cellsOf(column, row))))
  const totals = columns.filter(({ hasTotal }) => hasTotal)
  if (rows.length === 0 || totals.length === 0) return records
  const sums = totals.map((column) => [column.title, Number(toDecimal(totalOf(column, rows)))])
  return [...records, { [columns[0]?.title ?? '']: '合计', ...Object.fromEntries(sums) }]
}

export type RowMark = 'heading' | 'subtotal' | 'total'

export interface RowParts<Row> {
  columns: readonly Column<Row>[]
  /** Amounts carry its sign; without it they are plain figures. */
  currency?: string
  actions?: ((row: Row) => ReactNode) | undefined
  /** Where columns have widths: room for the actions' buttons. */
  actionsWidth?: string
  /** Opens the row's details, by a press anywhere on it; the first column is the button for it. */
  onOpen?: (row: Row) => void
  /** The row whose details stand beside the list. */
  openKey?: string | undefined
  /** What stands out from the other rows of a statement. */
  markOf?: (row: Row) => RowMark | undefined
  /** A phone's row, where title and value one below the other would be too long. */
  card?: (row: Row) => ReactNode
  /** In pixels, where such a row is much lower than usual: a long list reckons with it. */
  cardHeight?: number
}

interface Selection<Row> {
  rows: Pick<
    ReturnType<typeof useBatchSelection>,
    'selectedIds' | 'allSelected' | 'someSelected' | 'selectableCount' | 'toggle' | 'toggleAll'
  >
  labelOf: (row: Row) => string
  /** What the box in the head ticks, where that isn't a page. */
  allLabel?: string
  isSelectable?: (row: Row) => boolean
}

export interface RowsProps<Row> extends RowParts<Row> {
  rows: readonly Row[]
  keyOf: (row: Row, place: number) => string
  /** What stands for the whole list at its foot, where that isn't the sum of the rows at hand. */
  sums?: readonly Row[]
  /** More than fit beside each other: head and first column stay in view while the others are scrolled to. */
  hasManyColumns?: boolean
  /** The table's accessible name. */
  label: string
  selection?: Selection<Row>
}

export const writtenBy =
  (currency: string | undefined) =>
  (amount: bigint | string): string =>
    currency ? formatAmount(amount, currency) : formatFigure(amount)

export function amountOf<Row>({ value, isBlankAtZero }: Column<Row>, row: Row, currency?: string): string {
  const amount = value(row)
  if (amount === '') return ''
  return isBlankAtZero && toCents(amount) === 0n ? '-' : writtenBy(currency)(amount)
}

export const shownIn = <Row,>(column: Column<Row>, row: Row, currency?: string): ReactNode =>
  column.show?.(row) ?? (column.isAmount ? amountOf(column, row, currency) : column.value(row))

/** Longer lists are drawn by the rows in view. */
export const shortList = 100

export function useRowsInView<Body extends HTMLElement>(count: number, height: number) {
  const { body, shown, before, after } = useVirtualRows<Body>(count, height)
  if (count > shortList) return { body, shown, before, after }
  return { body, shown: Array.from({ length: count }, (_, index) => index), before: 0, after: 0 }
}

export const RowButtons = ({ children }: { children: ReactNode }) => (
  <div className="flex items-center justify-end gap-1 -my-3 -mr-2 mouse:my-0 mouse:mr-0 mouse:[&_button]:h-6">
    {children}
  </div>
)
