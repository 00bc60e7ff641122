import { addDays, type Day } from '../dates.ts'
import { absolute, type Cents, divideHalfUp, notBelowZero, shareOf, toDecimal } from '../money.ts'
import { fractionOf, readFormula } from './rule-formula.ts'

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
  ruleId: string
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

/** Which of two rules goes first where both hold. Of equals it is the one made last, whatever becomes of their rows. */
export const byPrecedence = (one: DatedRule, other: DatedRule): number =>
  other.priority - one.priority ||
  other.effectiveFrom.localeCompare(one.effectiveFrom) ||
  other.versionNumber - one.versionNumber ||
  (other.ruleId > one.ruleId ? 1 : -1)

export const chooseRule = <Rule extends DatedRule>(rules: readonly Rule[], facts: TaxFacts, day: Day) =>
  rules
    .filter((rule) => isInForce(rule, day) && rule.conditions.every((condition) => isMet(condition, facts)))
    .sort(byPrecedence)[0]

/** A number of a rule as it was typed, without what a binary fraction adds: 5.6 % is 0.056. */
export const decimalOf = (number: number): string => number.toFixed(10)

/** The tax on a base, rounded once. Throws a `RangeError` where a formula has no result for it. */
export function taxBy({ type, rate, formula = '' }: TaxRuleCalculation, base: Cents): Cents {
  if (type === 'percentage') return shareOf(base, decimalOf(rate))
  if (type === 'fixed') return shareOf(100n, decimalOf(rate))
  const { top, bottom } = readFormula(formula)(fractionOf(toDecimal(base)))
  return notBelowZero(divideHalfUp(top * 100n, bottom))
}

export interface TestedSample {
  /** What the calculators take from such a company; none where the rule doesn't hold for it. */
  computed: Cents | undefined
  isAsExpected: boolean
}

/** Works a sample out as calculators do. What it doesn't tell of the company speaks against no condition. */
export function testSample(
  { conditions, calculation }: Pick<DatedRule, 'conditions'> & { calculation: TaxRuleCalculation },
  { context, base_amount: base, expected_amount: expected, tolerance }: TaxRuleFixture,
): TestedSample {
  const isFitting = conditions.every(
    (condition) => (factOf(context, condition.field) ?? null) === null || isMet(condition, context),
  )
  if (!isFitting) return { computed: undefined, isAsExpected: false }
  const computed = taxBy(calculation, shareOf(100n, decimalOf(base)))
  const [wanted, allowed] = [fractionOf(decimalOf(expected)), fractionOf(decimalOf(tolerance))]
  const difference = absolute(computed * wanted.bottom - wanted.top * 100n)
  return { computed, isAsExpected: difference * allowed.bottom <= allowed.top * 100n * wanted.bottom }
}

/**
 * The last day on which each published version of a rule is chosen; null where none takes over. Each runs to the eve of
 * the next one's first day, whenever that was published, and of two with one first day the later number holds.
 */
export function handOver<Version extends Pick<DatedRule, 'effectiveFrom' | 'versionNumber'>>(
  versions: readonly Version[],
): Map<Version, Day | null> {
  const inOrder = versions.toSorted(
    (one, other) => one.effectiveFrom.localeCompare(other.effectiveFrom) || one.versionNumber - other.versionNumber,
  )
  return new Map(
    inOrder.map((version, place) => {
      const next = inOrder[place + 1]
      return [version, next ? addDays(next.effectiveFrom, -1) : null]
    }),
  )
}

/** What a fact is compared with anywhere, the lowest first. */
export const limitsOf = (rules: readonly Pick<DatedRule, 'conditions'>[], field: string): number[] => {
  const compared = rules.flatMap(({ conditions }) => conditions.filter((condition) => condition.field === field))
  const numbers = compared.flatMap(({ value }) => value).filter((value) => typeof value === 'number')
  return [...new Set(numbers)].sort((one, other) => one - other)
}
