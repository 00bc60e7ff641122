import { Fragment } from 'react'
import { cn } from '#client/ui/cn.ts'
import { debtBand, liquidityBand, type RatioBand, returnBand } from '#domain/ledgers/ratios.ts'
import type { FinancialRatiosResult, Ratio } from '#domain/ledgers/statements/api.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { RatioRadar } from './ratio-radar.tsx'
import { RatioTrend } from './ratio-trend.tsx'
import { ReportCard } from './report-card.tsx'

type Ratios = Extract<FinancialRatiosResult, { success: true }>

const written =
  (unit: string, factor = 1) =>
  (ratio: Ratio) =>
    ratio === null ? '--' : `${(ratio * factor).toFixed(2)}${unit}`
const plain = written('')
const percent = written('%', 100)
const times = written('次')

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

type Row = [label: string, figure: string, band?: RatioBand]

function RatioCards({ solvency, profitability, efficiency }: Ratios) {
  const cards: { title: string; rows: Row[] }[] = [
    {
      title: '偿债能力',
      rows: [
        ['流动比率', plain(solvency.current_ratio), liquidityBand(solvency.current_ratio)],
        ['速动比率', plain(solvency.quick_ratio), liquidityBand(solvency.quick_ratio)],
        ['资产负债率', percent(solvency.debt_to_asset_ratio), debtBand(solvency.debt_to_asset_ratio)],
      ],
    },
    {
      title: '盈利能力',
      rows: [
        ['毛利率', percent(profitability.gross_profit_margin)],
        ['净利率', percent(profitability.net_profit_margin)],
        ['ROE（净资产收益率）', percent(profitability.roe), returnBand(profitability.roe)],
        ['ROA（总资产收益率）', percent(profitability.roa)],
      ],
    },
    {
      title: '运营效率',
      rows: [
        ['应收账款周转率', times(efficiency.receivables_turnover)],
        ['存货周转率', times(efficiency.inventory_turnover)],
        ['总资产周转率', times(efficiency.total_asset_turnover)],
      ],
    },
  ]
  return (
    <div className="grid gap-3 @min-2xl:grid-cols-3">
      {cards.map(({ title, rows }) => (
        <ReportCard key={title} title={title}>
          <dl className="grid gap-1.5 text-sm">
            {rows.map(([label, figure, band]) => (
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
}

function DuPont({ roe, net_profit_margin, asset_turnover, equity_multiplier }: Ratios['dupont']) {
  const factors = [
    { label: '净利率', figure: percent(net_profit_margin), caption: '净利润 / 营业收入' },
    { label: '总资产周转率', figure: times(asset_turnover), caption: '营业收入 / 平均总资产' },
    { label: '权益乘数', figure: plain(equity_multiplier), caption: '总资产 / 净资产' },
  ]
  return (
    <ReportCard title="杜邦分析（ROE 三因素分解）">
      <div className="grid h-full content-center">
        <div className="mx-auto mb-3 w-fit rounded-card border border-primary/30 bg-primary/6 px-8 py-3 text-center">
          <p className="text-muted-foreground text-xs">ROE（净资产收益率）</p>
          <p className="font-semibold text-lg text-primary tabular-nums">{percent(roe)}</p>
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
