/*
 * Holds the choice of a rule, its conditions, the handover between versions, formulas and the
 * figures sought in texts to worked examples. Most tables pair an input with the name, truth or
 * amount that must come out. The handover is instead compared with a plain recomputation, day by
 * day, over many made-up sets of versions.
 */
import { expect, it } from 'vitest'
import { chanceFrom } from '../chance.ts'
import { addDays } from '../dates.ts'
import { toCents, toDecimal } from '../money.ts'
import { readFormula } from './rule-formula.ts'
import { figurePattern, replacedFigures } from './rule-versions/figures.ts'
import { chooseRule, type DatedRule, handOver, isInForce, isMet, taxBy } from './rules.ts'

/**
 * A published rule without conditions or end, so that a case changes only what it is about. The
 * name is also the `ruleId`, which decides last between equals: "b" goes before "a" in either
 * order.
 */
const rule = (name: string, more: Partial<DatedRule> = {}) => ({
  name,
  ruleId: name,
  status: 'published' as const,
  conditions: [],
  effectiveFrom: '2023-01-01',
  effectiveTo: null,
  selectionEndDate: null,
  priority: 50,
  versionNumber: 1,
  ...more,
})

// No facts are given, so only status, days and precedence count, all on 2026-03-31. Priority goes
// before the beginning: "b" wins with 51 to 50 although "a" begins later.
it.each([
  ['nothing before the first day', [rule('a', { effectiveFrom: '2026-04-01' })], undefined],
  ['the last day itself', [rule('a', { effectiveTo: '2026-03-31' })], 'a'],
  ['nothing after the last day', [rule('a', { effectiveTo: '2026-03-30' })], undefined],
  ['no version that a later one has taken over from', [rule('a', { selectionEndDate: '2025-12-31' })], undefined],
  ['no draft', [rule('a', { status: 'draft' })], undefined],
  ['the highest priority', [rule('a', { effectiveFrom: '2026-01-01' }), rule('b', { priority: 51 })], 'b'],
  ['the latest beginning', [rule('a', { versionNumber: 3 }), rule('b', { effectiveFrom: '2024-01-01' })], 'b'],
  ['the highest number', [rule('a'), rule('b', { versionNumber: 2 })], 'b'],
  ['the one made last of equals', [rule('a'), rule('b')], 'b'],
  ['the same in another order', [rule('b'), rule('a')], 'b'],
])('chooses %s', (_, rules, name) => expect(chooseRule(rules, {}, '2026-03-31')?.name).toBe(name))

it('needs every condition', () => {
  const conditions = [
    { field: 'employees', operator: 'lte', value: 300 },
    { field: 'total_assets', operator: 'lte', value: 50_000_000 },
  ] as const
  const chosen = (facts: object) => chooseRule([rule('small', { conditions })], { ...facts }, '2026-03-31')?.name
  expect(chosen({ employees: 300, totalAssets: 50_000_000 })).toBe('small')
  expect(chosen({ employees: 301, total_assets: 0 })).toBeUndefined()
  // Total assets are missing here, and a missing fact meets no condition.
  expect(chosen({ employees: 300 })).toBeUndefined()
})

// Fields and facts match in snake_case and camelCase alike. Even `neq` fails for a missing or null
// fact, because that is checked before anything is compared. The bounds of `between` belong to it.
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

