import { formatDateValue } from '../../dates.ts'
import type { DatedRule, TaxRuleCalculation } from '../rules.ts'
import { withoutNoise } from './labels.ts'

interface Figured extends Pick<DatedRule, 'conditions' | 'effectiveTo'> {
  calculation: TaxRuleCalculation
}

const rateOf = ({ calculation: { type, rate } }: Figured): string[] =>
  type === 'percentage' && rate > 0 ? [`${withoutNoise(rate * 100)}%`] : []

const limitsOf = ({ conditions }: Figured): string[] =>
  conditions
    .flatMap(({ value }) => value)
    .flatMap((value) => (typeof value === 'number' && value >= 10_000 ? [`${withoutNoise(value / 10_000)} 万`] : []))

/** As texts for people write them. */
const figuresOf = (version: Figured): string[] => [
  ...rateOf(version),
  ...limitsOf(version),
  ...(version.effectiveTo ? [formatDateValue(version.effectiveTo, 'yyyy 年 M 月 d 日')] : []),
]

/** What texts may still say of the law as it was: all that the version before has, or else the rates of rules that now stand back. */
export function replacedFigures(
  version: Figured,
  { before, behind }: { before: Figured | undefined; behind: readonly Figured[] },
): string[] {
  const current = figuresOf(version)
  const old = before ? figuresOf(before) : behind.flatMap(rateOf)
  return [...new Set(old)].filter((figure) => !current.includes(figure))
}

/** Finds a figure in a text, but not as the end of a longer one. For JavaScript and PostgreSQL alike. */
export const figurePattern = (figure: string): string =>
  `(?<![0-9.])${figure.replaceAll('.', '\\.').replaceAll(' ', ' ?')}`
