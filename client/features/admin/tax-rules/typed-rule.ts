/*
 * Turns a tax rule into the text fields of the editor and back into a checked draft. newRule and
 * typedRuleOf give the starting values; on saving, firstMissing looks for blank fields that must
 * be filled in, and then RuleForm runs draftOf and checks its result against TaxRuleDraft. Faults
 * come back with the path of the field they belong to, so that the form can show them in place.
 */
import { z } from 'zod'
import type { Day } from '#domain/dates.ts'
import type { TaxRule } from '#domain/tax/rule-versions/api.ts'
import { faultInCondition, TaxRuleDraft } from '#domain/tax/rule-versions/draft.ts'
import {
  conditionValueText,
  fixtureContextFromConditions,
  numberIn,
  readConditionValue,
} from '#domain/tax/rule-versions/labels.ts'
import type { TaxRuleCalculation, TaxRuleOperator } from '#domain/tax/rules.ts'

export interface TypedCondition {
  field: string
  operator: TaxRuleOperator
  /**
   * The value as typed, read by readConditionValue only when the draft is made: 100000 becomes a
   * number, "small_scale" in quotation marks a string.
   */
  value: string
}

/** A version as it stands in the editor: numbers as typed, so that an empty one isn't taken for 0. */
export interface TypedRule {
  rule_key: string
  rule_type: string
  name: string
  description: string
  conditions: TypedCondition[]
  /**
   * Rate and formula are both kept whatever the type; draftOf picks the one that counts.
   */
  calculation: { type: TaxRuleCalculation['type']; rate: string; formula: string }
  effective_from: string
  /**
   * Empty means no end date and is sent as null.
   */
  effective_to: string
  priority: string
  jurisdiction: string
  owner_team: string
  authority_title: string
  authority_reference: string
  authority_url: string
  deterministic_fixtures: [{ name: string; base_amount: string; expected_amount: string; tolerance: string }]
  change_reason: string
}

/**
 * The first day is left out because it depends on today. Rate and expected result start empty, so
 * they must be typed before a draft passes.
 */
const TaxRuleFormDefaults: Omit<TypedRule, 'effective_from'> = {
  rule_key: '',
  rule_type: 'vat_rate',
  name: '',
  description: '',
  conditions: [],
  calculation: { type: 'percentage', rate: '', formula: '' },
  effective_to: '',
  priority: '50',
  jurisdiction: 'CN',
  owner_team: 'compliance',
  authority_title: '',
  authority_reference: '',
  authority_url: '',
  deterministic_fixtures: [{ name: '边界验证样例', base_amount: '100000', expected_amount: '', tolerance: '0.005' }],
  change_reason: '',
}

export const newRule = (today: Day): TypedRule => ({ ...TaxRuleFormDefaults, effective_from: today })

/**
 * The start values are spread first and then overwritten. The reason for the change is
 * deliberately not taken from the rule, so it stays empty and has to be given anew.
 */
export function typedRuleOf(rule: TaxRule, today: Day): TypedRule {
  const { calculation, deterministic_fixtures: fixtures } = rule
  const start = newRule(today)
  // If the rule has no sample, the default one from the start values remains.
  const [sample] = fixtures
  return {
    ...start,
    rule_key: rule.rule_key,
    rule_type: rule.rule_type,
    name: rule.name,
    description: rule.description ?? '',
    conditions: rule.conditions.map((condition) => ({ ...condition, value: conditionValueText(condition.value) })),
    calculation: {
      type: calculation.type,
      rate: calculation.type === 'formula' ? '' : String(calculation.rate),
      formula: calculation.formula ?? '',
    },
    effective_from: rule.effective_from,
    effective_to: rule.effective_to ?? '',
    priority: String(rule.priority),
    jurisdiction: rule.jurisdiction,
    owner_team: rule.owner_team,
    authority_title: rule.authority_title,
    authority_reference: rule.authority_reference,
    authority_url: rule.authority_url,
    ...(sample && {
      deterministic_fixtures: [
        {
          name: sample.name,
          base_amount: String(sample.base_amount),
          expected_amount: String(sample.expected_amount),
          tolerance: String(sample.tolerance),
        },
      ],
    }),
  }
}

function draftOf({ conditions: typedConditions, calculation, deterministic_fixtures, ...typed }: TypedRule) {
  const { type, rate, formula } = calculation
  // A row whose field is blank is dropped, whatever its value says, so places here may differ from
  // rows in the form.
  const conditions = typedConditions
    .filter(({ field }) => field.trim())
    .map(({ field, operator, value }) => ({ field: field.trim(), operator, value: readConditionValue(value) }))
  // The sample's context is built from the conditions, so it follows them on each save. For a
  // formula the rate is set to 0 and what was typed as a rate is ignored.
  return {
    ...typed,
    effective_to: typed.effective_to || null,
    priority: numberIn(typed.priority),
    conditions,
    calculation: type === 'formula' ? { type, rate: 0, formula } : { type, rate: numberIn(rate) },
    deterministic_fixtures: deterministic_fixtures.map((sample) => ({
      name: sample.name,
      base_amount: numberIn(sample.base_amount),
      context: fixtureContextFromConditions(conditions),
      expected_amount: numberIn(sample.expected_amount),
      tolerance: numberIn(sample.tolerance) ?? null,
    })),
  }
}

/**
 * The custom schema has no check of its own; all the checking is done in the transform, which
 * needs the typed form to trace a fault back to its row.
 */
export const RuleForm = z.custom<TypedRule>().transform((typed, context) => {
  const draft = draftOf(typed)
  const { success, data, error } = TaxRuleDraft.safeParse(draft)
  if (success) return data
  const report = (path: PropertyKey[], message: string) => context.addIssue({ code: 'custom', path, message })
  // Issues with conditions are skipped here, as the loop below reports them with the right row.
  for (const { path, message } of error.issues) if (path[0] !== 'conditions') report(path, message)
  // The draft looks at its conditions last; here all that is wrong is said at once, at the row where it was typed.
  const rows = typed.conditions.flatMap(({ field }, row) => (field.trim() ? [row] : []))
  // With rows 0 and 2 filled in, rows is [0, 2], so a fault at place 1 of the draft is reported at
  // row 2.
  draft.conditions.forEach((condition, place) => {
    const message = faultInCondition(typed.rule_type, condition)
    if (message) report(['conditions', rows[place] ?? place], message)
  })
  // Only satisfies the return type; it is the issues added above that make the parse fail.
  return z.NEVER
})

/**
 * The order is that in which the fields are asked for, one at a time. Text made up of spaces
 * counts as missing.
 */
const required = [
  ['name', '请填写规则名称'],
  ['rule_key', '请填写稳定的规则编号'],
  ['authority_title', '请完整填写权威依据'],
  ['authority_reference', '请完整填写权威依据'],
  ['authority_url', '请完整填写权威依据'],
  ['change_reason', '请填写本次创建或变更原因'],
] as const

/** The first thing without which a rule can't be traced. */
export const firstMissing = (typed: TypedRule) => required.find(([name]) => !typed[name].trim())
