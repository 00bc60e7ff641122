import { formatPercent } from '../../money.ts'
import type { TaxRuleType } from '../facts.ts'
import type { TaxRuleCalculation, TaxRuleCondition, TaxRuleOperator, TaxRuleStatus } from '../rules.ts'

export const TaxRuleTypeLabels: Readonly<Record<TaxRuleType, string>> = {
  vat_rate: '增值税税率',
  vat_exemption: '增值税免征',
  income_tax_rate: '企业所得税',
  surtax_rate: '附加税',
}

export const TaxRuleOperatorLabels: Readonly<Record<TaxRuleOperator, string>> = {
  eq: '等于 (=)',
  neq: '不等于 (≠)',
  gt: '大于 (>)',
  gte: '大于等于 (≥)',
  lt: '小于 (<)',
  lte: '小于等于 (≤)',
  in: '在列表中 (in)',
  between: '在范围内 (between)',
}

export const TaxRuleStatusLabels: Readonly<Record<TaxRuleStatus, string>> = {
  draft: '草稿',
  in_review: '待审核',
  approved: '已批准',
  published: '已发布',
  rejected: '已退回',
  retired: '已停用',
}

export const TaxRuleCalculationLabels: Readonly<Record<TaxRuleCalculation['type'], string>> = {
  percentage: '百分比（rate）',
  fixed: '固定金额',
  formula: '公式',
}

/** Without what a binary fraction adds. */
export const withoutNoise = (number: number): number => Number(number.toPrecision(12))

export function formatTaxRuleCalculation({ type, rate = 0, formula }: Partial<TaxRuleCalculation>): string {
  if (type === 'percentage') return `${withoutNoise(rate * 100).toFixed(2)}%`
  if (type === 'fixed') return `固定 ${withoutNoise(rate)}`
  return type === 'formula' ? `公式: ${formula || '—'}` : '—'
}

/** A limit as people name it: "500万元". */
export const inTenThousands = (amount: number): string => `${withoutNoise(amount / 10_000)}万元`

/** What a rule takes, as companies read it: "13%". */
export const rateText = ({ calculation }: { calculation: TaxRuleCalculation }): string =>
  calculation.type === 'percentage' ? formatPercent(calculation.rate) : formatTaxRuleCalculation(calculation)

/** A number as people type it, "１，０００" too. None where nothing is typed, and no number where it is something else. */
export const numberIn = (typed: string): number | undefined =>
  typed.trim() ? Number(typed.normalize('NFKC').replaceAll(',', '')) : undefined

/** A condition's value as people type it. */
export const conditionValueText = (value: unknown): string =>
  typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '')

/** The other way round. A text in double quotes is a JSON text, so that it can be told from a number. */
export function readConditionValue(typed: string): unknown {
  if (/^\s*["[{]/.test(typed)) {
    try {
      return JSON.parse(typed)
    } catch {
      return typed
    }
  }
  if (typed.trim() && Number.isFinite(Number(typed))) return Number(typed)
  return typed === 'true' || typed === 'false' ? typed === 'true' : typed
}

const TaxRuleContextKeys: Readonly<Record<string, string>> = {
  taxpayer_type: 'taxpayerType',
  enterprise_type: 'enterpriseType',
  monthly_sales: 'monthlySales',
  total_assets: 'totalAssets',
  surtax_kind: 'surtaxKind',
  location_type: 'locationType',
}

const sampleValue = ({ operator, value }: TaxRuleCondition): unknown => {
  if (operator === 'in' || operator === 'between') return Array.isArray(value) ? value[0] : undefined
  return operator === 'eq' || operator === 'lte' || operator === 'gte' ? value : undefined
}

/** The company of a sample: on the edge of each condition that takes its own value. */
export const fixtureContextFromConditions = (conditions: readonly TaxRuleCondition[]): Record<string, unknown> =>
  Object.fromEntries(
    conditions
      .filter(({ field }) => field)
      .map((condition) => [TaxRuleContextKeys[condition.field] ?? condition.field, sampleValue(condition)])
      .filter(([, value]) => value !== undefined),
  )
