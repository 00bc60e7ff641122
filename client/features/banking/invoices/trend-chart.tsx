import { Bar, BarChart, CartesianGrid, Legend, Tooltip, XAxis, YAxis } from 'recharts'
import { type ChartConfig, ChartContainer, ChartLegend, ChartTooltip, seriesColour } from '#client/ui/chart.tsx'
import { formatAmount, formatCompactAmount } from '#domain/money.ts'
import { type TrendRow, trendPoints } from './trend-points.ts'

const config: ChartConfig = {
  output: { label: '销项金额', color: 'hsl(var(--success))' },
  input: { label: '进项金额', color: 'hsl(var(--primary))' },
}

const written = (value: unknown) => formatAmount(Number(value).toFixed(2))

/** What both sides invoiced, month by month. */
export const TrendChart = ({ trend }: { trend: readonly TrendRow[] }) => (
  <ChartContainer config={config} className="aspect-auto h-75 w-full">
    <BarChart data={trendPoints(trend)} margin={{ top: 8, right: 8, left: 8 }}>
      <CartesianGrid strokeDasharray="3 3" />
      <XAxis dataKey="month" tickLine={false} />
      <YAxis
        width={72}
        tickLine={false}
        axisLine={false}
        tickFormatter={(tick) => formatCompactAmount(Number(tick).toFixed(2))}
      />
      <Tooltip
        content={<ChartTooltip formatter={(value, name) => `${config[String(name)]?.label}: ${written(value)}`} />}
      />
      <Legend itemSorter={null} content={<ChartLegend />} />
      <Bar dataKey="output" fill={seriesColour('output')} maxBarSize={36} isAnimationActive={false} />
      <Bar dataKey="input" fill={seriesColour('input')} maxBarSize={36} isAnimationActive={false} />
    </BarChart>
  </ChartContainer>
)
