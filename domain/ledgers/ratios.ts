import type { FinancialRatiosResult, Ratio } from './statements/api.ts'

export type RatioBand = 'good' | 'warning' | 'danger'

/** Of the current and the quick ratio. */
export function liquidityBand(ratio: Ratio): RatioBand {
  if (ratio === null) return 'warning'
  return ratio >= 2 ? 'good' : ratio >= 1.5 ? 'warning' : 'danger'
}

export function debtBand(ratio: Ratio): RatioBand | undefined {
  if (ratio === null) return undefined
  return ratio <= 0.5 ? 'good' : ratio <= 0.7 ? 'warning' : 'danger'
}

export function returnBand(ratio: Ratio): RatioBand {
  if (ratio === null) return 'warning'
  return ratio >= 0.15 ? 'good' : ratio >= 0.05 ? 'warning' : 'danger'
}

/** From 0 to 100 between the two bounds. */
export function ratioScore(ratio: Ratio, low: number, high: number): number {
  if (ratio === null) return 0
  return Math.round(((Math.min(Math.max(ratio, low), high) - low) / (high - low)) * 100)
}

const written =
  (unit: string, factor = 1) =>
  (ratio: Ratio): string =>
    ratio === null ? '--' : `${(ratio * factor).toFixed(2)}${unit}`
export const plainRatio = written('')
export const percentRatio = written('%', 100)
export const timesRatio = written('次')

export interface RatioGroup {
  title: string
  rows: { label: string; figure: string; band?: RatioBand | undefined }[]
}

/** The ratios as people read them. */
export const ratioGroups = ({
  solvency,
  profitability,
  efficiency,
}: Extract<FinancialRatiosResult, { success: true }>): RatioGroup[] => [
  {
    title: '偿债能力',
    rows: [
      { label: '流动比率', figure: plainRatio(solvency.current_ratio), band: liquidityBand(solvency.current_ratio) },
      { label: '速动比率', figure: plainRatio(solvency.quick_ratio), band: liquidityBand(solvency.quick_ratio) },
      {
        label: '资产负债率',
        figure: percentRatio(solvency.debt_to_asset_ratio),
        band: debtBand(solvency.debt_to_asset_ratio),
      },
    ],
  },
  {
    title: '盈利能力',
    rows: [
      { label: '毛利率', figure: percentRatio(profitability.gross_profit_margin) },
      { label: '净利率', figure: percentRatio(profitability.net_profit_margin) },
      { label: 'ROE（净资产收益率）', figure: percentRatio(profitability.roe), band: returnBand(profitability.roe) },
      { label: 'ROA（总资产收益率）', figure: percentRatio(profitability.roa) },
    ],
  },
  {
    title: '运营效率',
    rows: [
      { label: '应收账款周转率', figure: timesRatio(efficiency.receivables_turnover) },
      { label: '存货周转率', figure: timesRatio(efficiency.inventory_turnover) },
      { label: '总资产周转率', figure: timesRatio(efficiency.total_asset_turnover) },
    ],
  },
]
