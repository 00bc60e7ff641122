/*
 * Draws one company's ratios as a radar with six axes. Each ratio is first turned into a score for
 * its own range, because turnover in times and margins in fractions couldn't share a scale
 * otherwise. The scores become the rows of the chart, whose radius is fixed at 0 to 100.
 */
import { PolarAngleAxis, PolarGrid, PolarRadiusAxis, Radar, RadarChart, Tooltip } from 'recharts'
import { type ChartConfig, ChartContainer, ChartTooltip, seriesColour } from '#client/ui/chart.tsx'
import { ratioScore } from '#domain/ledgers/ratios.ts'
import type { FinancialRatiosResult } from '#domain/ledgers/statements/api.ts'
import { ReportCard } from './report-card.tsx'

/**
 * Serves as the data key of every row, as the key in the chart's config and as the name in the
 * tooltip, so these have to stay the same string.
 */
const series = '综合评分'
const config: ChartConfig = { [series]: { label: series, color: 'hsl(var(--chart-1))' } }

/** Scores six ratios, each within the range that is usual for it. */
export function RatioRadar({ ratios }: { ratios: Extract<FinancialRatiosResult, { success: true }> }) {
  const { solvency, profitability, efficiency } = ratios
  // Margins and ROE are fractions here, so 0.3 is the 30% of the text below. That text repeats all
  // the bounds in words and has to change along with them.
  const axes = [
    { axis: '流动比率', [series]: ratioScore(solvency.current_ratio, 0, 4) },
    { axis: '速动比率', [series]: ratioScore(solvency.quick_ratio, 0, 3) },
    { axis: '毛利率', [series]: ratioScore(profitability.gross_profit_margin, 0, 0.6) },
    { axis: '净利率', [series]: ratioScore(profitability.net_profit_margin, 0, 0.3) },
    { axis: 'ROE', [series]: ratioScore(profitability.roe, 0, 0.3) },
    { axis: '资产周转', [series]: ratioScore(efficiency.total_asset_turnover, 0, 2) },
  ]
  return (
    <ReportCard title="综合评分雷达图（满分 100）">
      <p className="text-muted-foreground text-xs">
        各维度分数基于合理区间标准化：流动比率 0–4，速动比率 0–3，毛利率 0–60%，净利率 0–30%，ROE 0–30%，资产周转率
        0–2次。
      </p>
      <ChartContainer config={config} className="aspect-auto h-80 w-full">
        <RadarChart data={axes} outerRadius="75%">
          <PolarGrid />
          <PolarAngleAxis dataKey="axis" />
          <PolarRadiusAxis domain={[0, 100]} tick={false} axisLine={false} />
          <Tooltip content={<ChartTooltip formatter={(score) => `${score} 分`} />} />
          <Radar
            name={series}
            dataKey={series}
            stroke={seriesColour(series)}
            fill={seriesColour(series)}
            fillOpacity={0.25}
            animationDuration={180}
          />
        </RadarChart>
      </ChartContainer>
    </ReportCard>
  )
}
