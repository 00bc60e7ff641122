import { expect, it } from 'vitest'
import { chooseRule, type DatedRule, isMet } from './rules.ts'

const rule = (name: string, more: Partial<DatedRule> = {}) => ({
  name,
  status: 'published' as const,
  conditions: [],
  effectiveFrom: '2023-01-01',
  effectiveTo: null,
  selectionEndDate: null,
  priority: 50,
  versionNumber: 1,
  ...more,
})

it.each([
  ['nothing before the first day', [rule('a', { effectiveFrom: '2026-04-01' })], undefined],
  ['the last day itself', [rule('a', { effectiveTo: '2026-03-31' })], 'a'],
  ['nothing after the last day', [rule('a', { effectiveTo: '2026-03-30' })], undefined],
  ['no version that a later one has taken over from', [rule('a', { selectionEndDate: '2025-12-31' })], undefined],
  ['no draft', [rule('a', { status: 'draft' })], undefined],
  ['the highest priority', [rule('a', { effectiveFrom: '2026-01-01' }), rule('b', { priority: 51 })], 'b'],
  ['the latest beginning', [rule('a', { versionNumber: 3 }), rule('b', { effectiveFrom: '2024-01-01' })], 'b'],
  ['the highest number', [rule('a'), rule('b', { versionNumber: 2 })], 'b'],
])('chooses %s', (_, rules, name) => expect(chooseRule(rules, {}, '2026-03-31')?.name).toBe(name))

it('needs every condition', () => {
  const conditions = [
    { field: 'employees', operator: 'lte', value: 300 },
    { field: 'total_assets', operator: 'lte', value: 50_000_000 },
  ] as const
  const chosen = (facts: object) => chooseRule([rule('small', { conditions })], { ...facts }, '2026-03-31')?.name
  expect(chosen({ employees: 300, totalAssets: 50_000_000 })).toBe('small')
  expect(chosen({ employees: 301, total_assets: 0 })).toBeUndefined()
  expect(chosen({ employees: 300 })).toBeUndefined()
})

it.each([
  ['monthly_sales', 'lt', 100_000, { monthlySales: 99_999.99 }, true],
  ['monthlySales', 'lt', 100_000, { monthly_sales: 100_000 }, false],
  ['category', 'neq', 'export', {}, false],
  ['category', 'neq', 'export', { category: null }, false],
  ['category', 'neq', 'export', { category: 'goods' }, true],
  ['ratio', 'between', [60, 100], { ratio: 60 }, true],
  ['taxpayer_type', 'in', ['small_scale'], { taxpayerType: 'general' }, false],
] as const)('%s %s %j with %j: %s', (field, operator, value, facts, met) =>
  expect(isMet({ field, operator, value }, facts)).toBe(met),
)
