/*
 * Checks and tidies what the rule editor sends before it becomes a version of a rule. Single
 * fields are trimmed, limited and given defaults by their own schemas, with messages meant for the
 * person typing. What depends on several fields is checked on the whole draft: the order of the
 * dates, and each condition against the facts that its rule type offers.
 */
import { z } from 'zod'
import { Day, inOrder, optionalText, requiredText } from '../../inputs.ts'
import { keysOf } from '../../options.ts'
import { Regions } from '../../regions/index.ts'
import { type TaxFact, taxFactsOf, taxOfRule } from '../facts.ts'
import { readFormula } from '../rule-formula.ts'
import { decimalOf, type TaxRuleCondition, type TaxRuleOperator } from '../rules.ts'
import { TaxRuleOperatorLabels, TaxRuleTypeLabels } from './labels.ts'

/** Says whether nothing was typed or something else than a number. */
const numeric = (what: string) =>
  z.number({ error: ({ input }) => ((input ?? '') === '' ? `请填写${what}` : `${what}应为数字`) })

/**
 * An amount passes if rounding to cents changes nothing: 0.1 stays 0.1, but 1.005 becomes 1 and is
 * refused.
 */
const hasTwoDecimals = (amount: number): boolean => Number(amount.toFixed(2)) === amount
const largestAmount = 1e12

const Amount = (what: string) =>
  numeric(what)
    .min(0, `${what}不能小于 0`)
    .max(largestAmount, `${what}过大`)
    .refine(hasTwoDecimals, `${what}最多两位小数`)

const Rate = numeric('税率')
  .min(0, '税率应在 0 到 1 之间，如 0.01 表示 1%')
  .max(1, '税率应在 0 到 1 之间，如 0.01 表示 1%')
  .transform((rate) => Number(decimalOf(rate)))

/**
 * The formula is only read here, not worked out, so a division by zero can't show yet. Whatever
 * the reader throws becomes the message at this field.
 */
const Formula = z
  .string('请填写公式')
  .trim()
  .min(1, '请填写公式')
  .max(200, '公式最多200个字符')
  .superRefine((formula, context) => {
    try {
      readFormula(formula)
    } catch (error) {
      context.addIssue({ code: 'custom', message: (error as Error).message })
    }
  })

/**
 * `type` decides which shape is checked. A formula has no rate of its own, but carries a 0 so that
 * all three shapes have the field.
 */
export const Calculation = z.discriminatedUnion(
  'type',
  [
    z.object({ type: z.literal('percentage'), rate: Rate }),
    z.object({ type: z.literal('fixed'), rate: Amount('金额') }),
    z.object({ type: z.literal('formula'), rate: z.literal(0).default(0), formula: Formula }),
  ],
  '请选择计算类型',
)

export const mostConditions = 20

const operators = keysOf(TaxRuleOperatorLabels)
/**
 * The value stays open here, because what it may be depends on the field and the rule type;
 * `faultInCondition` decides that.
 */
const Condition = z.object({
  field: z.string().trim().min(1, '请填写条件的字段名').max(60),
  operator: z.enum(operators, '请选择条件的比较方式'),
  value: z.unknown(),
})

/** Worked out by the service before a version is approved. */
const Fixture = z.object({
  name: z
    .string()
    .trim()
    .max(100, '样例名称最多100个字符')
    .transform((name) => name || '验证样例'),
  base_amount: Amount('计税基础'),
  context: z.record(z.string(), z.unknown()).default({}),
  expected_amount: numeric('预期结果').min(0, '预期结果不能小于 0').max(largestAmount, '预期结果过大'),
  tolerance: numeric('允许误差')
    .min(0, '允许误差不能小于 0')
    .max(1, '允许误差最多 1 元，否则样例证明不了什么')
    .default(0.005),
})

/**
 * Whatever isn't listed counts as a comparison of size, `between` included, and so would a new
 * operator.
 */
const comparesNumbers = (operator: TaxRuleOperator) => !['eq', 'neq', 'in'].includes(operator)

/**
 * Kinds other than text bear the names that `typeof` gives, so "3" is no value of a number. Text
 * has to be one of the listed values, or just not empty where there is no list.
 */
