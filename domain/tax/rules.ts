export type TaxRuleStatus = 'draft' | 'in_review' | 'approved' | 'published' | 'rejected' | 'retired'
export type TaxRuleOperator = 'eq' | 'neq' | 'gt' | 'gte' | 'lt' | 'lte' | 'in' | 'between'

export interface TaxRuleCondition {
  field: string
  operator: TaxRuleOperator
  value: unknown
}

export interface TaxRuleCalculation {
  type: 'percentage' | 'fixed' | 'formula'
  /** A fraction for a percentage, the amount itself for a fixed tax. */
  rate: number
  formula?: string
}

export interface TaxRuleFixture {
  name: string
  base_amount: number
  context: Record<string, unknown>
  expected_amount: number
  tolerance: number
}

const isBetween = (value: unknown, bounds: unknown): boolean =>
  Array.isArray(bounds) && typeof value === 'number' && value >= Number(bounds[0]) && value <= Number(bounds[1])

const comparisons: Readonly<Record<TaxRuleOperator, (value: unknown, wanted: unknown) => boolean>> = {
  eq: (value, wanted) => value === wanted,
  neq: (value, wanted) => value !== wanted,
  gt: (value, wanted) => typeof value === 'number' && value > Number(wanted),
  gte: (value, wanted) => typeof value === 'number' && value >= Number(wanted),
  lt: (value, wanted) => typeof value === 'number' && value < Number(wanted),
  lte: (value, wanted) => typeof value === 'number' && value <= Number(wanted),
  in: (value, wanted) => Array.isArray(wanted) && wanted.includes(value),
  between: isBetween,
}

export const isMet = ({ field, operator, value }: TaxRuleCondition, context: Record<string, unknown>): boolean =>
  comparisons[operator](context[field], value)
