import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { keysOf } from '../../options.ts'
import type { TaxRuleCalculation, TaxRuleCondition, TaxRuleFixture, TaxRuleStatus } from '../rules.ts'
import { TaxRuleDraft } from './draft.ts'
import { TaxRuleTypeLabels } from './labels.ts'

interface VersionFields {
  version_number: number
  status: TaxRuleStatus
  conditions: TaxRuleCondition[]
  calculation: TaxRuleCalculation
  effective_from: string
  effective_to: string | null
  authority_title: string
  authority_reference: string
  authority_url: string
  change_reason: string
}

/** A rule as its newest version has it. */
export interface TaxRule extends VersionFields {
  id: string
  rule_key: string
  rule_type: string
  name: string
  description: string | null
  priority: number
  jurisdiction: string
  owner_team: string
  scope: { jurisdiction: string }
  deterministic_fixtures: TaxRuleFixture[]
  /** A version of it holds today. */
  is_active: boolean
  /** How that one calculates. */
  calculation_in_force: TaxRuleCalculation | null
  /** Other rules that can hold for the same company on the same day, by name. */
  preceded_by: string[]
  followed_by: string[]
  retired_at: string | null
}

export interface TaxRuleVersion extends VersionFields {
  id: string
  created_at: string
  selection_end_date: string | null
  fixtures_passed_at: string | null
  published_at: string | null
  superseded_at: string | null
  superseded_by_actor: string | null
}

export interface PublishedTaxRule extends TaxRule {
  /** Published entries of the knowledge base that still name figures of the law as it was: "1%". */
  outdated: { figures: string[]; entries: { id: string; question: string }[] }
}

/** The version that the operator has looked at: a newer one isn't taken along unseen. */
const seen = { version_number: z.number('请刷新后重试').int() }
const Seen = z.object(seen)

export const taxRulesApi = {
  list: endpoint('GET /api/admin/tax-rules', 'rules:read', {
    query: z.object({
      rule_type: z.enum(keysOf(TaxRuleTypeLabels)).optional(),
      is_active: z.enum(['true', 'false']).optional(),
    }),
    reply: reply<TaxRule[]>(),
  }),
  one: endpoint('GET /api/admin/tax-rules/:id', 'rules:read', { reply: reply<TaxRule>() }),
  versions: endpoint('GET /api/admin/tax-rules/:id/versions', 'rules:read', { reply: reply<TaxRuleVersion[]>() }),
  create: endpoint('POST /api/admin/tax-rules', 'rules:manage', {
    act: ['create', 'tax_rule'],
    body: TaxRuleDraft,
    reply: reply<TaxRule>(),
  }),
  update: endpoint('PUT /api/admin/tax-rules/:id', 'rules:manage', {
    act: ['update', 'tax_rule'],
    body: TaxRuleDraft.safeExtend({ version_number: seen.version_number.optional() }),
    reply: reply<TaxRule>(),
  }),
  retire: endpoint('DELETE /api/admin/tax-rules/:id', 'rules:manage', {
    act: ['retire', 'tax_rule'],
    reply: reply<{ id: string }>(),
  }),
  submitReview: endpoint('POST /api/admin/tax-rules/:id/submit-review', 'rules:manage', {
    act: ['submit_review', 'tax_rule'],
    body: Seen,
    reply: reply<TaxRule>(),
  }),
  approve: endpoint('POST /api/admin/tax-rules/:id/approve', 'rules:manage', {
    act: ['approve', 'tax_rule'],
    body: Seen,
    reply: reply<TaxRule>(),
  }),
  publish: endpoint('POST /api/admin/tax-rules/:id/publish', 'rules:manage', {
    act: ['publish', 'tax_rule'],
    body: Seen,
    reply: reply<PublishedTaxRule>(),
  }),
}
