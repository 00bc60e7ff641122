/*
 * Puts the VAT policies into words and into rates to choose from. For small companies it tries the
 * policies with sales just beside each limit, and the bands found this way also tell which rate is
 * recommended and which is exempt. For general taxpayers it starts from the options of
 * `vatRatesFor` and puts in the rates of policies with the same key. Policies must come in order
 * of precedence, since the first one that holds decides.
 */
import { type Day, formatDateValue } from '../dates.ts'
import { type RateRule, type VatRateOption, vatRatesFor } from '../workspaces/vat.ts'
import type { TaxPolicy } from './api.ts'
import type { FactsFor } from './facts.ts'
import { inTenThousands, rateText } from './rule-versions/labels.ts'
import { isMet, limitsOf } from './rules.ts'

type Policies = readonly TaxPolicy[]

/** The rule that decides the VAT of such a company. */
export const vatPolicyFor = (policies: Policies, facts: FactsFor<'vat'>): TaxPolicy | undefined =>
  policies.find(({ conditions }) => conditions.every((condition) => isMet(condition, facts)))

const untilEndOf = (day: Day): string =>
  day.endsWith('-12-31') ? `${day.slice(0, 4)}年底` : formatDateValue(day, 'yyyy年M月d日')

/** What somebody pays, with its figure apart. */
function termsOf(policy: TaxPolicy): [before: string, figure: string, after: string] {
  const { calculation, effective_to: end } = policy
  if (calculation.type === 'percentage' && calculation.rate === 0) return ['免征增值税', '', '']
  return ['全额适用征收率 ', rateText(policy), end ? `（优惠至 ${untilEndOf(end)}）` : '']
}

/** Just beside a limit another rule begins. */
const leastStep = 0.01

interface SalesBand {
  sales: string
  /**
   * The very object from the list, not a copy: `vatRatesIn` finds the band of a policy by
   * identity.
   */
  policy: TaxPolicy
  terms: ReturnType<typeof termsOf>
}

type SmallTaxpayer = 'small_scale' | 'individual'

/** What small companies pay by their monthly sales, in the words of the rules in force. */
export function smallScaleTerms(policies: Policies, taxpayer_type: SmallTaxpayer = 'small_scale'): SalesBand[] {
  const at = (monthly_sales: number) => vatPolicyFor(policies, { taxpayer_type, monthly_sales })
  // A limit counts only if another policy decides just above it than just below. One that appears
  // only in a policy that others go before makes no band.
  const limits = limitsOf(policies, 'monthly_sales').filter((limit) => at(limit - leastStep) !== at(limit + leastStep))
  const band = (sales: string, policy: TaxPolicy | undefined) =>
    policy ? [{ sales, policy, terms: termsOf(policy) }] : []
  const beside = (limit: number, step: number) => {
    // If the policy at the limit is the one just below it, the limit belongs to the lower band: "≤
    // 15万元" and "> 15万元". Otherwise it opens the upper one.
    const [below, above] = at(limit) === at(limit - leastStep) ? ['≤', '>'] : ['未达到', '达到']
    return band(`${step < 0 ? below : above} ${inTenThousands(limit)}`, at(limit + step))
  }
  const [lowest] = limits
  // Without such a limit sales make no difference, so zero stands for any amount. Where no policy
  // holds, there is no band.
  if (lowest === undefined) return band('不限', at(0))
  // Only the lowest limit is told from below, and each limit then opens the band above it. Limits
  // of 150000 and 500000 so give three bands.
  return [...beside(lowest, -leastStep), ...limits.flatMap((limit) => beside(limit, leastStep))]
}

const smallTaxpayers: Readonly<Record<SmallTaxpayer, string>> = {
  small_scale: '小规模纳税人',
  individual: '个体工商户',
}
const isSmall = (type: string): type is SmallTaxpayer => Object.hasOwn(smallTaxpayers, type)

