import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { SlowNote } from './slow-note.tsx'

export function Skeleton({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="skeleton"
      aria-hidden
      className={cn('rounded-skeleton bg-muted motion-safe:animate-pulse dark:bg-accent', className)}
      {...props}
    />
  )
}

const times = (count: number) => Array.from({ length: count }, (_, index) => index)

export function TableSkeleton({ rows = 5, columns = 4 }: { rows?: number; columns?: number }) {
  const row = (height: string) =>
    times(columns).map((column) => <Skeleton key={column} className={cn('flex-1', height)} />)
  return (
    <div className="flex flex-col gap-loading-skeleton-compact">
      <div className="flex gap-loading-skeleton">{row('h-skeleton-control')}</div>
      {times(rows).map((index) => (
        <div key={index} className="flex gap-loading-skeleton">
          {row('h-skeleton-table-row')}
        </div>
      ))}
    </div>
  )
}

const frame = 'rounded-loading-skeleton border bg-card'

const CardPlaceholder = () => (
  <div data-slot="loading-skeleton-card" className={cn('grid gap-loading-skeleton p-loading-skeleton-card', frame)}>
    <div className="flex items-center gap-3">
      <Skeleton className="size-skeleton-icon shrink-0" />
      <div className="grid flex-1 gap-2">
        <Skeleton className="h-skeleton-line w-3/4" />
        <Skeleton className="h-skeleton-line-compact w-1/2" />
      </div>
    </div>
    <Skeleton className="h-skeleton-media w-full" />
    <div className="flex gap-loading-skeleton-actions">
      <Skeleton className="h-skeleton-action flex-1" />
      <Skeleton className="h-skeleton-action w-20" />
    </div>
  </div>
)

const RowPlaceholder = () => (
  <div
    data-slot="loading-skeleton-row"
    className={cn('flex items-center gap-loading-skeleton p-loading-skeleton-row', frame)}
  >
    <Skeleton className="size-skeleton-avatar shrink-0 rounded-full" />
    <div className="grid flex-1 gap-2">
      <Skeleton className="h-skeleton-line w-1/3" />
      <Skeleton className="h-skeleton-line-compact w-2/3" />
    </div>
    <Skeleton className="h-skeleton-heading w-24" />
  </div>
)

const TablePlaceholder = ({ count }: { count: number }) => (
  <div className={frame}>
    {times(count + 1).map((row) => (
      <div
        key={row}
        data-slot={row === 0 ? undefined : 'loading-skeleton-row'}
        className="flex gap-loading-skeleton border-b p-loading-skeleton-row last:border-b-0"
      >
        {times(4).map((column) => (
          <Skeleton key={column} className="h-skeleton-line w-1/4" />
        ))}
      </div>
    ))}
  </div>
)

const FormPlaceholder = () => (
  <>
    {times(4).map((field) => (
      <div key={field} className="grid gap-2">
        <Skeleton className="h-skeleton-line w-24" />
        <Skeleton className="h-skeleton-control w-full" />
      </div>
    ))}
    <div className="flex gap-loading-skeleton-actions">
      <Skeleton className="h-skeleton-control w-24" />
      <Skeleton className="h-skeleton-control w-24" />
    </div>
  </>
)

const DetailPlaceholder = () => (
  <>
    <div className="grid gap-2">
      <Skeleton className="h-skeleton-heading w-1/2" />
      <Skeleton className="h-skeleton-line w-3/4" />
    </div>
    {times(3).map((section) => (
      <div key={section} className="grid gap-loading-skeleton">
        <Skeleton className="h-skeleton-title w-1/3" />
        <div className="grid gap-loading-skeleton md:grid-cols-2">
          {times(2).map((column) => (
            <div key={column} className="grid gap-2">
              <Skeleton className="h-skeleton-line w-20" />
              <Skeleton className="h-skeleton-line w-full" />
            </div>
          ))}
        </div>
      </div>
    ))}
  </>
)

interface LoadingSkeletonProps {
  variant?: 'card' | 'list' | 'table' | 'form' | 'detail'
  /** How many cards or rows; forms and details have a fixed shape. */
  count?: number
  label?: string
  className?: string
}

export function LoadingSkeleton({
  variant = 'card',
  count = 3,
  label = '正在加载内容',
  className,
}: LoadingSkeletonProps) {
  return (
    <div
      role="status"
      aria-live="polite"
      aria-busy="true"
      aria-label={label}
      data-slot="loading-skeleton"
      data-variant={variant}
      className={cn('grid gap-loading-skeleton', variant === 'detail' && 'gap-loading-skeleton-section', className)}
    >
      <span className="sr-only">{label}</span>
      <SlowNote />
      {variant === 'card' && (
        <div className="grid gap-loading-skeleton md:grid-cols-2 lg:grid-cols-3">
          {times(count).map((index) => (
            <CardPlaceholder key={index} />
          ))}
        </div>
      )}
      {variant === 'list' && times(count).map((index) => <RowPlaceholder key={index} />)}
      {variant === 'table' && <TablePlaceholder count={count} />}
      {variant === 'form' && <FormPlaceholder />}
      {variant === 'detail' && <DetailPlaceholder />}
    </div>
  )
}
