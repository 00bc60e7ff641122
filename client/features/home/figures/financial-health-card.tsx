import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { cashLabelOf, type HomeFigures } from '#domain/dashboard/cash.ts'
import { absolute, formatTileAmount, toCents } from '#domain/money.ts'
import { useTogether } from '../together.tsx'
import { useDashboardKpiData } from './figures.ts'
import { TrendLabel } from './trend-label.tsx'

interface HealthFigure {
  label: string
  figure: string
  percent: number | null
  warning?: string | false
}

function healthFigures(figures: HomeFigures): HealthFigure[] {
  const { revenue, cash, receivables } = figures
  const apart = absolute(toCents(cash.reconciliation_difference ?? '0'))
  const reversed = toCents(receivables.reverse_balance)
  return [
    { label: '本月收入', figure: formatTileAmount(revenue.current), percent: revenue.change_percent },
    {
      label: cashLabelOf(figures),
      figure: formatTileAmount(cash.balance),
      percent: cash.change_percent,
      warning: apart > 0n && `账面差额 ${formatTileAmount(apart)}`,
    },
    {
      label: '应收账款',
      figure: formatTileAmount(receivables.balance),
      percent: null,
      warning: reversed > 0n && `待核对 ${formatTileAmount(reversed)}`,
    },
  ]
}

/** As high as the card with its figures. */
const HealthSkeleton = () => (
  <Card className="h-26.5 p-card">
    <Skeleton className="h-full" />
  </Card>
)

/** Three figures that tell how a company is doing. Their failure is told by the cards below. */
export function FinancialHealthCard() {
  const { data, isPending } = useDashboardKpiData()
  useTogether(isPending)
  if (isPending) return <HealthSkeleton />
  if (!data) return null
  return (
    <Card className="flex flex-col">
      <CardBar title="财务健康" />
      <dl className="my-auto grid grid-cols-3 divide-x py-1.5">
        {healthFigures(data).map(({ label, figure, percent, warning }) => (
          <div key={label} className="min-w-0 px-table-cell-x">
            <dt className="truncate text-muted-foreground text-xs">{label}</dt>
            <dd>
              <span className="flex flex-wrap items-baseline gap-x-2">
                <span
                  className={cn(
                    'font-semibold text-lg tabular-nums leading-7',
                    figure === '0' && 'text-muted-foreground',
                  )}
                >
                  {figure}
                </span>
                <TrendLabel percent={percent} />
              </span>
              {warning && <span className="block text-warning text-xs tabular-nums">{warning}</span>}
            </dd>
          </div>
        ))}
      </dl>
    </Card>
  )
}
