/*
 * Lets the user pick up to six accounting periods and draws four of their ratios as lines over
 * time. The picked ids are the only state; the periods to compare are derived from them on each
 * render and sorted by time. From two periods on, the ratios of each are fetched by a query of its
 * own, and the chart appears once all have answered. A period whose ratios couldn't be calculated
 * keeps its place on the time axis, without values.
 */
import { useQueries } from '@tanstack/react-query'
import { useState } from 'react'
import { CartesianGrid, Legend, Line, LineChart, Tooltip, XAxis, YAxis } from 'recharts'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { reading } from '#client/core/query/use-read.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { type ChartConfig, ChartContainer, ChartLegend, ChartTooltip, seriesColour } from '#client/ui/chart.tsx'
import { Toggle } from '#client/ui/toggle.tsx'
import { ownWords } from '#domain/failures.ts'
import { latestQuarters } from '#domain/ledgers/report-periods.ts'
import { type FinancialRatiosResult, type Ratio, statementsApi } from '#domain/ledgers/statements/api.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { ReportCard } from './report-card.tsx'

/**
 * Limits both the toggles and the state behind them. The sentence above the toggles writes the 6
 * out, so it has to follow a change here.
 */
const most = 6

/**
 * Each name is also a key of the points and of the config, and each axis is the id of one of the
 * two vertical axes. Renaming one means renaming the field in the points as well.
 */
const lines = [
  { name: 'ROE', axis: 'percent', colour: 1 },
  { name: '净利率', axis: 'percent', colour: 2 },
  { name: '资产负债率', axis: 'percent', colour: 3 },
  { name: '流动比率', axis: 'times', colour: 4 },
] as const
const config: ChartConfig = Object.fromEntries(
  lines.map(({ name, colour }) => [name, { label: name, color: `hsl(var(--chart-${colour}))` }]),
)
/**
 * Has to agree with the axes above: a further line measured in times would get a percent sign in
 * the tooltip until it is named here.
 */
const unitOf = (name: unknown) => (name === '流动比率' ? 'x' : '%')

/**
 * Gives "2026 Q1", "2026年" or "2026-03". The month is padded so that labels have equal width.
 */
function labelOf({ period_type, year, quarter, month }: AccountingPeriod): string {
  if (period_type === 'quarter') return `${year} Q${quarter}`
  return period_type === 'year' ? `${year}年` : `${year}-${String(month).padStart(2, '0')}`
}

/**
 * Null stays null and doesn't become 0, which would draw an unknown ratio as a real one. With
 * factor 100, 0.1234 becomes 12.34.
 */
const rounded = (ratio: Ratio, factor = 1) => (ratio === null ? null : Number((ratio * factor).toFixed(2)))

/**
 * An unsuccessful result still yields a point, with its label and four nulls. The comparison
 * counts points to see whether everything has loaded, so leaving it out would keep the loading
 * note up for good.
 */
function pointOf(period: AccountingPeriod, ratios: FinancialRatiosResult) {
  const known = ratios.success ? ratios : undefined
  return {
    label: labelOf(period),
    ROE: rounded(known?.profitability.roe ?? null, 100),
    净利率: rounded(known?.profitability.net_profit_margin ?? null, 100),
    资产负债率: rounded(known?.solvency.debt_to_asset_ratio ?? null, 100),
    流动比率: rounded(known?.solvency.current_ratio ?? null),
  }
}

/**
 * A missing quarter or month counts as 0, so a whole year stands before its first quarter.
 */
const byTime = (one: AccountingPeriod, other: AccountingPeriod) =>
  one.year - other.year || (one.quarter ?? 0) - (other.quarter ?? 0) || (one.month ?? 0) - (other.month ?? 0)

/**
 * The order of the toggles: quarters first, then years, then months, each by time. A type that
 * isn't listed would get index -1 and come first.
 */
const kinds = ['quarter', 'year', 'month']
const byKind = (one: AccountingPeriod, other: AccountingPeriod) =>
  kinds.indexOf(one.period_type) - kinds.indexOf(other.period_type) || byTime(one, other)

