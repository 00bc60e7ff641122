/*
 * The shared parts from which the demo's pages are put together: cards with their headers, badges,
 * grids of metrics, actions and capabilities, a table, bars and single lines. They hold no state
 * and report clicks through callbacks. DemoCard makes itself a container, so the unnamed width
 * variants in the pieces inside it answer to the card and not to the window; a piece placed
 * outside a card would measure some other container or none.
 */
import type { ReactNode } from 'react'
import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardTitle } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ControlButton } from '#client/ui/control.tsx'
import type { DemoAction, DemoModule } from '../records.ts'

/** Measured by its own width: the same pieces stand in a window, beside others and in a phone. */
export const DemoCard = ({ className, children }: { className?: string; children: ReactNode }) => (
  <Card className={cn('@container', className)}>{children}</Card>
)

/**
 * The demo's own names for tones, kept apart from those of the badge component.
 */
export type DemoTone = 'primary' | 'warning' | 'success' | 'muted'
/**
 * Being a full Record, it makes the compiler demand an entry for each new tone. Just muted changes
 * its name, to neutral.
 */
const tones: Record<DemoTone, Tone> = { primary: 'primary', warning: 'warning', success: 'success', muted: 'neutral' }

/**
 * Keeps its width in a crowded row, so the text beside it is what gets truncated.
 */
export const DemoBadge = ({ tone = 'primary', children }: { tone?: DemoTone | undefined; children: ReactNode }) => (
  <ToneBadge tone={tones[tone]} className="shrink-0 font-semibold">
    {children}
  </ToneBadge>
)

interface DemoHeadProps {
  title: string
  subtitle?: string
  /**
   * Usually a badge; it wraps below the title when the row is too narrow.
   */
  children?: ReactNode
}

/** The first line of a card: what it is at the left, its state at the right. */
export const DemoHeaderCard = ({ title, subtitle, children }: DemoHeadProps) => (
  <div className="flex min-h-11 flex-wrap items-center gap-x-2 gap-y-1 border-b px-3 py-1.5">
    <div className="flex min-w-[min(100%,8rem)] flex-1 flex-wrap items-baseline gap-x-3 @sm:flex-nowrap">
      <CardTitle className="max-w-full shrink-0 truncate">{title}</CardTitle>
      {subtitle && <p className="max-w-full truncate text-muted-foreground text-xs">{subtitle}</p>}
    </div>
    {children}
  </div>
)

/** Its cells are parted by lines, of which the outermost fall to the card's own edge. */
export const ruledGrid = '-mr-px -mb-px grid *:min-w-0 *:border-r *:border-b'

/**
 * Two columns in a narrow card and four in a wide one. The icon is renamed to a capital letter
 * because JSX would take a lowercase name for an HTML element.
 */
export const DemoMetricGrid = ({ metrics }: Pick<DemoModule, 'metrics'>) => (
  <dl className={cn(ruledGrid, 'grid-cols-2 @2xl:grid-cols-4')}>
    {metrics.map(({ label, value, note, icon: Drawing }) => (
      <div key={label} className="px-3 py-1.5">
        <dt className="flex items-center gap-1.5 text-muted-foreground text-xs">
          <Drawing aria-hidden className="size-3.5 shrink-0 text-primary" />
          <span className="truncate">{label}</span>
        </dt>
        <dd className="truncate font-semibold text-base tabular-nums leading-snug @sm:text-lg">{value}</dd>
        <dd className="truncate text-muted-foreground text-xs">{note}</dd>
      </div>
    ))}
  </dl>
)

interface DemoActionsProps {
  actions: readonly DemoAction[]
  /**
   * Gets the whole action, so that the caller can read its targetId.
   */
  onAction: (action: DemoAction) => void
}

/**
 * More than four actions go to four columns at a smaller card width, which keeps the grid from
 * growing tall; up to four stay in two columns until the card is wide.
 */
export const DemoActionGrid = ({ actions, onAction }: DemoActionsProps) => (
  <div className={cn('grid grid-cols-2 gap-2 p-3', actions.length > 4 ? '@md:grid-cols-4' : '@2xl:grid-cols-4')}>
    {actions.map((action) => (
      <ControlButton
        key={action.label}
        onClick={() => onAction(action)}
        className="flex h-11 min-w-0 items-center gap-1.5 rounded-button border border-input/60 bg-background px-2 text-left font-medium text-sm hover:bg-accent"
      >
        <action.icon aria-hidden className="size-icon shrink-0" />
        <span className="line-clamp-2 leading-tight">{action.label}</span>
      </ControlButton>
    ))}
  </div>
)