it('has one version for each day, or says that there is none, however versions follow each other', () => {
  const chance = chanceFrom(31)
  const upTo = (most: number) => Math.floor(chance.between(0, most + 1))
  const first = '2026-01-01'
  for (let round = 0; round < 300; round++) {
    const versions = Array.from({ length: 1 + upTo(5) }, (_, index) => {
      const effectiveFrom = addDays(first, upTo(12))
      // An end may come before the next version begins, which leaves days without a version.
      const effectiveTo = upTo(2) === 0 ? addDays(effectiveFrom, upTo(6)) : null
      return rule(`v${index + 1}`, { versionNumber: index + 1, effectiveFrom, effectiveTo })
    })
    // Published in any order, and worked out anew each time.
    const ends = handOver(versions.toSorted(() => upTo(2) - 1))
    // The map is keyed by the version objects themselves, so the ends must be looked up with the
    // originals, before they are copied.
    const kept = versions.map((version) => ({ ...version, selectionEndDate: ends.get(version) ?? null }))
    // The latest beginning is 12 days after the first day and the latest end 6 days after that, so
    // the days up to 19 reach beyond each end.
    for (let day = -1; day < 20; day++) {
      const date = addDays(first, day)
      const begun = versions.filter(({ effectiveFrom }) => effectiveFrom <= date)
      const latest = begun
        .toSorted(
          (one, other) =>
            one.effectiveFrom.localeCompare(other.effectiveFrom) || one.versionNumber - other.versionNumber,
        )
        .at(-1)
      // When the latest version has run out, an earlier one without an end doesn't come back: its
      // selection stopped on the eve of the later one's first day.
      const isOver = latest?.effectiveTo && latest.effectiveTo < date
      expect(kept.filter((version) => isInForce(version, date)).map(({ name }) => name)).toEqual(
        latest && !isOver ? [latest.name] : [],
      )
    }
  }
})

it.each([
  ['amount / 3 * 3', '100.00', '100.00'],
  ['(amount * 0.05) + 100', '1000.00', '150.00'],
  ['amount*0.25*0.2', '33.50', '1.68'],
  ['2 - 3 - amount', '1.00', '0.00'],
  ['--amount / -(0 - 4)', '2.00', '0.50'],
])('works out %s of %s', (formula, base, tax) =>
  expect(toDecimal(taxBy({ type: 'formula', rate: 0, formula }, toCents(base)))).toBe(tax),
)

// A name that objects inherit and a full-width digit are refused just like unfinished formulas.
it.each(['', 'amount amount', '(amount', 'amount)', '1.2.3', 'amount ** 2', 'constructor', '2 +', '１+1'])(
  'refuses the formula "%s"',
  (formula) => expect(() => readFormula(formula)).toThrow(SyntaxError),
)

// 100n cents are an amount of 1.00, which makes the divisor zero.
it('has no tax where a formula divides by nothing', () =>
  expect(() => taxBy({ type: 'formula', rate: 0, formula: '1 / (amount - 1)' }, 100n)).toThrow(RangeError))

// "3%" must not be found at the end of "13%" or "0.3%". A space in the figure may be absent from
// the text.
it.each([
  ['3%', '征收率 3%，目前减按 1% 征收', true],
  ['3%', '13%、9%、6%', false],
  ['3%', '费率 0.3%', false],
  ['10 万', '月销售额10万元以下', true],
  ['10 万', '月销售额 110 万元以下', false],
  ['2027 年 12 月 31 日', '执行至2027年12月31日', true],
])('finds %s in “%s”: %s', (figure, text, isThere) =>
  expect(new RegExp(figurePattern(figure)).test(text)).toBe(isThere),
)

it('names what texts may still say: the rate, the limits and the end of the version before, else the rates of rules that stand back', () => {
  const version = (rate: number, limit: number, effectiveTo: string | null) => ({
    calculation: { type: 'percentage' as const, rate },
    conditions: [{ field: 'monthly_sales', operator: 'lt' as const, value: limit }],
    effectiveTo,
  })
  const before = version(0.01, 100_000, '2027-12-31')
  // Rate, limit and end all differ from the version before, so all three old figures are named.
  expect(replacedFigures(version(0.015, 150_000, null), { before, behind: [] })).toEqual([
    '1%',
    '10 万',
    '2027 年 12 月 31 日',
  ])
  // 1% and 10 万 still hold in the new version, so only the old end is left.
  expect(replacedFigures(version(0.01, 100_000, '2029-12-31'), { before, behind: [] })).toEqual(['2027 年 12 月 31 日'])
  // Without a version before, only rates are taken from the rules behind, so the end in 2027 isn't
  // named.
  expect(replacedFigures(version(0.02, 100_000, null), { before: undefined, behind: [before] })).toEqual(['1%'])
})
