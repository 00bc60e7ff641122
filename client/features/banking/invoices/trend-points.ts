import type { BusinessVatInvoiceStatistics } from '#domain/banking/invoices/api.ts'

export type TrendRow = BusinessVatInvoiceStatistics['trend'][number]

interface TrendPoint {
  month: string
  output: number
  input: number
}

/** A point for each month, the oldest first; the service begins with the newest. Only to be drawn, so plain numbers do. */
export function trendPoints(rows: readonly TrendRow[]): TrendPoint[] {
  const points = new Map<string, TrendPoint>()
  for (const { month, direction, total_incl_tax } of rows) {
    const point = points.get(month) ?? { month, output: 0, input: 0 }
    points.set(month, { ...point, [direction]: Number(total_incl_tax) })
  }
  return [...points.values()].reverse()
}