export interface DemoColumn {
  key: string
  label: string
  align?: 'right' | 'center'
}
/**
 * Cells by the key of their column. A key the row lacks leaves an empty cell.
 */
export type DemoRow = Readonly<Record<string, ReactNode>>

/**
 * Right-aligned cells also get digits of equal width, so that figures line up.
 */
const alignments: Record<'left' | 'right' | 'center', string> = {
  left: 'text-left',
  right: 'text-right tabular-nums',
  center: 'text-center',
}

/** Four equal columns, however many it is given. */
export function DemoTable({ columns, rows }: { columns: readonly DemoColumn[]; rows: readonly DemoRow[] }) {
  // A fifth column and those after it are dropped from the head and the rows alike.
  const shown = columns.slice(0, 4)
  return (
    <table className="w-full table-fixed text-xs @2xl:text-sm">
      <thead className="bg-sidebar text-muted-foreground">
        <tr className="h-table-head border-b text-xs">
          {[0, 1, 2, 3].map((place) => {
            // With fewer than four columns the head is filled up with empty cells. A fixed table
            // layout takes its widths from the first row, so two columns still get a quarter each
            // instead of half.
            const column = shown[place]
            return column ? (
              <th
                key={column.key}
                className={cn('truncate px-1 font-normal @sm:px-2 @2xl:px-3', alignments[column.align ?? 'left'])}
              >
                {column.label}
              </th>
            ) : (
              <td key={place} />
            )
          })}
        </tr>
      </thead>
      <tbody>
        {rows.map((row, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change
          <tr key={place} className="h-table-row border-b last:border-0">
            {shown.map(({ key, align }) => (
              <td key={key} className={cn('truncate px-1 @sm:px-2 @2xl:px-3', alignments[align ?? 'left'])}>
                {row[key]}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  )
}

interface DemoBarsProps {
  title: string
  /**
   * Relative sizes in any unit, oldest to the left if they stand for time, since the last one is
   * highlighted.
   */
  heights: readonly number[]
  note?: string
}

/**
 * Each bar is a share of the tallest: of 10, 8 and 20 the first gets 50%, the second 40% and the
 * last 100%. At least one height must be above zero, as 0 / 0 would give no valid percentage. The
 * bars are hidden from screen readers, which get the title and note.
 */
export const DemoBars = ({ title, heights, note }: DemoBarsProps) => (
  <div className="px-3 pt-2.5 pb-3">
    <p className="font-semibold text-sm">{title}</p>
    <div aria-hidden className="mt-2 flex h-23 items-end gap-3 border-b">
      {heights.map((height, place) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: the bars never change
          key={place}
          style={{ height: `${(height / Math.max(...heights)) * 100}%` }}
          className={cn('flex-1 rounded-t-skeleton bg-chart-1/25', place === heights.length - 1 && 'bg-chart-1')}
        />
      ))}
    </div>
    {note && <p className="pt-2 text-muted-foreground text-xs">{note}</p>}
  </div>
)

/** One line of a card: a name, and what is to be said of it at the right end. */
export const DemoLine = ({ children, end }: { children: ReactNode; end?: ReactNode }) => (
  <div className="flex min-h-table-row items-center gap-2 border-b px-3 py-1 text-sm last:border-0">
    <span className="min-w-0 flex-1 truncate">{children}</span>
    {end}
  </div>
)

/**
 * Sets no number of columns itself: the caller passes it through className, as the overview does
 * with grid-cols-2.
 */
export const DemoCapabilities = ({
  capabilities,
  className,
}: Pick<DemoModule, 'capabilities'> & { className?: string }) => (
  <dl className={cn(ruledGrid, className)}>
    {capabilities.map(({ label, status, value, detail }) => (
      <div key={label} className="px-3 py-1.5">
        <dt className="flex items-center justify-between gap-1.5 text-muted-foreground text-xs">
          <span className="truncate">{label}</span>
          <DemoBadge tone="muted">{status}</DemoBadge>
        </dt>
        <dd className="truncate font-semibold text-base tabular-nums">{value}</dd>
        <dd className="truncate text-muted-foreground text-xs">{detail}</dd>
      </div>
    ))}
  </dl>
)

/**
 * Splits by the width of the container named page, which DemoPageLayout provides; without such an
 * ancestor the columns stay stacked. Aligning to the start lets the shorter column keep its own
 * height.
 */
export const TwoColumns = ({ children }: { children: ReactNode }) => (
  <div className="grid items-start gap-3 @2xl/page:grid-cols-2">{children}</div>
)
