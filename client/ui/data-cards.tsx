import { amountLook } from './amount-cell.tsx'
import { Checkbox } from './checkbox.tsx'
import { cn } from './cn.ts'
import {
  amountOf,
  type Column,
  RowButtons,
  type RowParts,
  type RowsProps,
  shownIn,
  totalOf,
  useRowsInView,
  writtenBy,
} from './data-rows.tsx'
import { RowName } from './row-action.tsx'
import { isOnRowItself } from './table.tsx'

const usualHeight = 96
const factsGrid = 'grid grid-cols-[repeat(auto-fill,minmax(8rem,1fr))] gap-x-4 gap-y-1.5'

/** A phone's rows: the first column is the heading, the others stand below with their titles. */
export function CardRows<Row>(props: RowsProps<Row>) {
  const { rows, columns, keyOf, label, currency, selection, sums = [], cardHeight = usualHeight } = props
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
            // biome-ignore lint/a11y/useKeyWithClickEvents: the heading is the button for it
            <li
              key={key}
              aria-current={key === props.openKey || undefined}
              data-state={isTicked || key === props.openKey ? 'selected' : undefined}
              className="flex gap-3 border-b px-3 py-2.5 last:border-b-0 data-[state=selected]:bg-primary/6"
              onClick={props.onOpen && ((event) => isOnRowItself(event) && props.onOpen?.(row))}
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
        <dl className={cn(factsGrid, 'border-t border-t-input bg-sidebar px-3 py-2.5 text-sm')}>
          {totals.map((column) => (
            <div key={column.title} className="min-w-0">
              <dt className="text-muted-foreground text-xs">{column.title}</dt>
              <dd className="font-semibold tabular-nums">{writtenBy(currency)(totalOf(column, rows))}</dd>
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

const below = <Row,>(column: Column<Row>, row: Row) => {
  const text = column.below?.(row)
  return text && <span className="block font-normal text-muted-foreground text-xs">{text}</span>
}

function PlainCard<Row>({ row, columns, currency, actions, onOpen }: RowParts<Row> & { row: Row }) {
  const [first, ...others] = columns
  if (!first) return null
  const heading = shownIn(first, row, currency)
  return (
    <div className="grid grid-cols-1 gap-1.5">
      <div className="flex min-h-6 items-center justify-between gap-3">
        <span className="min-w-0 break-words font-medium">
          {onOpen ? <RowName onClick={() => onOpen(row)}>{heading}</RowName> : heading}
          {below(first, row)}
        </span>
        {actions && <RowButtons>{actions(row)}</RowButtons>}
      </div>
      <dl className={factsGrid}>
        {others.map((column) => {
          const shown = shownIn(column, row, currency)
          if (shown === '') return null
          return (
            <div key={column.title} className="min-w-0">
              <dt className="text-muted-foreground text-xs">{column.title}</dt>
              <dd
                className={cn(
                  'inline-block max-w-full break-words',
                  column.isAmount && typeof shown === 'string' && amountLook(shown),
                  column.isOnWrongSide?.(row) && 'text-destructive',
                )}
              >
                {column.side && <span className="mr-1 text-muted-foreground text-xs">{column.side(row)}</span>}
                {shown}
                {below(column, row)}
              </dd>
            </div>
          )
        })}
      </dl>
    </div>
  )
}
