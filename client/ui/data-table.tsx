import { memo, type ReactNode, useLayoutEffect, useRef } from 'react'
import { type Cents, formatAmount, formatFigure, sumOf, toCents, toDecimal } from '#domain/money.ts'
import { AmountCell, amountLook } from './amount-cell.tsx'
import { SelectAllCheckbox, type useBatchSelection } from './batch-selection.tsx'
import { Checkbox } from './checkbox.tsx'
import { cn } from './cn.ts'
import { type Asked, ListState } from './list-state.tsx'
import { useHasCards } from './page-place.tsx'
import { RowName } from './row-action.tsx'
import { TableSkeleton } from './skeleton.tsx'
import { Table, TableBody, TableCell, TableFooter, TableHead, TableHeader, TableRow } from './table.tsx'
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
  /** Writes no movement as "-", so that figures stand out. */
  isBlankAtZero?: boolean
  /** 借, 贷 or 平 beside an amount. */
  side?: (row: Row) => string
  /** A function names the rows that count, where some hold the sum of others. */
  hasTotal?: boolean | ((row: Row) => boolean)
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

const cellsOf = <Row,>({ title, value, isAmount, side }: Column<Row>, row: Row): [string, string | number][] => [
  ...(side ? [[`${title}方向`, side(row)] as [string, string]] : []),
  [title, isAmount && value(row) !== '' ? Number(value(row)) : value(row)],
]

const totalOf = <Row,>({ value, hasTotal }: Column<Row>, rows: readonly Row[]): Cents =>
  sumOf((typeof hasTotal === 'function' ? rows.filter(hasTotal) : rows).map((row) => toCents(value(row) || '0')))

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

const wideOnly = '@max-3xl:hidden'

/** Longer lists are drawn by the rows in view. */
const shortList = 100
const rowHeight = { table: 34, cards: 96 }

export type RowMark = 'heading' | 'subtotal' | 'total'

const markLooks: Record<RowMark, string> = {
  heading: 'font-medium',
  subtotal: 'bg-muted/40 font-semibold',
  total: 'bg-muted font-semibold',
}

interface RowParts<Row> {
  columns: readonly Column<Row>[]
  /** Amounts carry its sign; without it they are plain figures. */
  currency?: string
  actions?: ((row: Row) => ReactNode) | undefined
  /** Where columns have widths: room for the actions' buttons. */
  actionsWidth?: string
  /** Opens the row's details, by a press anywhere on it; the first column is the button for it. */
  onOpen?: (row: Row) => void
  /** What stands out from the other rows of a statement. */
  markOf?: (row: Row) => RowMark | undefined
  /** A phone's row, where title and value one below the other would be too long. */
  card?: (row: Row) => ReactNode
  /** In pixels, where such a row is much lower than usual: a long list reckons with it. */
  cardHeight?: number
}

