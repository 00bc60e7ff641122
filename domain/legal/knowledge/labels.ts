/*
 * Holds the Chinese wording for knowledge entries, together with the codes that it belongs to.
 * Category labels are drawn from the shared catalogue; the other tables are written out here, and
 * schemas elsewhere take their permitted values from them. Types derived from the tables keep code
 * and wording in step. The label functions take codes that may be null or unknown and fall back to
 * a general phrase, the code itself or an empty string.
 */
import { labelOf, type Option } from '../../options.ts'
import { ComplianceCategories, type ComplianceCategory } from '../questions/catalogues.ts'
import type { CompanyKind, KnowledgeStatus } from '../questions/knowledge.ts'

/** What entries are sorted by. Policies for talents have no entries of their own. */
export type KnowledgeCategory = Exclude<ComplianceCategory, 'talent'>

/**
 * Taken from the catalogue itself, so that the check for 'draftLabel' can narrow to the entries
 * that have one.
 */
type Category = (typeof ComplianceCategories)[number]

/**
 * The given order becomes the order of the keys, and so of what is listed from them. A code that
 * the catalogue lacks yields no key, yet the cast promises one for each KnowledgeCategory: a new
 * category has to be added to both calls by hand.
 */
const labelsIn = (order: readonly KnowledgeCategory[], labelIn: (category: Category) => string) =>
  Object.fromEntries(
    order.flatMap((code) =>
      ComplianceCategories.filter(({ value }) => value === code).map((category) => [code, labelIn(category)]),
    ),
  ) as Record<KnowledgeCategory, string>

export const KnowledgeCategoryLabels = labelsIn(
  ['labor', 'tax', 'license', 'accounting', 'contract', 'corporate', 'other'],
  ({ label }) => label,
)

/** As they are offered for what official sources bring. */
export const DraftCategoryLabels = labelsIn(
  ['tax', 'labor', 'license', 'accounting', 'contract', 'corporate', 'other'],
  (category) => ('draftLabel' in category ? category.draftLabel : category.label),
)

/**
 * The satisfies clause demands a facet for each key of CompanyKind, while as const keeps the codes
 * literal. The draft schema builds its enums from the keys of values and its messages from label.
 */
export const ApplicabilityFacets = {
  taxpayer_type: {
    label: '纳税人类型',
    values: { general: '一般纳税人', small_scale: '小规模纳税人', individual: '个人纳税人' },
  },
  entity_type: {
    label: '企业形式',
    values: { enterprise: '法人企业', individual_business: '个体工商户', freelancer: '自由职业者' },
  },
  accounting_standard: {
    label: '会计准则',
    values: { small_business: '小企业会计准则', enterprise: '企业会计准则' },
  },
  tax_filing_period: { label: '申报周期', values: { monthly: '按月申报', quarterly: '按季申报' } },
} as const satisfies Record<keyof CompanyKind, { label: string; values: Readonly<Record<string, string>> }>

export const KnowledgeStatusLabels = {
  legacy_unreviewed: '历史待复核',
  draft: '草稿',
  reviewed: '已审核',
  expired: '已过期',
  archived: '已归档',
} as const satisfies Record<KnowledgeStatus, string>

/**
 * A key that begins with review_status: carries the status after the colon. There is none for
 * reviewed; what can still exclude such an entry is named by the other keys.
 */
const exclusions = {
  'review_status:legacy_unreviewed': '历史内容待复核，不用于问答',
  'review_status:expired': '已失效，不用于问答',
  'review_status:archived': '历史版本，不用于问答',
  'review_status:draft': '尚未发布，不用于问答',
  not_published: '尚未发布，不用于问答',
  missing_legal_basis: '缺少法律依据，不用于问答',
  missing_authority_reference: '缺少权威来源，不用于问答',
  missing_effective_date: '缺少生效日期，不用于问答',
  not_yet_effective: '尚未生效，不用于问答',
  missing_review_date: '缺少复核日期，不用于问答',
  review_date_in_future: '复核日期异常，不用于问答',
  review_overdue: '复核已逾期，不用于问答',
  missing_jurisdiction: '缺少适用地区，不用于问答',
} as const

/** Why an entry may not serve answers. An unknown place is none that anybody could ask from. */
export type RetrievalExclusionReason = keyof typeof exclusions | 'unknown_jurisdiction'

/**
 * No reason gives an empty string. A reason without wording, such as unknown_jurisdiction, gets
 * the general phrase. Object.hasOwn keeps a word like toString from being found on the prototype.
 */
export const retrievalExclusionLabel = (reason: string | null | undefined): string =>
  reason ? (Object.hasOwn(exclusions, reason) ? labelOf(exclusions, reason) : '治理信息不完整，不用于问答') : ''

/** How far the search for evidence is on entries from before there were reviews; the filter says it shorter. */
export const LegacyGovernance = [
  { value: 'pending_evidence', label: '待补官方原文', text: '待补充官方原文' },
  { value: 'candidate_matched', label: '已匹配待复核', text: '已匹配官方原文（待复核）' },
  { value: 'ambiguous', label: '多个原文待消歧', text: '匹配到多个原文（需消歧）' },
  { value: 'ready_for_review', label: '证据齐全待审核', text: '证据齐全（待审核）' },
  { value: 'expired', label: '已失效', text: '治理结论：已失效' },
  { value: 'superseded', label: '已被替代', text: '治理结论：已被替代' },
  { value: 'unsupported', label: '无法核验', text: '治理结论：无法核验' },
  { value: 'archived', label: '已归档', text: '治理结论：已归档' },
] as const satisfies readonly (Option & { text: string })[]

/**
 * Returns the longer text, not label: expired becomes 治理结论：已失效.
 */
export const legacyGovernanceLabel = (status: string | null | undefined): string =>
  LegacyGovernance.find(({ value }) => value === status)?.text ?? ''

export const KnowledgeQueueLabels = {
  unvectorized: '未建立检索索引',
  vectorization_failed: '检索索引失败',
  missing_source: '缺少来源',
  overdue_review: '复核逾期',
  unpublished: '未发布',
} as const
export type KnowledgeQueue = keyof typeof KnowledgeQueueLabels

const indexWork = { queued: '检索索引排队中', processing: '正在建立检索索引', failed: '检索索引失败' } as const

interface Indexed {
  vectorization_status?: string | null
  is_vectorized: boolean
}

/**
 * Work on the index comes before the flag: an entry with status processing reads as being indexed
 * even while is_vectorized is true. With any other status, or none, the flag alone decides.
 */
export function indexStatusLabel({ vectorization_status: status, is_vectorized: isReady }: Indexed): string {
  if (status && Object.hasOwn(indexWork, status)) return labelOf(indexWork, status)
  return isReady ? '检索索引可用' : '尚未建立检索索引'
}

/**
 * Only the prefix counts, so user:42 is shown as 管理员账号 without its id. An actor with neither
 * prefix is shown as it stands.
 */
export function governanceActorLabel(actor: string | null | undefined): string {
  if (actor?.startsWith('user:')) return '管理员账号'
  return actor?.startsWith('release:') ? '受控发布流程' : (actor ?? '')
}