function isValueOf(fact: TaxFact, value: unknown): boolean {
  if (fact.kind !== 'text') return typeof value === fact.kind
  return typeof value === 'string' && value !== '' && (fact.values?.includes(value) ?? true)
}

/** What keeps a condition from ever being decided; undefined where it can be. */
export function faultInCondition(type: string, { field, operator, value }: TaxRuleCondition): string | undefined {
  const tax = taxOfRule(type)
  const facts = tax ? taxFactsOf(tax) : {}
  // Without the check for own keys, a field called `constructor` would find something that every
  // object inherits.
  const fact = Object.hasOwn(facts, field) ? facts[field] : undefined
  if (!fact) return `条件字段“${field}”不可用，可用的有：${Object.keys(facts).join('、')}`
  if (comparesNumbers(operator) && fact.kind !== 'number') return `条件字段“${field}”不是数字，不能比较大小`
  // A single value is wrapped in a list, so that the checks below serve all operators. An empty
  // list has to be refused first, since `every` would accept it.
  const values = operator === 'in' || operator === 'between' ? value : [value]
  if (!Array.isArray(values) || values.length === 0) return `条件“${field}”的值应为列表，如 [1,2]`
  // Equal ends are allowed: [5,5] passes, [5,1] doesn't.
  if (operator === 'between' && (values.length !== 2 || values[0] > values[1]))
    return `条件“${field}”的范围应为 [最小值,最大值]`
  if (values.every((one) => isValueOf(fact, one))) return undefined
  if (fact.kind !== 'text') return `条件“${field}”的值应为${fact.kind === 'number' ? '数字' : ' true 或 false'}`
  return fact.values ? `条件“${field}”的值应为：${fact.values.join('、')}` : `请填写条件“${field}”的值`
}

const places = Regions.filter(({ code }) => code.split('-')[0] === 'CN').map(({ code }) => code)

/** A whole version of a rule, as the editor sends it. */
export const TaxRuleDraft = z
  .object({
    rule_key: z
      .string('请填写稳定的规则编号')
      .trim()
      .max(100, '规则编号最多100个字符')
      .regex(
        /^[a-z][a-z0-9-]*(\.[a-z0-9][a-z0-9-]*){2,}$/,
        '规则编号应为三段以上的小写英文编号，如 vat.small-scale.rate.1',
      ),
    rule_type: z.enum(keysOf(TaxRuleTypeLabels), '请选择规则类型'),
    name: requiredText('规则名称', 100),
    description: optionalText('描述', 1000).optional(),
    conditions: z.array(Condition).max(mostConditions, `匹配条件最多${mostConditions}个`).default([]),
    calculation: Calculation,
    effective_from: Day,
    effective_to: Day.nullish().transform((day) => day ?? null),
    priority: numeric('优先级')
      .int('优先级应为整数')
      .min(0, '优先级应在 0 到 1000 之间')
      .max(1000, '优先级应在 0 到 1000 之间')
      .default(50),
    jurisdiction: z
      .string()
      .refine((code) => places.includes(code), '适用地区不存在')
      .default('CN'),
    owner_team: z.string().trim().min(1).max(60).default('compliance'),
    authority_title: requiredText('权威依据的文件名称'),
    authority_reference: requiredText('权威依据的文号或条款'),
    authority_url: z
      .url({ protocol: /^https?$/, hostname: /./, error: '官方网页应为 http 或 https 开头的完整网址' })
      .max(1000, '官方网页的网址过长'),
    deterministic_fixtures: z.array(Fixture).min(1, '请填写验证样例').max(20, '验证样例最多20个'),
    change_reason: requiredText('本次创建或变更原因', 1000),
  })
  .refine(({ effective_from: from, effective_to: to }) => inOrder(from, to), {
    path: ['effective_to'],
    message: '失效日期不能早于生效日期',
  })
  .superRefine(({ rule_type, conditions }, context) => {
    conditions.forEach((condition, place) => {
      const message = faultInCondition(rule_type, condition)
      // The path leads to the one condition at fault, by its place in the list.
      if (message) context.addIssue({ code: 'custom', path: ['conditions', place], message })
    })
  })

/**
 * The draft after checking: defaults are filled in, and a missing end date has become null.
 */
export type NewTaxRuleVersion = z.output<typeof TaxRuleDraft>
