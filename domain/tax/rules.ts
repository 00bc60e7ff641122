import type { Day } from '../dates.ts'
import { type Cents, shareOf, toCents } from '../money.ts'

export type TaxRuleStatus = 'draft' | 'in_review' | 'approved' | 'published' | 'rejected' | 'retired'
type TaxRuleOperator = 'eq' | 'neq' | 'gt' | 'gte' | 'lt' | 'lte' | 'in' | 'between'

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

/** What is known of a company and a period: amounts in yuan, and whatever else conditions ask for. */
export type TaxFacts = Readonly<Record<string, unknown>>

const inSnakeCase = (name: string): string => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)

/** Samples and tools also name facts in camelCase. */
export function factOf(facts: TaxFacts, field: string): unknown {
  const wanted = inSnakeCase(field)
  return Object.entries(facts).find(([name]) => inSnakeCase(name) === wanted)?.[1]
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

/** What nobody knows fulfils nothing. */
export function isMet({ field, operator, value: wanted }: TaxRuleCondition, facts: TaxFacts): boolean {
  const value = factOf(facts, field)
  return value !== undefined && value !== null && comparisons[operator](value, wanted)
}

export interface DatedRule {
  status: TaxRuleStatus
  conditions: readonly TaxRuleCondition[]
  effectiveFrom: Day
  effectiveTo: Day | null
  /** The last day on which it is chosen, when a later version has taken over. */
  selectionEndDate: Day | null
  priority: number
  versionNumber: number
}

/** For a tax period, the day is its last one. */
export const isInForce = (rule: DatedRule, day: Day): boolean =>
  rule.status === 'published' &&
  rule.effectiveFrom <= day &&
  (rule.effectiveTo ?? day) >= day &&
  (rule.selectionEndDate ?? day) >= day

/** Which of two rules goes first where both hold. */
export const byPrecedence = (one: DatedRule, other: DatedRule): number =>
  other.priority - one.priority ||
  other.effectiveFrom.localeCompare(one.effectiveFrom) ||
  other.versionNumber - one.versionNumber

export const chooseRule = <Rule extends DatedRule>(rules: readonly Rule[], facts: TaxFacts, day: Day) =>
  rules
    .filter((rule) => isInForce(rule, day) && rule.conditions.every((condition) => isMet(condition, facts)))
    .sort(byPrecedence)[0]

/** The tax on a base, rounded once. */
export function taxBy({ type, rate }: TaxRuleCalculation, base: Cents): Cents {
  if (type === 'formula') throw new RangeError('a formula can not be worked out yet')
  return type === 'fixed' ? toCents(String(rate)) : shareOf(base, String(rate))
}

/** What a fact is compared with anywhere, the lowest first. */
export const limitsOf = (rules: readonly Pick<DatedRule, 'conditions'>[], field: string): number[] => {
  const compared = rules.flatMap(({ conditions }) => conditions.filter((condition) => condition.field === field))
  const numbers = compared.flatMap(({ value }) => value).filter((value) => typeof value === 'number')
  return [...new Set(numbers)].sort((one, other) => one - other)
}
