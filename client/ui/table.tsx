import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

/**
 * On phones the table scrolls sideways under its first column. The fixed cells need opaque colours of their own,
 * in every state of their row, or the cells below would shine through.
 */
const fixedFirstColumn = [
  'max-md:min-w-dialog-wide max-md:[&_td]:whitespace-nowrap',
  'max-md:[&_:is(td,th):first-child]:sticky max-md:[&_:is(td,th):first-child]:left-0',
  'max-md:[&_td:first-child]:z-2 max-md:[&_td:first-child]:bg-background',
  'max-md:[&_th:first-child]:z-3 max-md:[&_th:first-child]:bg-muted',
  'max-md:[&_tr:hover>td:first-child]:bg-[color-mix(in_srgb,var(--color-muted)_50%,var(--color-background))]',
  'max-md:[&_tr[data-state=selected]>td:first-child]:bg-muted',
]

export function Table({ className, ...props }: ComponentProps<'table'>) {
  return (
    <div
      data-mobile-table="true"
      className={cn(
        'relative w-full overflow-x-auto overflow-y-hidden overscroll-x-contain',
        'max-md:rounded-table max-md:border max-md:border-table-border max-md:bg-background max-md:shadow-sm',
      )}
    >
      <table
        className={cn('w-full caption-bottom text-body-sm [&_th]:whitespace-nowrap', fixedFirstColumn, className)}
        {...props}
      />
    </div>
  )
}
Table.displayName = 'Table'

export function TableHeader({ className, ...props }: ComponentProps<'thead'>) {
  return <thead className={cn('max-md:bg-muted [&_tr]:border-b [&_tr]:hover:bg-transparent', className)} {...props} />
}
TableHeader.displayName = 'TableHeader'

export function TableBody({ className, ...props }: ComponentProps<'tbody'>) {
  return <tbody className={cn('[&_tr:last-child]:border-0', className)} {...props} />
}
TableBody.displayName = 'TableBody'

export function TableRow({ className, ...props }: ComponentProps<'tr'>) {
  return (
    <tr
      className={cn(
        'border-b transition-colors duration-micro hover:bg-muted/50 data-[state=selected]:bg-muted',
        className,
      )}
      {...props}
    />
  )
}
TableRow.displayName = 'TableRow'

/** A cell with a checkbox keeps the box's enlarged hit area to itself, so that no press reaches the next row. */
const checkboxCell = '[&:has([role=checkbox])]:overflow-clip [&:has([role=checkbox])]:pr-0'

export function TableHead({ className, ...props }: ComponentProps<'th'>) {
  return (
    <th
      className={cn(
        'h-table-head px-table-cell-x text-left align-middle font-medium text-muted-foreground',
        'max-md:h-table-head-mobile max-md:px-table-cell-mobile-x max-md:py-table-head-mobile-y',
        checkboxCell,
        className,
      )}
      {...props}
    />
  )
}
TableHead.displayName = 'TableHead'

export function TableCell({ className, ...props }: ComponentProps<'td'>) {
  return (
    <td
      className={cn(
        'px-table-cell-x py-table-cell-y align-middle',
        'max-md:px-table-cell-mobile-x max-md:py-table-cell-mobile-y',
        checkboxCell,
        className,
      )}
      {...props}
    />
  )
}
TableCell.displayName = 'TableCell'
