import { type Cents, shareOf, sumOf } from '../../money.ts'

/** What research costs, as the law sorts it. */
export const ResearchCosts = {
  personnel_cost: '人员人工费用',
  direct_cost: '直接投入费用',
  depreciation_cost: '折旧费用',
  intangible_asset_cost: '无形资产摊销',
  design_cost: '新产品设计费',
  other_cost: '其他相关费用',
} as const
export type ResearchCost = keyof typeof ResearchCosts
export const ResearchCostFields = Object.keys(ResearchCosts) as ResearchCost[]

export const eachCost = <Value>(of: (field: ResearchCost) => Value) =>
  Object.fromEntries(ResearchCostFields.map((field) => [field, of(field)])) as Record<ResearchCost, Value>

export interface ResearchFigures {
  total: Cents
  /** What may be deducted beyond the costs themselves. */
  superDeduction: Cents
  deductible: Cents
  /** Of the other costs: a tenth of the rest. */
  cap: Cents
  isAboveCap: boolean
}

export function researchFigures(costs: Readonly<Record<ResearchCost, Cents>>, rate: string): ResearchFigures {
  const total = sumOf(ResearchCostFields.map((field) => costs[field]))
  const cap = (total - costs.other_cost) / 10n
  const superDeduction = shareOf(total, rate)
  return { total, superDeduction, deductible: total + superDeduction, cap, isAboveCap: costs.other_cost > cap }
}

const digits = 12

/** At which rate these costs were deducted once more, precise enough to give the same cents again. */
export function commonRate(deducted: Cents, total: Cents): string {
  if (total === 0n) return '1'
  const text = ((deducted * 10n ** BigInt(digits)) / total).toString().padStart(digits + 1, '0')
  return `${text.slice(0, -digits)}.${text.slice(-digits)}`.replace(/\.?0+$/, '')
}
