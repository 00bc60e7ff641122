import { keysOf } from '../options.ts'
import type { TaxPolicy } from './api.ts'
import { inTenThousands, rateText } from './rule-versions/labels.ts'
import type { TaxRuleCondition } from './rules.ts'

type Sized = Pick<TaxPolicy, 'conditions'>

const sizes = {
  taxable_income: { label: '应纳税所得额', textOf: inTenThousands },
  employees: { label: '从业人数', textOf: (count: number) => `${count}人` },
  total_assets: { label: '资产总额', textOf: inTenThousands },
}
type Size = keyof typeof sizes

const upperLimits: readonly TaxRuleCondition['operator'][] = ['lt', 'lte', 'between']
const limitOn = ({ conditions }: Sized, size: Size): TaxRuleCondition | undefined =>
  conditions.find(({ field, operator }) => field === size && upperLimits.includes(operator))

/** The relief for small enterprises, whatever its rate in the year: it has an upper limit for a company's size. */
export const isForSmallOnes = (rule: Sized): boolean => keysOf(sizes).some((size) => limitOn(rule, size))

interface SizeLimit {
  label: string
  /** "≤ 300人", "≤ 5000万元". */
  within: string
  beyond: string
}

/** Up to which size a company is a small one by a rule. */
export function sizeLimitOf(rule: Sized, size: Size): SizeLimit | undefined {
  const limit = limitOn(rule, size)
  if (!limit) return undefined
  const { label, textOf } = sizes[size]
  const most = textOf(Number([limit.value].flat().at(-1)))
  const [within, beyond] = limit.operator === 'lt' ? ['<', '≥'] : ['≤', '>']
  return { label, within: `${within} ${most}`, beyond: `${beyond} ${most}` }
}

/** What has to hold of a small company: "从业人数 ≤ 300人". */
export const conditionsOfSize = (rule: Sized): string[] =>
  keysOf(sizes).flatMap((size) => {
    const limit = sizeLimitOf(rule, size)
    return limit ? [`${limit.label} ${limit.within}`] : []
  })

/** What small companies and all others pay, by the rules of a day. */
export const incomeTaxTerms = (policies: readonly TaxPolicy[]) => ({
  small: policies.filter(isForSmallOnes),
  general: policies.find(({ conditions }) => conditions.length === 0),
})

interface IncomeStep {
  income: string
  text: string
  rate: string
}

/** What small companies pay by their income, and from where on they pay like all others. */
export function incomeSteps(policies: readonly TaxPolicy[]): IncomeStep[] {
  const { small, general } = incomeTaxTerms(policies)
  const limited = small.flatMap((policy) => {
    const limit = sizeLimitOf(policy, 'taxable_income')
    return limit ? [{ limit, rate: rateText(policy) }] : []
  })
  const steps = limited.map(({ limit, rate }) => ({ income: limit.within, text: '实际税负 ', rate }))
  const last = limited.at(-1)
  if (!last || !general) return steps
  return [...steps, { income: last.limit.beyond, text: '不再享受优惠，适用 ', rate: rateText(general) }]
}
