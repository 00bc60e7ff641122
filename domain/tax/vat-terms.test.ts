/*
 * Holds the wording of small companies' VAT terms and the rates on offer to small lists of
 * policies. The order within a list matters, because the first policy whose conditions are met
 * decides.
 */
import { expect, it } from 'vitest'
import type { TaxPolicy } from './api.ts'
import type { TaxRuleOperator } from './rules.ts'
import { smallScaleLevy, smallScaleTerms, vatRatesIn } from './vat-terms.ts'

/**
 * Without an operator there is no limit on sales, so such a policy takes whatever those before it
 * leave.
 */
const policy = (rate: number, end: string | null, ...[operator, value]: [TaxRuleOperator, number] | []): TaxPolicy => ({
  id: String(rate),
  rule_key: '',
  rule_type: '',
  rate_name: '',
  rate,
  calculation: { type: 'percentage', rate },
  conditions: [
    { field: 'taxpayer_type', operator: 'in', value: ['small_scale', 'individual'] },
    ...(operator ? [{ field: 'monthly_sales', operator, value }] : []),
  ],
  description: null,
  metadata: {},
  policy_reference: '',
  policy_url: '',
  effective_from: '2026-01-01',
  effective_to: end,
})
const [reduced, standard] = [policy(0.01, '2027-12-31'), policy(0.03, null)]

// With `lt` the limit itself belongs to the band above, with `lte` to the band below, and the
// words change accordingly.
it.each([
  [
    [policy(0, '2027-12-31', 'lt', 100_000), reduced, standard],
    ['未达到 10万元：免征增值税', '达到 10万元：全额适用征收率 1%（优惠至 2027年底）'],
  ],
  [
    [policy(0, null, 'lte', 150_000), policy(0.02, '2028-06-30', 'lt', 500_000), standard],
    ['≤ 15万元：免征增值税', '> 15万元：全额适用征收率 2%（优惠至 2028年6月30日）', '达到 50万元：全额适用征收率 3%'],
  ],
  [[standard], ['不限：全额适用征收率 3%']],
  [[], []],
])('tells in words what small companies pay by their sales (%#)', (policies, texts) =>
  expect(smallScaleTerms(policies).map(({ sales, terms }) => `${sales}：${terms.join('')}`)).toEqual(texts),
)

it('offers small companies the rates in force, first what most of them pay', () => {
  const policies = [policy(0, '2028-12-31', 'lt', 150_000), policy(0.02, '2028-12-31'), standard]
  const offered = vatRatesIn(policies, 'small_scale')
  // The exempt policy is first in the list but last on offer, and 2% is recommended as the lowest
  // band that pays anything.
  expect(offered.map(({ label, description, isRecommended }) => [label, description, isRecommended])).toEqual([
    ['2%', '小规模纳税人优惠税率', true],
    ['3%', '小规模纳税人标准税率', false],
    ['0%', '月销售额未达到15万元免税', false],
  ])
  // The empty list falls back on the rates of `vatRatesFor`, which is where its 1% comes from.
  expect([policies, [standard], []].map(smallScaleLevy)).toEqual([
    '征收率3%(优惠期2%)',
    '征收率3%',
    '征收率3%(优惠期1%)',
  ])
  expect(vatRatesIn(policies, 'general').map(({ label }) => label)).toEqual(['13%', '9%', '6%', '0%'])
})
