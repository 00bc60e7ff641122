import { type ComponentProps, type MouseEvent, useLayoutEffect, useRef, useState } from 'react'
import { cn } from './cn.ts'

/**
 * On phones the table scrolls sideways under its first column. The fixed cells need opaque colours of their own,
 * in every state of their row, or the cells below would shine through.
 */
const fixedFirstColumn = [
  'max-md:min-w-dialog-wide max-md:[&_td]:whitespace-nowrap',
  'max-md:[&_:is(td,th):first-child]:sticky max-md:[&_:is(td,th):first-child]:left-0',
  'max-md:[&_:is(td,th):first-child]:z-2 max-md:[&_:is(td,th):first-child]:bg-background',
  'max-md:[&_thead_th:first-child]:z-3 max-md:[&_thead_th:first-child]:bg-muted',
  'max-md:[&_tbody_tr:hover>:first-child]:bg-[color-mix(in_srgb,var(--color-muted)_50%,var(--color-background))]',
  'max-md:[&_tbody_tr[data-state=selected]>:first-child]:bg-[color-mix(in_srgb,var(--color-primary)_6%,var(--color-background))]',
]

/** For a table of many columns: it scrolls both ways in a frame of its own, where head and first column stay in view. */
const inOwnFrame = [
  '[&_:is(td,th):first-child]:sticky [&_:is(td,th):first-child]:left-0 [&_:is(td,th):first-child]:z-2 [&_thead_th:first-child]:z-3',
  '[&_thead]:sticky [&_thead]:top-0 [&_thead]:z-4 [&_tbody_:is(td,th):first-child]:bg-card',
  '[&_tbody_tr:hover>:first-child]:bg-[color-mix(in_srgb,var(--color-muted)_50%,var(--color-card))]',
]

/**
 * Whether a table is wider than its frame. Only then may the frame scroll sideways: a head can't stay in view inside
 * a frame that scrolls.
 */
function useIsTooWide() {
  const frame = useRef<HTMLDivElement>(null)
  const [isTooWide, setTooWide] = useState(false)
  useLayoutEffect(() => {
    const table = frame.current?.firstElementChild
    if (!frame.current || !table) return
    const measure = () => setTooWide(table.scrollWidth > (frame.current?.clientWidth ?? 0) + 1)
    const observer = new ResizeObserver(measure)
    observer.observe(frame.current)
    observer.observe(table)
    return () => observer.disconnect()
  }, [])
  return { frame, isTooWide }
}

export function Table({ className, hasManyColumns, ...props }: ComponentProps<'table'> & { hasManyColumns?: boolean }) {
  const { frame, isTooWide } = useIsTooWide()
  return (
    <div
      ref={frame}
      data-mobile-table="true"
      // What scrolls has to take the arrow keys.
      tabIndex={isTooWide || hasManyColumns ? 0 : undefined}
      className={cn(
        'focus-ring -outline-offset-2 relative w-full max-md:overflow-x-auto max-md:overflow-y-hidden max-md:overscroll-x-contain',
        'max-md:rounded-table max-md:border max-md:border-table-border max-md:bg-background max-md:shadow-sm',
        // In there nothing stands above the head, which else would lie over the first row.
        isTooWide && 'overflow-x-auto overflow-y-hidden overscroll-x-contain [--table-bar-height:0px]',
        hasManyColumns && 'max-h-[70dvh] overflow-auto overscroll-x-contain max-md:overflow-y-auto',
      )}
    >
      <table
        className={cn(
          // Joined borders would stay behind when the head moves.
          'w-full border-separate border-spacing-0 caption-bottom text-body-sm [&_th]:whitespace-nowrap',
          // What takes the focus comes out from below the head and the sums.
          'md:[&_tbody_:is(a,button,input)]:scroll-my-12',
          fixedFirstColumn,
          hasManyColumns && inOwnFrame,
          className,
        )}
        {...props}
      />
    </div>
  )
}
Table.displayName = 'Table'

export function TableHeader({ className, ...props }: ComponentProps<'thead'>) {
  return (
    <thead
      className={cn(
        'md:sticky md:top-(--table-bar-height,0px) md:z-4 [&_th]:bg-sidebar max-md:[&_th]:bg-muted [&_tr]:hover:bg-transparent',
        className,
      )}
      {...props}
    />
  )
}
TableHeader.displayName = 'TableHeader'

export function TableBody({ className, ...props }: ComponentProps<'tbody'>) {
  return <tbody className={cn('[&_tr:last-child>*]:border-b-0', className)} {...props} />
}
TableBody.displayName = 'TableBody'

/** Sums stay in view at the lower edge while the rows pass behind them. */
export function TableFooter({ className, ...props }: ComponentProps<'tfoot'>) {
  return (
    <tfoot
      className={cn(
        'font-semibold md:sticky md:bottom-0 md:z-4 [&_tr]:hover:bg-transparent',
        '[&_tr>*]:h-table-total [&_tr>*]:border-t [&_tr>*]:border-t-input [&_tr>*]:border-b-0 [&_tr>*]:bg-sidebar',
        className,
      )}
      {...props}
    />
  )
}
TableFooter.displayName = 'TableFooter'

/** Whether a press is meant for the row: not for a control or a panel of its own, nor the end of a selection of text. */
export const isOnRowItself = ({ target, currentTarget }: MouseEvent): boolean =>
  target instanceof Element &&
  currentTarget.contains(target) &&
  target.closest('button, a, input, textarea, label') === null &&
  !getSelection()?.toString()

export function TableRow({ className, ...props }: ComponentProps<'tr'>) {
  return (
    <tr
      className={cn(
        'h-table-row transition-colors duration-micro hover:bg-muted/50 data-[state=selected]:bg-primary/6 [&>*]:border-b',
        className,
      )}
      {...props}
    />
  )
}
TableRow.displayName = 'TableRow'

/** A cell with a checkbox keeps the box's enlarged hit area to itself, so that no press reaches the next row. */
const checkboxCell =
  '[&:has([role=checkbox])]:overflow-clip [&:has([role=checkbox])]:pr-0 md:[&_[role=checkbox]]:-top-px'

export function TableHead({ className, ...props }: ComponentProps<'th'>) {
  return (
    <th
      className={cn(
        'h-table-head px-table-cell-x text-left align-middle font-medium text-muted-foreground text-xs',
        'max-md:h-table-head-mobile max-md:px-table-cell-mobile-x max-md:py-table-head-mobile-y',
        checkboxCell,
        className,
      )}
      {...props}
    />
  )
}
TableHead.displayName = 'TableHead'

interface TableCellProps extends ComponentProps<'td'> {
  /** Tells whose row it is: an account, a voucher. Whoever listens hears it with each figure of the row. */
  isRowName?: boolean
}

export function TableCell({ isRowName = false, className, ...props }: TableCellProps) {
  const Cell = isRowName ? 'th' : 'td'
  return (
    <Cell
      scope={isRowName ? 'row' : undefined}
      className={cn(
        'px-table-cell-x py-table-cell-y align-middle',
        isRowName && 'text-left font-[number:inherit]',
        'max-md:px-table-cell-mobile-x max-md:py-table-cell-mobile-y',
        checkboxCell,
        className,
      )}
      {...props}
    />
  )
}
TableCell.displayName = 'TableCell'
