import type { CSSProperties } from 'react'
import { Link } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { useFinanceDataQuality } from '#client/features/period-end/index.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { cardColumns, resolveDashboardCards } from '#domain/dashboard/arrangement.ts'
import type { DashboardLayoutEntry } from '#domain/dashboard/layout.ts'
import { useTogether } from '../together.tsx'
import { useDashboardKpiData } from './figures.ts'
import { type Kpi, kpiCards } from './kpis.ts'

const columnsOf = (count: number) => ({ '--kpis': `repeat(${cardColumns(count)}, minmax(0, 1fr))` }) as CSSProperties
const grid = 'grid grid-cols-2 @min-2xl:grid-cols-(--kpis)'
const cell =
  '-mt-px -ml-px grid min-w-0 content-start border-t border-l px-table-cell-x pt-2.5 pb-2 @max-2xl:last:odd:col-span-2 @min-4xl:px-4'

/** The key figures in one frame. What a badge says is explained by the words beside it. */
export function KpiCards({ layout }: { layout: readonly DashboardLayoutEntry[] | undefined }) {
  const figures = useDashboardKpiData()
  const quality = useFinanceDataQuality()
  useTogether(figures.isPending || quality.isPending)
  const currency = useBookCurrency()
  const today = useToday()
  const ids = resolveDashboardCards(layout)
  if (ids.length === 0) return null
  if (!figures.data)
    return figures.isPending ? (
      <KpiSkeletons ids={ids} />
    ) : (
      <ErrorState
        variant="inline"
        title="财务概览加载失败"
        message="暂时无法获取实时财务数据，未展示默认或估算金额。请重试。"
        onRetry={() => void figures.refetch()}
      />
    )
  const sources = { figures: figures.data, quality: quality.data, currency, today }
  return (
    <Card role="group" aria-label="核心指标" style={columnsOf(ids.length)} className={grid}>
      {ids.map((id) => (
        <KpiCard key={id} {...kpiCards[id](sources)} />
      ))}
    </Card>
  )
}

export const KpiSkeletons = ({ ids }: { ids: readonly string[] }) => (
  <Card style={columnsOf(ids.length)} className={grid}>
    {ids.map((id) => (
      <KpiCardSkeleton key={id} />
    ))}
  </Card>
)

/** As high as a card with its usual lines; the last one has a further line. */
const KpiCardSkeleton = () => (
  <div className={cn(cell, 'h-23 gap-2 last:h-27')}>
    <Skeleton className="h-3 w-24" />
    <Skeleton className="h-7 w-32" />
    <Skeleton className="h-4 w-28" />
  </div>
)

const KpiCard = ({ title, icon: KpiIcon, figure, badge, footer, more = [] }: Kpi) => (
  <section aria-label={title} className={cell}>
    <h2 className="flex items-center gap-1.5 text-muted-foreground text-xs">
      <KpiIcon aria-hidden className="size-3.5 shrink-0 @max-4xl:hidden" />
      <span className="truncate">{title}</span>
    </h2>
    <Figure text={figure} />
    <p className="flex min-h-5 flex-wrap items-center gap-x-1.5 text-muted-foreground text-xs tabular-nums">
      {badge && (
        <ToneBadge
          tone={badge.tone ?? 'neutral'}
          className={cn('top-0 gap-0.5 px-1.5 leading-4', badge.icon && 'pl-1')}
        >
          {badge.icon && <badge.icon aria-hidden className="size-3" />}
          {badge.text}
        </ToneBadge>
      )}
      {footer}
    </p>
    {more.length > 0 && (
      <p className="flex flex-wrap gap-x-1.5 text-muted-foreground text-xs tabular-nums">
        {more.map(({ text, tone, href }) =>
          href ? (
            <Link key={text} to={href} className="focus-ring text-primary underline-offset-4 hover:underline">
              {text}
            </Link>
          ) : (
            <span key={text} className={tone && 'text-warning'}>
              {text}
            </span>
          ),
        )}
      </p>
    )}
  </section>
)

/** The currency's sign and the unit step back, a minus never; the text stays whole. */
function Figure({ text }: { text: string }) {
  const [, minus, sign, digits = text, unit] = /^(-?)(\D*)([\d,.]+)(\D*)$/.exec(text) ?? []
  return (
    <span
      className={cn(
        'whitespace-nowrap font-semibold text-2xl tabular-nums leading-8',
        digits === '0' && 'text-muted-foreground',
      )}
    >
      {minus}
      {sign && <span className="mr-px font-normal text-lg text-muted-foreground">{sign}</span>}
      {digits}
      {unit && <span className="ml-0.5 font-normal text-base">{unit}</span>}
    </span>
  )
}
