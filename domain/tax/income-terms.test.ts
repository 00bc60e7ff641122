/*
 * Checks how tax policies become steps by income and conditions in words, using policies made of a
 * rate and conditions alone.
 */
import { expect, it } from 'vitest'
import type { TaxPolicy } from './api.ts'
import { conditionsOfSize, incomeSteps } from './income-terms.ts'
import type { TaxRuleCondition } from './rules.ts'

const policy = (rate: number, ...conditions: TaxRuleCondition[]) =>
  ({ calculation: { type: 'percentage', rate }, conditions }) as TaxPolicy
const upTo = (value: number): TaxRuleCondition => ({ field: 'taxable_income', operator: 'lte', value })
const staff: TaxRuleCondition = { field: 'employees', operator: 'lt', value: 500 }
/**
 * Neither a size nor an upper limit, so a policy with this condition counts as no relief for small
 * companies.
 */
const zone: TaxRuleCondition = { field: 'zone_code', operator: 'eq', value: 'CN-HI-FTP' }
const general = policy(0.25)

// The 15% policy gives no step, and the closing one takes its 300万元 from the last small policy.
// Without small policies the list is empty, though a general rate exists.
it.each([
  [
    [policy(0.05, upTo(1_000_000), staff), policy(0.1, upTo(3_000_000), staff), policy(0.15, zone), general],
    ['≤ 100万元：实际税负 5%', '≤ 300万元：实际税负 10%', '> 300万元：不再享受优惠，适用 25%'],
  ],
  [[policy(0.15, zone), general], []],
])('tells in words what small companies pay by their income (%#)', (policies, texts) =>
  expect(incomeSteps(policies).map(({ income, text, rate }) => `${income}：${text}${rate}`)).toEqual(texts),
)

// The operator picks the sign: 'lte' gives ≤, 'lt' gives <.
it('tells what has to hold of them', () =>
  expect(conditionsOfSize(policy(0.05, upTo(3_000_000), staff))).toEqual([
    '应纳税所得额 ≤ 300万元',
    '从业人数 < 500人',
  ]))
