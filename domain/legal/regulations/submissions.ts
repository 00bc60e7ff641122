/*
 * Lets members hand in a policy, and lets holders of knowledge:manage list what came in and accept
 * or reject it. The choices of place and category are derived from the shared regions and
 * categories, with an order and some labels of their own. Acceptance checks the place against the
 * same list that is built here.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { keysOf, valuesOf } from '../../options.ts'
import { type Pagination, paged } from '../../pagination.ts'
import { Regions } from '../../regions/index.ts'
import { ComplianceCategories } from '../questions/catalogues.ts'
import { PolicyLead } from '../questions/policy-link.ts'

/**
 * The keys also make up the status type and the values that the review list can be filtered by, so
 * a status added here reaches both.
 */
export const PolicySubmissionStatusLabels = {
  pending: '待审核',
  suspected_duplicate: '疑似重复',
  accepted: '已收录',
  duplicate: '重复',
  rejected: '已驳回',
} as const
export type PolicySubmissionStatus = keyof typeof PolicySubmissionStatusLabels

export interface PolicyTicket {
  id: string
  status: PolicySubmissionStatus
}

export const policySubmissionsApi = {
  submit: endpoint('POST /api/policy-submissions', 'member', {
    // The ticket itself says who proposed it.
    isLogged: false,
    body: PolicyLead,
    reply: reply<{ ticket: PolicyTicket }>(),
  }),
}

/**
 * Adds the submitter's email and the review note to the ticket, and only endpoints that need
 * knowledge:manage reply with it.
 */
export interface PolicySubmission extends PolicyTicket {
  url: string
  submitted_title: string | null
  note: string | null
  submitter_email: string
  dedup_match: { title: string; similarity: number }[]
  review_note: string | null
  created_at: string
}

/** The places most asked for, before all others. */
const usualPlaces = ['CN', 'CN-ZJ', 'CN-ZJ-HZ', 'CN-JS', 'CN-GD', 'CN-SH', 'CN-BJ']
/**
 * One entry for each code: where a code occurs twice in Regions, the Map keeps the first position
 * but the last label.
 */
const places = [...new Map(Regions.map(({ code, label }) => [code, { value: code, label }])).values()]
const shortLabels: Readonly<Record<string, string>> = { 'CN-ZJ-HZ': '杭州市' }

/**
 * Walking usualPlaces first gives its order instead of that of Regions. A code that Regions lacks
 * yields nothing, not an empty option.
 */
export const PolicyJurisdictionPresets = usualPlaces.flatMap((code) =>
  places
    .filter(({ value }) => value === code)
    .map(({ value, label }) => ({ value, label: shortLabels[value] ?? label })),
)
/**
 * Presets come first, then the remaining codes that start with CN; leaving out the usual ones
 * keeps a place from appearing twice.
 */
export const PolicyJurisdictions = [
  ...PolicyJurisdictionPresets,
  ...places.filter(({ value }) => value.startsWith('CN') && !usualPlaces.includes(value)),
]

/**
 * A category is offered only if it is named here, so a new one in ComplianceCategories has to be
 * added to this list too.
 */
const categoryOrder = ['talent', 'tax', 'labor', 'license', 'accounting', 'contract', 'corporate', 'other']
export const PolicyCategoryOptions = categoryOrder.flatMap((code) =>
  ComplianceCategories.filter(({ value }) => value === code).map(({ value, policyLabel }) => ({
    value,
    label: policyLabel,
  })),
)

/**
 * The name is trimmed before its length is counted. A missing place becomes CN, while categories
 * have no default and need at least one.
 */
export const PolicyAcceptance = z.object({
  name: z.string().trim().max(300, '政策名称最多300个字符').optional(),
  jurisdiction: z
    .string()
    .refine((code) => PolicyJurisdictions.some(({ value }) => value === code), '请选择有效的辖区')
    .default('CN'),
  categories: z
    .array(z.enum(valuesOf(ComplianceCategories), '请选择有效的分类'))
    .min(1, '请选择分类')
    .max(8),
  confirmSuspectedDuplicate: z.boolean().default(false),
})
export type PolicyAcceptance = z.output<typeof PolicyAcceptance>

export const policyReviewApi = {
  list: endpoint('GET /api/admin/policy-submissions', 'knowledge:manage', {
    query: z.object({ ...paged(), status: z.enum(keysOf(PolicySubmissionStatusLabels)).optional() }),
    reply: reply<{ tickets: PolicySubmission[]; total: number; pagination: Pagination }>(),
  }),
  accept: endpoint('POST /api/admin/policy-submissions/:id/accept', 'knowledge:manage', {
    act: ['approve', 'policy_submission'],
    body: PolicyAcceptance,
    reply: reply<{ status: PolicySubmissionStatus }>(),
  }),
  reject: endpoint('POST /api/admin/policy-submissions/:id/reject', 'knowledge:manage', {
    act: ['reject', 'policy_submission'],
    body: z.object({ note: z.string().trim().max(2000, '驳回原因最多2000个字符').optional() }),
    reply: reply<{ status: PolicySubmissionStatus }>(),
  }),
}