interface DataTableProps<Row> extends RowParts<Row> {
  list: Asked<readonly Row[]>
  keyOf: (row: Row, place: number) => string
  /** What stands for the whole list at its foot, where that isn't the sum of the rows at hand. */
  sums?: readonly Row[]
  /** More than fit beside each other: head and first column stay in view while the others are scrolled to. */
  hasManyColumns?: boolean
  /** The table's accessible name. */
  label: string
  what?: string
  failure?: string
  /** What stands here without rows. */
  empty: ReactNode
  selection?: Selection<Row>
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

const writtenBy =
  (currency: string | undefined) =>
  (amount: bigint | string): string =>
    currency ? formatAmount(amount, currency) : formatFigure(amount)

function amountOf<Row>({ value, isBlankAtZero }: Column<Row>, row: Row, currency?: string): string {
  const amount = value(row)
  if (amount === '') return ''
  return isBlankAtZero && toCents(amount) === 0n ? '-' : writtenBy(currency)(amount)
}

const shownIn = <Row,>(column: Column<Row>, row: Row, currency?: string): ReactNode =>
  column.show?.(row) ?? (column.isAmount ? amountOf(column, row, currency) : column.value(row))

/** A list with all its states. Put it into a `Card`, below whatever belongs to the list as a whole. */
export function DataTable<Row>({ list, what, failure, empty, ...table }: DataTableProps<Row>) {
  const Rows = useHasCards() ? CardRows : TableRows
  return (
    <ListState
      list={list}
      what={what}
      failure={failure}
      loading={
        <div className="p-3">
          <TableSkeleton rows={8} columns={Math.min(table.columns.length, 6)} />
        </div>
      }
    >
      {(rows) =>
        rows.length > 0 ? (
          <Rows rows={rows} {...table} />
        ) : typeof empty === 'string' ? (
          <p className="px-card py-10 text-center text-muted-foreground text-sm">{empty}</p>
        ) : (
          empty
        )
      }
    </ListState>
  )
}

type RowsProps<Row> = Omit<DataTableProps<Row>, 'list' | 'what' | 'failure' | 'empty'> & { rows: readonly Row[] }

function useRowsInView<Body extends HTMLElement>(count: number, height: number) {
  const { body, shown, before, after } = useVirtualRows<Body>(count, height)
  if (count > shortList) return { body, shown, before, after }
  return { body, shown: Array.from({ length: count }, (_, index) => index), before: 0, after: 0 }
}

/** Keeps one function for all drawings, so that rows which haven't changed aren't drawn again. */
function useSteady<Args extends unknown[], Result>(work: ((...args: Args) => Result) | undefined) {
  const latest = useRef(work)
  useLayoutEffect(() => {
    latest.current = work
  })
  return useRef((...args: Args) => latest.current?.(...args) as Result).current
}

const Spacer = ({ height }: { height: number }) =>
  height > 0 && (
    <tr aria-hidden>
      <td style={{ height }} />
    </tr>
  )

function TableRows<Row>({
  rows,
  columns,
  keyOf,
  label,
  currency,
  actions,
  actionsWidth = 'w-32',
  onOpen,
  markOf,
  selection,
  sums,
  hasManyColumns = false,
}: RowsProps<Row>) {
  const { body, shown, before, after } = useRowsInView<HTMLTableSectionElement>(rows.length, rowHeight.table)
  const open = useSteady(onOpen)
  const toggle = useSteady(selection?.rows.toggle)
  const isFixed = rows.length > shortList || columns.some(({ width }) => width)
  return (
    <div className="@container">
      <Table
        aria-label={label}
        aria-rowcount={rows.length + 1}
        className={cn(isFixed && 'table-fixed')}
        hasManyColumns={hasManyColumns}
      >
        <TableHeader>
          <TableRow>
            {selection && (
              <TableHead className="w-10">
                <SelectAllCheckbox label={selection.allLabel} selection={selection.rows} />
              </TableHead>
            )}
            {columns.map(({ title, heading = title, isAmount, width, isWideOnly }) => (
              <TableHead key={title} className={cn(isAmount && 'text-right', width, isWideOnly && wideOnly)}>
                {heading}
              </TableHead>
            ))}
            {actions && (
              <TableHead className={cn(isFixed && actionsWidth)}>
                <span className="sr-only">操作</span>
              </TableHead>
            )}
          </TableRow>
        </TableHeader>
        <TableBody ref={body}>
          <Spacer height={before} />
          {shown.map((index) => {
            const row = rows[index]
            if (row === undefined) return null
            const key = keyOf(row, index)
            return (
              <DataRow
                key={key}
                id={key}
                position={index + 2}
                row={row}
                columns={columns as readonly Column<unknown>[]}
                currency={currency}
                actions={actions as ((row: unknown) => ReactNode) | undefined}
                onOpen={onOpen && (open as (row: unknown) => void)}
                mark={markOf?.(row)}
                isCut={isFixed}
                tick={
                  selection && {
                    label: selection.labelOf(row),
                    isOn: selection.rows.selectedIds.has(key),
                    isOff: selection.isSelectable?.(row) === false,
                  }
                }
                onTick={toggle}
              />
            )
          })}
          <Spacer height={after} />
        </TableBody>
        {columns.some(({ hasTotal }) => hasTotal) && (
          <Totals rows={rows} columns={columns} currency={currency} before={!!selection} after={!!actions} />
        )}
        {sums && <Sums rows={sums} columns={columns} currency={currency} />}
      </Table>
    </div>
  )
}

interface DataRowProps {
  id: string
  position: number
  row: unknown
  columns: readonly Column<unknown>[]
  currency?: string
  actions?: (row: unknown) => ReactNode
  onOpen?: (row: unknown) => void
  mark?: RowMark
  isCut: boolean
  tick?: { label: string; isOn: boolean; isOff: boolean }
  onTick: (id: string, tick: boolean) => void
}

const isSameTick = (a: DataRowProps['tick'], b: DataRowProps['tick']) =>
  a?.isOn === b?.isOn && a?.isOff === b?.isOff && a?.label === b?.label

/** A name, a day or a number: one that breaks makes its row higher than the others, and is hard to read. */
const isShort = (shown: ReactNode) => typeof shown === 'string' && shown.length <= 12

const isOnControl = (target: EventTarget) =>
  target instanceof Element && target.closest('button, a, input, [role=checkbox], [role=menuitem]') !== null

const DataRow = memo(
  function DataRow({ id, position, row, columns, currency, actions, onOpen, mark, isCut, tick, onTick }: DataRowProps) {
    return (
      <TableRow
        aria-rowindex={position}
        data-state={tick?.isOn ? 'selected' : undefined}
        className={cn(onOpen && 'cursor-pointer', mark && markLooks[mark])}
        onClick={onOpen && (({ target }) => !isOnControl(target) && !getSelection()?.toString() && onOpen(row))}
      >
        {tick && (
          <TableCell>
            <Checkbox
              className={cn(tick.isOff && 'invisible')}
              aria-label={tick.label}
              disabled={tick.isOff}
              checked={tick.isOn}
              onCheckedChange={(next) => onTick(id, next === true)}
            />
          </TableCell>
        )}
        {columns.map((column, place) => {
          const shown = shownIn(column, row, currency)
          const room = cn(column.isWideOnly && wideOnly)
          if (column.isAmount && typeof shown === 'string')
            return <AmountCell key={column.title} amount={shown} side={column.side?.(row)} className={room} />
          return (
            <TableCell
              key={column.title}
              title={isCut && typeof shown === 'string' ? shown : undefined}
              className={cn(
                column.isQuiet && 'text-muted-foreground',
                isCut ? 'truncate' : isShort(shown) && 'whitespace-nowrap',
                room,
              )}
            >
              {onOpen && place === 0 ? <RowName onClick={() => onOpen(row)}>{shown}</RowName> : shown}
            </TableCell>
          )
        })}
        {actions && (
          <TableCell className="text-right">
            <RowButtons>{actions(row)}</RowButtons>
          </TableCell>
        )}
      </TableRow>
    )
  },
  ({ tick, ...before }, { tick: nextTick, ...after }) =>
    isSameTick(tick, nextTick) &&
    (Object.keys(after) as (keyof typeof after)[]).every((name) => before[name] === after[name]),
)

const RowButtons = ({ children }: { children: ReactNode }) => (
  <div className="flex items-center justify-end gap-1 max-md:-my-3 max-md:-mr-2 md:[&_button]:h-6">{children}</div>
)

interface TotalsProps<Row> {
  rows: readonly Row[]
  columns: readonly Column<Row>[]
  currency: string | undefined
  before: boolean
  after: boolean
}

const Totals = <Row,>({ rows, columns, currency, before, after }: TotalsProps<Row>) => (
  <TableFooter>
    <TableRow>
      {before && <TableCell />}
      {columns.map((column, place) => {
        const room = cn(column.isWideOnly && wideOnly)
        if (column.hasTotal)
          return <AmountCell key={column.title} amount={writtenBy(currency)(totalOf(column, rows))} className={room} />
        return (
          <TableCell key={column.title} className={room}>
            {place === 0 && '合计'}
          </TableCell>
        )
      })}
      {after && <TableCell />}
    </TableRow>
  </TableFooter>
)

const Sums = <Row,>({ rows, columns, currency }: Pick<TotalsProps<Row>, 'rows' | 'columns' | 'currency'>) => (
  <TableFooter>
    {rows.map((row, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they have no other identity
      <TableRow key={place} className={cn(place > 0 && '[&>td]:border-t-border')}>
        {columns.map((column) => {
          const room = cn(column.isWideOnly && wideOnly)
          return column.isAmount ? (
            <AmountCell key={column.title} amount={amountOf(column, row, currency)} className={room} />
          ) : (
            <TableCell key={column.title} className={room}>
              {column.value(row)}
            </TableCell>
          )
        })}
      </TableRow>
    ))}
  </TableFooter>
)

/** A phone's rows: the first column is the heading, the others stand below with their titles. */
function CardRows<Row>(props: RowsProps<Row>) {
  const { rows, columns, keyOf, label, currency, selection, sums = [], cardHeight = rowHeight.cards } = props
  const { body, shown, before, after } = useRowsInView<HTMLUListElement>(rows.length, cardHeight)
  const totals = columns.filter(({ hasTotal }) => hasTotal)
  return (
    <>
      <ul ref={body} aria-label={label} className="text-sm" style={{ paddingTop: before, paddingBottom: after }}>
        {shown.map((index) => {
          const row = rows[index]
          if (row === undefined) return null
          const key = keyOf(row, index)
          const isTicked = selection?.rows.selectedIds.has(key) === true
          const isOff = selection?.isSelectable?.(row) === false
          return (
            <li
              key={key}
              data-state={isTicked ? 'selected' : undefined}
              className="flex gap-3 border-b px-3 py-2.5 last:border-b-0 data-[state=selected]:bg-primary/6"
            >
              {selection && (
                <Checkbox
                  className={cn('mt-px', isOff && 'invisible')}
                  aria-label={selection.labelOf(row)}
                  disabled={isOff}
                  checked={isTicked}
                  onCheckedChange={(tick) => selection.rows.toggle(key, tick === true)}
                />
              )}
              <div className="min-w-0 flex-1">{props.card?.(row) ?? <PlainCard row={row} {...props} />}</div>
            </li>
          )
        })}
      </ul>
      {totals.length > 0 && (
        <dl className="flex flex-wrap justify-between gap-x-4 gap-y-1 border-t border-t-input bg-sidebar px-3 py-2.5 font-semibold text-sm">
          {totals.map((column) => (
            <div key={column.title} className="flex gap-2">
              <dt>{column.title}</dt>
              <dd className="tabular-nums">{writtenBy(currency)(totalOf(column, rows))}</dd>
            </div>
          ))}
        </dl>
      )}
      {sums.map((row, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they have no other identity
        <SumCard key={place} row={row} columns={columns} currency={currency} />
      ))}
    </>
  )
}

const SumCard = <Row,>({ row, columns, currency }: RowParts<Row> & { row: Row }) => (
  <div className="flex flex-wrap items-baseline justify-between gap-x-4 gap-y-1 border-t border-t-input bg-sidebar px-3 py-2.5 font-semibold text-sm">
    {columns.map((column) => column.isAmount || <span key={column.title}>{column.value(row)}</span>)}
    <dl className="ml-auto flex flex-wrap justify-end gap-x-4 gap-y-1">
      {columns
        .filter((column) => column.isAmount && column.value(row) !== '')
        .map((column) => (
          <div key={column.title} className="flex items-baseline gap-2">
            <dt className="font-normal text-muted-foreground text-xs">{column.title}</dt>
            <dd className="tabular-nums">{amountOf(column, row, currency)}</dd>
          </div>
        ))}
    </dl>
  </div>
)

function PlainCard<Row>({ row, columns, currency, actions, onOpen }: RowParts<Row> & { row: Row }) {
  const [first, ...others] = columns
  if (!first) return null
  const heading = shownIn(first, row, currency)
  return (
    <div className="grid gap-1.5">
      <div className="flex min-h-6 items-center justify-between gap-3">
        <span className="min-w-0 break-words font-medium">
          {onOpen ? <RowName onClick={() => onOpen(row)}>{heading}</RowName> : heading}
        </span>
        {actions && <RowButtons>{actions(row)}</RowButtons>}
      </div>
      <dl className="grid grid-cols-[repeat(auto-fill,minmax(8rem,1fr))] gap-x-4 gap-y-1.5">
        {others.map((column) => {
          const shown = shownIn(column, row, currency)
          return (
            <div key={column.title} className="min-w-0">
              <dt className="text-muted-foreground text-xs">{column.title}</dt>
              <dd
                className={cn(
                  'inline-block max-w-full break-words',
                  column.isAmount && typeof shown === 'string' && amountLook(shown),
                )}
              >
                {column.side && <span className="mr-1 text-muted-foreground text-xs">{column.side(row)}</span>}
                {shown}
              </dd>
            </div>
          )
        })}
      </dl>
    </div>
  )
}
