/*
 * Declares the endpoints for tax rules in force and for claims to the tax rules of special zones,
 * with the shapes of their answers and the labels for screens. A zone claim can be listed,
 * confirmed as a whole, or backed by verifying one fact at a time. Both writes require a note and
 * answer with the claim, so its evaluation comes back along with the change.
 */
import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'
import { Day } from '../inputs.ts'
import { keysOf } from '../options.ts'
import type { TaxRuleCalculation, TaxRuleCondition } from './rules.ts'

/** A rule in force, as the screens explain it. */
export interface TaxPolicy {
  id: string
  rule_key: string
  rule_type: string
  rate_name: string
  rate: number
  calculation: TaxRuleCalculation
  conditions: TaxRuleCondition[]
  description: string | null
  metadata: { items?: string[] }
  policy_reference: string
  policy_url: string
  effective_from: string
  effective_to: string | null
}

export const taxPoliciesApi = {
  /** First what goes first. Without a day, those of today. */
  inForce: endpoint('GET /api/tax-policies', 'member', {
    query: z.object({
      rate_type: z.enum(['vat', 'income_tax', 'surtax']).default('vat'),
      taxpayer_type: z.string().max(40).optional(),
      day: Day.optional(),
    }),
    reply: reply<{ policies: TaxPolicy[] }>(),
  }),
}

/**
 * The keys are the facts that can be told by name; the type and the list below follow from them.
 * The ratio is labelled as a percentage, so its value is a number, where the others read as yes or
 * no.
 */
export const TaxZoneFactLabels = {
  registered_in_zone: '工商登记在功能区内',
  catalog_industry_match: '主营业务属于优惠产业目录',
  main_business_revenue_ratio: '目录主营业务收入占比（%）',
  substantive_operations: '在功能区开展实质性经营',
} as const
export type TaxZoneFactKey = keyof typeof TaxZoneFactLabels
export const TaxZoneFactKeys = keysOf(TaxZoneFactLabels)

export interface TaxZoneClaim {
  zone_code: string
  zone_name: string
  status: 'inferred' | 'confirmed'
  /**
   * The key is plain text here, not TaxZoneFactKey, so a claim may carry a fact that has no label.
   */
  facts: { fact_key: string; value: boolean | number }[]
  evaluation: {
    status: 'eligible' | 'ineligible' | 'disabled' | 'informational' | 'needs_information'
    rate: number | null
    missing_fields: string[]
  }
  authority: { url: string; title: string; reference: string }
}

/**
 * needs_information has no entry and gets its words from the fallback below, as does a status that
 * isn't listed.
 */
const evaluationLabels: Readonly<Record<string, string>> = {
  eligible: '已核验适用',
  ineligible: '当前不适用',
  disabled: '规则待启用',
  informational: '政策提示',
}
export const taxZoneEvaluationLabel = (status: string): string => evaluationLabels[status] ?? '待补充材料'

/**
 * Trimming comes before the length checks, so a note of blanks is refused as empty and outer
 * spaces don't count towards the 1000.
 */
const Note = z.string('请填写资格材料说明').trim().min(1, '请填写资格材料说明').max(1000, '资格材料说明最多1000个字符')

/**
 * When verifying a fact, status may be left out and becomes verified; no other value is accepted.
 */
export const taxZonesApi = {
  list: endpoint('GET /api/workspaces/:workspace_id/tax-zones', 'workspace:viewsettings', {
    reply: reply<{ claims: TaxZoneClaim[] }>(),
  }),
  confirm: endpoint('POST /api/workspaces/:workspace_id/tax-zones/:zone_code/confirm', 'workspace:editsettings', {
    act: ['approve', 'tax_zone'],
    body: z.object({ evidence: z.object({ note: Note, registered_address: z.string().max(500).nullish() }) }),
    reply: reply<TaxZoneClaim>(),
  }),
  verifyFact: endpoint(
    'PUT /api/workspaces/:workspace_id/tax-zones/:zone_code/facts/:fact_key',
    'workspace:editsettings',
    {
      act: ['update', 'tax_zone'],
      body: z.object({
        value: z.union([z.boolean(), z.number()], '请填写资格事实'),
        status: z.literal('verified').default('verified'),
        evidence: z.object({ note: Note }),
      }),
      reply: reply<TaxZoneClaim>(),
    },
  ),
}
