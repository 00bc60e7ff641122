import { z } from 'zod'
import type { Day as DayText } from '../../dates.ts'
import { Day, optionalText, requiredText } from '../../inputs.ts'
import { keysOf } from '../../options.ts'
import type { Applicability, KnowledgeStatus } from '../questions/knowledge.ts'
import { ApplicabilityFacets, KnowledgeCategoryLabels, type RetrievalExclusionReason } from './labels.ts'

/** An entry of the knowledge base, as those who look after it see it. */
export interface ComplianceKbItem {
  id: string
  /** Counts the texts that it has had: who decides on it names the one that he has read. */
  version: number
  category: string
  question: string
  answer: string
  legal_basis: string | null
  tags: string[]
  sort_order: number
  authority_reference: string | null
  effective_date: DayText | null
  last_reviewed_at: DayText | null
  jurisdiction: string | null
  applicability: Applicability
  review_status: KnowledgeStatus
  is_published: boolean
  vectorization_status: string | null
  is_vectorized: boolean
  /** Why it may not serve answers; null where it may. */
  retrieval_exclusion_reason: RetrievalExclusionReason | null
  reviewed_by_actor: string | null
  published_by_actor: string | null
  legacy_governance_status: string | null
  legacy_superseded_by: { question: string; authority_reference: string | null } | null
  legacy_evidence_candidates: { documentId: string; title: string; canonicalUrl: string }[]
}

const OptionalDay = Day.or(z.literal('')).nullable()
const dayOrNone = OptionalDay.transform((day) => day || null)

/** An emptied field is none; anything else has to open in a browser. */
const WebAddress = (what: string) =>
  z
    .union([
      z.literal(''),
      z.url({ protocol: /^https?$/, hostname: /./, error: `${what}应为 http 或 https 开头的完整网址` }),
    ])
    .nullable()
    .transform((address) => address || null)

const facet = (name: keyof typeof ApplicabilityFacets) => {
  const { label, values } = ApplicabilityFacets[name]
  return z
    .array(z.enum(keysOf<string>(values), `请选择有效的${label}`))
    .max(5)
    .optional()
}

export const KnowledgeDraft = z.object({
  category: z.enum(keysOf(KnowledgeCategoryLabels), '请选择分类'),
  question: requiredText('问题', 500),
  answer: requiredText('答案', 20_000),
  legal_basis: optionalText('法律依据', 500),
  tags: z.array(z.string().trim().min(1).max(40, '每个标签最多40个字符')).max(30, '标签最多30个'),
  sort_order: z
    .number('请填写排序权重')
    .int('排序权重应为整数')
    .min(0, '排序权重应在 0 到 100000 之间')
    .max(100_000, '排序权重应在 0 到 100000 之间'),
  authority_reference: z
    .string()
    .trim()
    .max(1000, '权威来源链接最多1000个字符')
    .nullable()
    .pipe(WebAddress('权威来源链接')),
  effective_date: dayOrNone,
  last_reviewed_at: dayOrNone,
  jurisdiction: optionalText('适用地区', 100),
  applicability: z.object({
    taxpayer_type: facet('taxpayer_type'),
    entity_type: facet('entity_type'),
    accounting_standard: facet('accounting_standard'),
    tax_filing_period: facet('tax_filing_period'),
  }),
})
export type KnowledgeDraft = z.output<typeof KnowledgeDraft>

/** What may be left out of a new entry. */
export const NewKnowledgeEntry = KnowledgeDraft.partial().required({ category: true, question: true, answer: true })
export type NewKnowledgeEntry = z.output<typeof NewKnowledgeEntry>
