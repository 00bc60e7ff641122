import { TrayIcon } from '@phosphor-icons/react/Tray'
import {
  type CSSProperties,
  isValidElement,
  memo,
  type ReactElement,
  type ReactNode,
  useLayoutEffect,
  useRef,
} from 'react'
import { AmountCell } from './amount-cell.tsx'
import { SelectAllCheckbox } from './batch-selection.tsx'
import { Checkbox } from './checkbox.tsx'
import { cn } from './cn.ts'
import { CardRows } from './data-cards.tsx'
import {
  amountOf,
  type Column,
  namingColumn,
  RowButtons,
  type RowMark,
  type RowsProps,
  shortList,
  shownIn,
  totalOf,
  useRowsInView,
  writtenBy,
} from './data-rows.tsx'
import { EmptyState, type EmptyStateProps } from './empty-state.tsx'
import { type Asked, ListState } from './list-state.tsx'
import { useHasCards } from './page-place.tsx'
import { RowName } from './row-action.tsx'
import { TableSkeleton } from './skeleton.tsx'
import { isOnRowItself, Table, TableBody, TableCell, TableFooter, TableHead, TableHeader, TableRow } from './table.tsx'
import { pixelsOf } from './virtual-rows.ts'

export { type Column, figureColumn, type RowMark, recordsOf } from './data-rows.tsx'

const wideOnly = '@max-3xl:hidden'
/** What a column of no width of its own needs at least, or names would vanish before amounts do. */
const leastWidth = 32
/** What columns of these classes need together. */
const roomFor = (widths: readonly (string | undefined)[]): string => {
  const steps = widths.map((width) => Number(/\bw-([\d.]+)/.exec(width ?? '')?.[1] ?? leastWidth))
  return `calc(var(--spacing) * ${steps.reduce((sum, step) => sum + step, 0)})`
}

/** In the size of the letters. */
const rowHeight = 2.125
const highRowHeight = 2.75

const markLooks: Record<RowMark, string> = {
  heading: 'font-medium',
  subtotal: 'bg-muted/40 font-semibold',
  total: 'bg-muted font-semibold',
}

interface DataTableProps<Row> extends Omit<RowsProps<Row>, 'rows'> {
  list: Asked<readonly Row[]>
  what?: string
  failure?: string
  /**
   * What is missing, in words or with a sentence and an act that help; nothing stands there for "". An element is for an
   * area whose lists share an `EmptyState` of their own.
   */
  empty: string | EmptyRows | ReactElement | false
}

/** The icon is that of an empty tray if none is named. */
export type EmptyRows = Omit<EmptyStateProps, 'icon' | 'variant'> & Partial<Pick<EmptyStateProps, 'icon'>>

function NoRows({ empty }: { empty: DataTableProps<unknown>['empty'] }) {
  if (!empty || isValidElement(empty)) return empty || null
  return <EmptyState variant="bare" icon={TrayIcon} {...(typeof empty === 'string' ? { title: empty } : empty)} />
}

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
      {(rows) => (rows.length > 0 ? <Rows rows={rows} {...table} /> : <NoRows empty={empty} />)}
    </ListState>
  )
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
  openKey,
  markOf,
  selection,
  sums,
  hasManyColumns = false,
}: RowsProps<Row>) {
  const isHigh = columns.some(({ below }) => below)
  const { body, shown, before, after } = useRowsInView<HTMLTableSectionElement>(
    rows.length,
    pixelsOf(isHigh ? highRowHeight : rowHeight),
  )
  const open = useSteady(onOpen)
  const toggle = useSteady(selection?.rows.toggle)
  const hasWidths = columns.some(({ width }) => width)
  const isFixed = rows.length > shortList || hasWidths
  const widths = [selection ? 'w-10' : 'w-0', ...columns.map(({ width }) => width), actions ? actionsWidth : 'w-0']
  return (
    <div className="@container">
      <Table
        aria-label={label}
        aria-rowcount={rows.length + 1}
        className={cn(isFixed && 'table-fixed', hasWidths && '@3xl:min-w-(--room)')}
        style={{ '--room': roomFor(widths) } as CSSProperties}
        hasManyColumns={hasManyColumns}
      >
        <TableHeader>
          <TableRow>
            {selection && (
              <TableHead className="w-10">
                <SelectAllCheckbox label={selection.allLabel} selection={selection.rows} />
              </TableHead>
            )}
            {columns.map(({ title, heading = title, isAmount, isFigure, width, isWideOnly }) => (
              <TableHead
                key={title}
                className={cn((isAmount || isFigure) && 'text-right', width, isWideOnly && wideOnly)}
              >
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
                isOpen={key === openKey}
                mark={markOf?.(row)}
                isCut={isFixed}
                isHigh={isHigh}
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
  isOpen: boolean
  mark?: RowMark
  isCut: boolean
  isHigh: boolean
  tick?: { label: string; isOn: boolean; isOff: boolean }
  onTick: (id: string, tick: boolean) => void
}

const isSameTick = (a: DataRowProps['tick'], b: DataRowProps['tick']) =>
  a?.isOn === b?.isOn && a?.isOff === b?.isOff && a?.label === b?.label

/** A name, a day or a number: one that breaks makes its row higher than the others, and is hard to read. */
const isShort = (shown: ReactNode) => typeof shown === 'string' && shown.length <= 12

const DataRow = memo(
  function DataRow(props: DataRowProps) {
    const { id, position, row, columns, currency, actions, onOpen, isOpen, mark, isCut, isHigh, tick, onTick } = props
    const naming = namingColumn(columns, row)
    return (
      <TableRow
        aria-rowindex={position}
        aria-current={isOpen || undefined}
        data-state={tick?.isOn || isOpen ? 'selected' : undefined}
        className={cn(isHigh && 'h-table-row-high', onOpen && 'cursor-pointer', mark && markLooks[mark])}
        onClick={onOpen && ((event) => isOnRowItself(event) && onOpen(row))}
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
        {columns.map((column) => {
          const shown = shownIn(column, row, currency)
          const room = cn(column.isWideOnly && wideOnly)
          if (column.isAmount && typeof shown === 'string')
            return (
              <AmountCell
                key={column.title}
                amount={shown}
                side={column.side?.(row)}
                isOnWrongSide={column.isOnWrongSide?.(row)}
                className={room}
              />
            )
          const below = column.below?.(row)
          return (
            <TableCell
              key={column.title}
              isRowName={column === naming}
              title={isCut && typeof shown === 'string' ? shown : undefined}
              className={cn(
                column.isQuiet && 'text-muted-foreground',
                column.isFigure && 'text-right tabular-nums',
                isHigh && 'py-0 leading-5',
                isCut ? 'truncate' : isShort(shown) && 'whitespace-nowrap',
                room,
              )}
            >
              {onOpen && column === columns[0] ? <RowName onClick={() => onOpen(row)}>{shown}</RowName> : shown}
              {below && <span className="block truncate text-muted-foreground text-xs leading-4">{below}</span>}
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
          <TableCell key={column.title} isRowName={place === 0} className={room}>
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
      <TableRow key={place} className={cn(place > 0 && '[&>*]:border-t-border')}>
        {columns.map((column) => {
          const room = cn(column.isWideOnly && wideOnly)
          return column.isAmount ? (
            <AmountCell key={column.title} amount={amountOf(column, row, currency)} className={room} />
          ) : (
            <TableCell key={column.title} isRowName={column === namingColumn(columns, row)} className={room}>
              {column.value(row)}
            </TableCell>
          )
        })}
      </TableRow>
    ))}
  </TableFooter>
)