/** Compares periods that are picked here; the page's own period has no part in it. */
export function RatioTrend({ periods }: { periods: readonly AccountingPeriod[] }) {
  const today = useToday()
  // Worked out once, when the card is mounted; periods that arrive later don't change what is
  // picked.
  const [picked, setPicked] = useState<readonly string[]>(() => latestQuarters(periods, today).map(({ id }) => id))
  // Picking a seventh period changes nothing, because the slice cuts off the id just appended.
  const toggle = (id: string) =>
    setPicked((ids) => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id].slice(0, most)))
  // The filter makes a new array, so sorting it leaves the caller's list as it was.
  const compared = periods.filter(({ id }) => picked.includes(id)).sort(byTime)
  return (
    <ReportCard title="多期趋势对比">
      <p className="mb-2 text-muted-foreground text-sm">选择 2–6 个期间对比关键财务指标（已选 {picked.length} / 6）</p>
      <div className="mb-3 flex flex-wrap gap-1.5">
        {[...periods].sort(byKind).map((period) => {
          // A picked toggle stays enabled at the limit; otherwise nobody could make room for
          // another period.
          const isPicked = picked.includes(period.id)
          return (
            <Toggle
              key={period.id}
              size="sm"
              variant="outline"
              pressed={isPicked}
              disabled={!isPicked && picked.length >= most}
              onPressedChange={() => toggle(period.id)}
            >
              {labelOf(period)}
            </Toggle>
          )
        })}
      </div>
      {compared.length < 2 ? <Note>请选择至少 2 个期间以查看趋势对比</Note> : <Comparison periods={compared} />}
    </ReportCard>
  )
}

const Note = ({ children }: { children: string }) => (
  <p className="py-10 text-center text-muted-foreground text-sm">{children}</p>
)

function Comparison({ periods }: { periods: readonly AccountingPeriod[] }) {
  const workspaceId = useWorkspaceId()
  // Answers come back in the order of the periods, which the lookup by index below relies on.
  const answers = useQueries({
    queries: periods.map(({ id }) => ({
      ...reading('financial_ratios', statementsApi.ratios, workspaceId, {
        body: { p_workspace_id: workspaceId, p_period_id: id },
      }),
      ...forgetPrevious,
    })),
  })
  // An error counts only where there is no data: a failed refresh leaves the earlier figures on
  // the chart. One period without any data is enough to replace the whole chart by the message.
  const failure = answers.find(({ error, data }) => error && !data)?.error
  if (failure)
    return (
      <p role="alert" className="py-10 text-center text-destructive text-sm">
        {ownWords(failure, '查询失败')}
      </p>
    )
  const points = periods.flatMap((period, place) => {
    const ratios = answers[place]?.data
    return ratios ? [pointOf(period, ratios)] : []
  })
  // With three of four periods answered, the note stays, so the lines don't grow point by point.
  return points.length < periods.length ? <Note>正在加载各期间数据…</Note> : <TrendChart points={points} />
}

/**
 * Two vertical axes keep a current ratio such as 1.5 readable beside percentages such as 40.
 * Unknown values leave a gap in a line instead of being bridged.
 */
const TrendChart = ({ points }: { points: ReturnType<typeof pointOf>[] }) => (
  <>
    <p className="text-muted-foreground text-xs">左轴（%）：ROE、净利率、资产负债率 | 右轴（x 倍）：流动比率</p>
    <ChartContainer config={config} className="aspect-auto h-85 w-full">
      <LineChart data={points} margin={{ top: 12, right: 8, left: 8 }}>
        <CartesianGrid strokeDasharray="3 3" />
        <XAxis dataKey="label" tickLine={false} padding={{ left: 24, right: 24 }} />
        <YAxis yAxisId="percent" width={52} tickLine={false} axisLine={false} tickFormatter={(tick) => `${tick}%`} />
        <YAxis
          yAxisId="times"
          orientation="right"
          width={44}
          tickLine={false}
          axisLine={false}
          tickFormatter={(tick) => `${tick}x`}
        />
        <Tooltip
          content={<ChartTooltip formatter={(value, name) => `${name}: ${Number(value).toFixed(2)}${unitOf(name)}`} />}
        />
        <Legend content={<ChartLegend />} />
        {lines.map(({ name, axis }) => (
          <Line
            key={name}
            yAxisId={axis}
            dataKey={name}
            stroke={seriesColour(name)}
            strokeWidth={2}
            dot
            connectNulls={false}
            animationDuration={180}
          />
        ))}
      </LineChart>
    </ChartContainer>
  </>
)
