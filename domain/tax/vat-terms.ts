import { type Day, formatDateValue } from '../dates.ts'
import { formatPercent } from '../money.ts'
import type { TaxPolicy } from './api.ts'
import type { FactsFor } from './facts.ts'
import { formatTaxRuleCalculation, withoutNoise } from './rule-versions/labels.ts'
import { isMet, limitsOf } from './rules.ts'

type Policies = readonly TaxPolicy[]

/** The rule that decides the VAT of such a company. */
export const vatPolicyFor = (policies: Policies, facts: FactsFor<'vat'>): TaxPolicy | undefined =>
  policies.find(({ conditions }) => conditions.every((condition) => isMet(condition, facts)))

export const takenBy = ({ calculation }: TaxPolicy): string =>
  calculation.type === 'percentage' ? formatPercent(calculation.rate) : formatTaxRuleCalculation(calculation)

const untilEndOf = (day: Day): string =>
  day.endsWith('-12-31') ? `${day.slice(0, 4)}年底` : formatDateValue(day, 'yyyy年M月d日')

/** What somebody pays, with its figure apart. */
function termsOf(policy: TaxPolicy): [before: string, figure: string, after: string] {
  const { calculation, effective_to: end } = policy
  if (calculation.type === 'percentage' && calculation.rate === 0) return ['免征增值税', '', '']
  return ['全额适用征收率 ', takenBy(policy), end ? `（优惠至 ${untilEndOf(end)}）` : '']
}

/** Just beside a limit another rule begins. */
const leastStep = 0.01

/** What small companies pay by their monthly sales, in the words of the rules in force. */
export function smallScaleTerms(policies: Policies): { sales: string; terms: ReturnType<typeof termsOf> }[] {
  const at = (monthly_sales: number) => vatPolicyFor(policies, { taxpayer_type: 'small_scale', monthly_sales })
  const limits = limitsOf(policies, 'monthly_sales').filter((limit) => at(limit - leastStep) !== at(limit + leastStep))
  const beside = (limit: number, step: number) => {
    const policy = at(limit + step)
    const [below, above] = at(limit) === at(limit - leastStep) ? ['≤', '>'] : ['未达到', '达到']
    const sales = `${step < 0 ? below : above} ${withoutNoise(limit / 10_000)}万元`
    return policy ? [{ sales, terms: termsOf(policy) }] : []
  }
  const [lowest] = limits
  if (lowest !== undefined)
    return [...beside(lowest, -leastStep), ...limits.flatMap((limit) => beside(limit, leastStep))]
  const only = at(0)
  return only ? [{ sales: '不限', terms: termsOf(only) }] : []
}
