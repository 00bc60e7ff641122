/*
 * Turns the texts typed for a rule into the body of a request, and leads errors back to the fields
 * they came from. ruleFormFor builds the body with bodyOf, has TaxRuleDraft check it, and maps
 * each issue through fieldOf. isComplete is a lighter test on the raw texts, which looks only for
 * blanks.
 */
import { z } from 'zod'
import type { RegulationChangeCandidate } from '#domain/legal/regulations/changes.ts'
import { optionsOf } from '#domain/options.ts'
import { TaxRuleDraft } from '#domain/tax/rule-versions/draft.ts'
import {
  fixtureContextFromConditions,
  numberIn,
  readConditionValue,
  TaxRuleTypeLabels,
  withoutNoise,
} from '#domain/tax/rule-versions/labels.ts'

/**
 * The later key wins, so surtax_rate gets this label here and the other types keep theirs.
 */
export const ruleTypes = optionsOf({ ...TaxRuleTypeLabels, surtax_rate: '附加税费' })

/** The rule of a change as it is typed. Numbers stay texts, so that an empty one isn't taken for 0. */
export const newRuleDraft = {
  rule_key: '',
  rule_type: 'vat_rate',
  name: '',
  field: 'category',
  value: 'goods',
  percentage: '',
  effective_from: '',
  effective_to: '',
  authority_title: '',
  authority_reference: '',
  base_amount: '100000',
  change_reason: '',
}
type TypedRuleDraft = typeof newRuleDraft

function bodyOf(typed: TypedRuleDraft, jurisdiction: string) {
  // Undefined means that no number could be read, which is kept apart from a typed 0.
  const percentage = numberIn(typed.percentage)
  const base = numberIn(typed.base_amount)
  const conditions = [
    { field: typed.field.trim(), operator: 'eq' as const, value: readConditionValue(typed.value.trim()) },
  ]
  // A missing rate stays undefined so that the check refuses it; only the sample's sum counts it
  // as 0. An empty effective_to spreads nothing, leaving the key out. For 5.6 on 100000 the rate
  // is 0.056 and the expected amount 5600.
  return {
    rule_key: typed.rule_key.trim(),
    rule_type: typed.rule_type,
    name: typed.name.trim(),
    scope: { jurisdiction },
    conditions,
    calculation: { type: 'percentage', rate: percentage === undefined ? undefined : withoutNoise(percentage / 100) },
    effective_from: typed.effective_from,
    ...(typed.effective_to && { effective_to: typed.effective_to }),
    priority: 50,
    authority_title: typed.authority_title.trim(),
    authority_reference: typed.authority_reference.trim(),
    deterministic_fixtures: [
      {
        name: '来源变更验证样例',
        base_amount: base,
        context: fixtureContextFromConditions(conditions),
        expected_amount: withoutNoise(((base ?? 0) * (percentage ?? 0)) / 100),
      },
    ],
    change_reason: typed.change_reason.trim(),
  }
}

/** Where what is wrong with the rule was typed. */
function fieldOf([first, , third]: PropertyKey[]): string {
  // The path conditions, 0, field leads to field; a fault in the value, the operator or the row as
  // a whole is shown at value.
  if (first === 'conditions') return third === 'field' ? 'field' : 'value'
  if (first === 'calculation') return 'percentage'
  // Other names are the same in the form and in the body, so the first part of the path is the
  // field.
  return first === 'deterministic_fixtures' ? 'base_amount' : String(first)
}

/** Checked like any other rule, with the place and the page that the service will add. */
export const ruleFormFor = ({ jurisdiction, fetched_url: authority_url }: RegulationChangeCandidate) =>
  z.custom<TypedRuleDraft>().transform((typed, context) => {
    const body = bodyOf(typed, jurisdiction)
    // Jurisdiction and page are added for the check alone; the body returned below goes without
    // them.
    const { success, error } = TaxRuleDraft.safeParse({ ...body, jurisdiction, authority_url })
    if (success) return body
    for (const { path, message } of error.issues) context.addIssue({ code: 'custom', path: [fieldOf(path)], message })
    // The issues added above make the parse fail; this value only satisfies the types.
    return z.NEVER
  })

/**
 * The rate isn't listed, so an empty one gets past isComplete and is reported by the schema at its
 * field.
 */
const needed = [
  'rule_key',
  'name',
  'field',
  'value',
  'effective_from',
  'authority_title',
  'authority_reference',
  'change_reason',
] as const
/**
 * Blanks alone count as empty, matching the trimming in bodyOf.
 */
export const isComplete = (typed: TypedRuleDraft): boolean => needed.every((name) => typed[name].trim() !== '')