/** A rate of general taxpayers as the rule has it that decides it. */
function inForce(option: VatRateOption, policies: Policies): VatRateOption {
  const policy = policies.find(({ rule_key }) => rule_key === option.rule)
  // Without a matching policy, or with one that isn't a percentage, the option stays as it is.
  if (policy?.calculation.type !== 'percentage') return option
  return { ...option, value: String(policy.calculation.rate), label: rateText(policy), formerValue: option.value }
}

/** "13%/9%/6%" */
export const generalRates = (policies: Policies): string =>
  vatRatesIn(policies, 'general')
    .filter(({ value }) => value !== '0')
    .map(({ label }) => label)
    .join('/')

/** What invoices of a day are issued at, in percent, with what it is for. */
export function invoiceRates(policies: Policies): { value: string; label: string }[] {
  // Options without a rule and the zero rates of small companies are left out, because a single 0%
  // entry is added at the end.
  const rates = [
    ...vatRatesIn(policies, 'general').filter(({ rule }) => rule),
    ...vatRatesIn(policies, 'small_scale').filter(({ value }) => value !== '0'),
  ]
  const options = rates.map(({ value, label, rule, isPreferential }) => {
    const use = rule ? usesOnInvoices[rule] : `小规模纳税人${isPreferential ? '优惠' : ''}`
    // The rounding drops what the binary fraction adds: 0.07 * 100 is 7.000000000000001 and
    // becomes "7".
    return { value: String(Number((Number(value) * 100).toPrecision(12))), label: `${label}（${use}）` }
  })
  return [
    ...options.sort((one, other) => Number(other.value) - Number(one.value)),
    { value: '0', label: '0%（出口免税）' },
  ]
}

const usesOnInvoices: Readonly<Record<RateRule, string>> = {
  'vat.general.rate.13': '一般货物',
  'vat.general.rate.9': '交通运输、邮政、基础电信等',
  'vat.general.rate.6': '现代服务、增值电信等',
}

/** The rates from which a company chooses its usual one. A general taxpayer's say what it sells. */
export function vatRatesIn(policies: Policies, taxpayerType: string): readonly VatRateOption[] {
  if (policies.length === 0) return vatRatesFor(taxpayerType)
  if (!isSmall(taxpayerType)) return vatRatesFor(taxpayerType).map((option) => inForce(option, policies))
  const bands = smallScaleTerms(policies, taxpayerType)
  // Bands run from the lowest sales upwards, so this is what is paid right after any exemption.
  const usual = bands.find(({ policy }) => policy.rate > 0)?.policy
  const withRate = policies.filter(({ calculation }) => calculation.type === 'percentage')
  const options = withRate.map((policy) => {
    const { rate, effective_to: end } = policy
    // An exempt policy is described by its sales band, "未达到 15万元" without the space. One that
    // decides no band gets the general wording below.
    const free = bands.find((band) => band.policy === policy && rate === 0)
    // Having an end is all that makes a rate preferential here.
    const kind = `${smallTaxpayers[taxpayerType]}${end ? '优惠' : '标准'}税率`
    return {
      value: String(rate),
      label: rateText(policy),
      description: free ? `月销售额${free.sales.replace(' ', '')}免税` : kind,
      isRecommended: policy === usual,
      ...(end && { isPreferential: true, validUntil: end }),
    }
  })
  // Of several policies with one rate the first stays. Sorting keeps the order of the list and
  // only moves zero to the end.
  return options
    .filter(({ value }, place) => options.findIndex((other) => other.value === value) === place)
    .sort((one, other) => Number(one.value === '0') - Number(other.value === '0'))
}

/** "征收率3%(优惠期1%)" */
export function smallScaleLevy(policies: Policies): string {
  const taxed = vatRatesIn(policies, 'small_scale').filter(({ value }) => value !== '0')
  // With 3% open-ended and 2% ending in 2028 the text is "征收率3%(优惠期2%)". Without a rate that ends,
  // the brackets are left out.
  const standard = taxed.find(({ isPreferential }) => !isPreferential)
  const relief = taxed.find(({ isPreferential }) => isPreferential)
  return `征收率${standard?.label ?? ''}${relief ? `(优惠期${relief.label})` : ''}`
}
