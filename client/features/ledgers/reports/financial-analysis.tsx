/*
 * Lays out the analysis of one period's financial ratios: groups of ratios on cards, the split of
 * ROE into three factors, a radar and, with enough periods, a trend. The ratios come in ready from
 * a successful result. This code only formats and colours them, while grouping and bands come from
 * `ratioGroups`.
 */
import { Fragment } from 'react'
import { cn } from '#client/ui/cn.ts'
import { percentRatio, plainRatio, type RatioBand, ratioGroups, timesRatio } from '#domain/ledgers/ratios.ts'
import type { FinancialRatiosResult } from '#domain/ledgers/statements/api.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { RatioRadar } from './ratio-radar.tsx'
import { RatioTrend } from './ratio-trend.tsx'
import { ReportCard } from './report-card.tsx'

type Ratios = Extract<FinancialRatiosResult, { success: true }>

/**
 * The `Record` type demands a look for each band, so a new band fails to compile until it gets a
 * colour here.
 */
const bandLooks: Record<RatioBand, string> = {
  good: 'text-success',
  warning: 'text-warning',
  danger: 'text-destructive',
}

interface FinancialAnalysisProps {
  ratios: Ratios
  periods: readonly AccountingPeriod[]
}

export const FinancialAnalysis = ({ ratios, periods }: FinancialAnalysisProps) => (
  <div className="@container grid gap-3">
    <RatioCards {...ratios} />
    <div className="grid gap-3 @min-5xl:grid-cols-2">
      <DuPont {...ratios.dupont} />
      <RatioRadar ratios={ratios} />
    </div>
    {periods.length > 1 && <RatioTrend periods={periods} />}
  </div>
)

/**
 * A ratio may come without a band; its figure then keeps the normal text colour.
 */
const RatioCards = (ratios: Ratios) => (
  <div className="grid gap-3 @min-2xl:grid-cols-3">
    {ratioGroups(ratios).map(({ title, rows }) => (
      <ReportCard key={title} title={title}>
        <dl className="grid gap-1.5 text-sm">
          {rows.map(({ label, figure, band }) => (
            <div key={label} className="flex items-baseline justify-between gap-3">
              <dt className="text-muted-foreground">{label}</dt>
              <dd className={cn('font-medium tabular-nums', band && bandLooks[band])}>{figure}</dd>
            </div>
          ))}
        </dl>
      </ReportCard>
    ))}
  </div>
)

/**
 * The ROE on top is the figure that came with the result; it isn't multiplied out from the three
 * factors here.
 */
function DuPont({ roe, net_profit_margin, asset_turnover, equity_multiplier }: Ratios['dupont']) {
  // The order matters, as figures and captions are drawn in two passes over this list and must end
  // up under each other.
  const factors = [
    { label: '净利率', figure: percentRatio(net_profit_margin), caption: '净利润 / 营业收入' },
    { label: '总资产周转率', figure: timesRatio(asset_turnover), caption: '营业收入 / 平均总资产' },
    { label: '权益乘数', figure: plainRatio(equity_multiplier), caption: '总资产 / 净资产' },
  ]
  // The grid has five columns: three factors and the two signs between them. The first pass fills
  // the upper row and the second the lower one. A fourth factor would make seven cells a row and
  // break the alignment unless the column template grew too.
  return (
    <ReportCard title="杜邦分析（ROE 三因素分解）">
      <div className="grid h-full content-center">
        <div className="mx-auto mb-3 w-fit rounded-card border border-primary/30 bg-primary/6 px-8 py-3 text-center">
          <p className="text-muted-foreground text-xs">ROE（净资产收益率）</p>
          <p className="font-semibold text-lg text-primary tabular-nums">{percentRatio(roe)}</p>
        </div>
        <div className="grid grid-cols-[1fr_auto_1fr_auto_1fr] items-center gap-x-2 gap-y-1.5 text-center">
          {factors.map(({ label, figure }, place) => (
            <Fragment key={label}>
              {place > 0 && <span className="text-muted-foreground">×</span>}
              <div className="rounded-card border px-2 py-2.5">
                <p className="text-muted-foreground text-xs">{label}</p>
                <p className="font-semibold tabular-nums">{figure}</p>
              </div>
            </Fragment>
          ))}
          {factors.map(({ caption }, place) => (
            <Fragment key={caption}>
              {place > 0 && <span className="text-muted-foreground text-xs">×</span>}
              <p className="text-muted-foreground text-xs">{caption}</p>
            </Fragment>
          ))}
        </div>
      </div>
    </ReportCard>
  )
}
