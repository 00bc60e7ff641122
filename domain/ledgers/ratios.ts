import type { Ratio } from './statements/api.ts'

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
