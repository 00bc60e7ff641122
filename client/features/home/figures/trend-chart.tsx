import { Area, AreaChart, CartesianGrid, Tooltip, XAxis, YAxis } from 'recharts'
import { type ChartConfig, ChartContainer, ChartTooltip, seriesColour } from '#client/ui/chart.tsx'
import { momentText } from '#client/ui/moment.tsx'
import type { DailyTrendPoint } from '#domain/dashboard/api.ts'
import { formatAmount, formatCompactAmount } from '#domain/money.ts'

const TrendChartConfig: ChartConfig = {
  amount: { label: '金额' },
  revenue: { label: '收入', color: 'hsl(var(--chart-1))' },
  expenses: { label: '支出', color: 'hsl(var(--chart-2))' },
}

const dayOf = (date: unknown) => momentText(String(date), 'dayOfYear')

/** From the lowest up; the upper edge is what both come to. */
const areas = [
  { key: 'expenses', top: 0.8 },
  { key: 'revenue', top: 1 },
]

interface TrendChartProps {
  points: readonly DailyTrendPoint[]
  hasData: boolean
  currency: string
}

/** Without any sales or costs only its line stands there: an axis would count what isn't there. */
export const TrendChart = ({ points, hasData, currency }: TrendChartProps) => (
  <ChartContainer config={TrendChartConfig} className="aspect-auto h-full w-full">
    <AreaChart
      data={points.map(({ date, revenue, expenses }) => ({
        date,
        revenue: Number(revenue),
        expenses: Number(expenses),
      }))}
      margin={{ top: 4, right: 12, left: hasData ? 0 : 24, bottom: 0 }}
    >
      <defs>
        {areas.map(({ key, top }) => (
          <linearGradient key={key} id={`trend-${key}`} x1="0" y1="0" x2="0" y2="1">
            <stop offset="5%" stopColor={seriesColour(key)} stopOpacity={top * 0.6} />
            <stop offset="95%" stopColor={seriesColour(key)} stopOpacity={0.1} />
          </linearGradient>
        ))}
      </defs>
      <CartesianGrid vertical={false} />
      <XAxis
        dataKey="date"
        tickLine={false}
        axisLine={false}
        tickMargin={8}
        interval="equidistantPreserveEnd"
        minTickGap={32}
        tickFormatter={dayOf}
      />
      <YAxis
        hide={!hasData}
        width="auto"
        tickCount={4}
        tickLine={false}
        axisLine={false}
        tickFormatter={(tick) => formatCompactAmount(Number(tick).toFixed(2), currency)}
      />
      <Tooltip
        cursor={false}
        content={
          <ChartTooltip
            labelFormatter={dayOf}
            formatter={(value, name) =>
              `${TrendChartConfig[String(name)]?.label} ${formatAmount(Number(value).toFixed(2), currency)}`
            }
          />
        }
      />
      {areas.map(({ key }) => (
        <Area
          key={key}
          dataKey={key}
          type="monotone"
          stackId="day"
          stroke={seriesColour(key)}
          strokeWidth={1.5}
          fill={`url(#trend-${key})`}
          isAnimationActive={false}
        />
      ))}
    </AreaChart>
  </ChartContainer>
)
