import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { useHasCards } from '#client/ui/page-place.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { ToggleGroup, ToggleGroupItem } from '#client/ui/toggle.tsx'
import type { DailyTrendPoint } from '#domain/dashboard/api.ts'
import { toCents } from '#domain/money.ts'
import { daysOfMonth, useDailyTrend } from './figures.ts'

const TrendChart = lazyPart(() => import('./trend-chart.tsx').then((part) => part.TrendChart))

const ranges = [
  { value: '30d', label: '最近30天' },
  { value: '7d', label: '最近7天' },
]
const daysIn = (range: string): number => (range === '7d' ? 7 : daysOfMonth)

const series = [
  { label: '收入', colour: 'bg-chart-1' },
  { label: '支出', colour: 'bg-chart-2' },
]

const isSomething = ({ revenue, expenses }: DailyTrendPoint): boolean => toCents(revenue) > 0n || toCents(expenses) > 0n

/** The chart comes later than the page, into a place of its own height; tall windows have more room for it. */
const place = 'h-40 px-2 pt-3 pb-1 [@media(min-height:60rem)]:h-56'

export const TrendSkeleton = () => (
  <Card>
    <CardBar title="收支趋势" note="加载中..." />
    <div className={place}>
      <Skeleton className="h-full" />
    </div>
  </Card>
)

/** What came in and went out on each of the last days. */
export function RevenueExpenseTrendChart() {
  const [days, setDays] = useState(daysOfMonth)
  const { data, isPending, refetch } = useDailyTrend(days)
  const currency = useBookCurrency()
  const isNarrow = useHasCards()
  const [chosen, setChosen] = useState<string>()
  const range = chosen ?? (isNarrow ? '7d' : '30d')
  const choose = (value: string) => {
    if (!value) return
    setChosen(value)
    setDays(daysIn(value))
  }
  if (!data)
    return isPending ? (
      <TrendSkeleton />
    ) : (
      <ErrorState
        variant="inline"
        title="收支趋势加载失败"
        message="暂时无法获取实时收支数据，未展示任何收支趋势。请重试。"
        onRetry={() => void refetch()}
      />
    )
  const shown = data.slice(-daysIn(range))
  const hasData = shown.some(isSomething)
  return (
    <Card className="@container">
      <CardBar title="收支趋势" note={<Description hasData={hasData} />}>
        <div className="flex items-center gap-3">
          {hasData && <Legend />}
          <Choice
            label="选择时间范围"
            placeholder="最近30天"
            value={range}
            options={ranges}
            onChange={choose}
            className="w-auto @min-[767px]:hidden"
          />
          <ToggleGroup
            type="single"
            variant="outline"
            size="sm"
            aria-label="选择时间范围"
            value={range}
            onValueChange={choose}
            className="@max-[767px]:hidden"
          >
            {ranges.map(({ value, label }) => (
              <ToggleGroupItem key={value} value={value} className="text-xs">
                {label}
              </ToggleGroupItem>
            ))}
          </ToggleGroup>
        </div>
      </CardBar>
      <ChartPlace>
        <TrendChart points={shown} hasData={hasData} currency={currency} />
      </ChartPlace>
    </Card>
  )
}

/** Long words where the card has room for them. */
const Description = ({ hasData }: { hasData: boolean }) => (
  <>
    <span className="@max-[540px]:hidden">
      {hasData ? '过去一个月的收入与支出趋势' : '暂无收支数据，开始记账后将自动显示趋势'}
    </span>
    <span className="@min-[540px]:hidden">{hasData ? '近期收支' : '暂无数据'}</span>
  </>
)

const Legend = () => (
  <ul className="flex gap-3 pr-1 text-muted-foreground text-xs">
    {series.map(({ label, colour }) => (
      <li key={label} className="flex items-center gap-1.5">
        <span aria-hidden className={`size-2 rounded-[2px] ${colour}`} />
        {label}
      </li>
    ))}
  </ul>
)

/** Its content comes when the place is first in view: the library behind it is as large as the rest of the page. */
function ChartPlace({ children }: { children: ReactNode }) {
  const element = useRef<HTMLDivElement>(null)
  const [isSeen, setSeen] = useState(false)
  useEffect(() => {
    if (!element.current || isSeen) return
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && setSeen(true))
    observer.observe(element.current)
    return () => observer.disconnect()
  }, [isSeen])
  return (
    <div ref={element} className={place}>
      {isSeen && children}
    </div>
  )
}
