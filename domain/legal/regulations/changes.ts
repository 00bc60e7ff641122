/*
 * Describes texts newly found on official pages and the admin endpoints that list them, turn them
 * into knowledge entries or tax rules, or dismiss them. A candidate carries fields of the entry
 * and of the rule beside its own, and the entry's four status fields are folded into one label for
 * display. Listing needs knowledge:read, while whatever changes a candidate needs
 * knowledge:manage.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { type Pagination, paged } from '../../pagination.ts'
import { type ComplianceKbItem, KnowledgeDraft } from '../knowledge/entry.ts'
import {
  DraftCategoryLabels,
  type KnowledgeCategory,
  type RetrievalExclusionReason,
  retrievalExclusionLabel,
} from '../knowledge/labels.ts'

export type ChangeStatus = 'pending_review' | 'converted' | 'dismissed'

/** A text that an official page didn't have before, and what has become of it. */
export interface RegulationChangeCandidate {
  id: string
  status: ChangeStatus
  title: string
  source_name: string
  source_slug: string
  jurisdiction: string
  coverage_categories: string[]
  fetched_url: string
  status_code: number
  captured_at: string
  content_hash: string
  /** What has changed, with its surroundings; of a first text, its beginning. */
  body_preview: string
  previous_body_preview: string | null
  diff_added_lines: number
  diff_removed_lines: number
  suggested_question: string
  suggested_answer: string
  compliance_kb_item_id: string | null
  kb_question: string | null
  kb_review_status: string | null
  kb_is_published: boolean
  kb_is_vectorized: boolean
  /** Why the entry serves no answers. */
  kb_exclusion_reason: RetrievalExclusionReason | null
  converted_at: string | null
  executable_rule_version_id: string | null
  executable_rule_key: string | null
  executable_rule_name: string | null
  executable_rule_version_number: number | null
  executable_rule_status: string | null
  rule_converted_at: string | null
}

type HandedOff = Pick<
  RegulationChangeCandidate,
  'kb_review_status' | 'kb_is_published' | 'kb_is_vectorized' | 'kb_exclusion_reason'
>

/**
 * The first match wins, so the order of the checks matters. Archived and expired come before the
 * flags, because an archived entry may still be marked as published and indexed. An exclusion
 * reason counts only for a published entry: one that is reviewed, unpublished and excluded as
 * 'not_published' falls through to 已审核，待发布. Any other unpublished status, null included, ends as
 * 草稿待审.
 */
export function handoffKnowledgeStatusLabel(change: HandedOff): string {
  if (change.kb_review_status === 'archived') return '历史版本'
  if (change.kb_review_status === 'expired') return '已失效'
  if (change.kb_is_published && change.kb_exclusion_reason)
    return `已发布，${retrievalExclusionLabel(change.kb_exclusion_reason)}`
  if (change.kb_is_published) return change.kb_is_vectorized ? '已发布，可用于问答' : '已发布，正在建立检索索引'
  return change.kb_review_status === 'reviewed' ? '已审核，待发布' : '草稿待审'
}

/**
 * Object.hasOwn keeps inherited names out: with the in operator, a code such as 'toString' would
 * pass as a category.
 */
const isDraftCategory = (code: string): code is KnowledgeCategory => Object.hasOwn(DraftCategoryLabels, code)

/** The first subject of the source that entries are sorted by. */
export const draftCategoryOf = (covered: readonly string[]): KnowledgeCategory =>
  covered.find(isDraftCategory) ?? 'other'

/**
 * These six fields keep the checks of KnowledgeDraft, so a change made there holds here too. The
 * superseded entry may be left out, but an empty string is refused, as it is no UUID.
 */
export const KnowledgeFromChange = KnowledgeDraft.pick({
  category: true,
  question: true,
  answer: true,
  legal_basis: true,
  effective_date: true,
  tags: true,
}).extend({ supersedes_kb_item_id: z.uuid('请重新选择要替代的版本').optional() })
export type KnowledgeFromChange = z.output<typeof KnowledgeFromChange>

/**
 * Without a status the list shows pending_review, and it refuses 'dismissed' although ChangeStatus
 * has it. The body of proposeRule is loose: only rule_key is checked here, and other fields pass
 * through as they came.
 */
export const regulationChangesApi = {
  list: endpoint('GET /api/admin/regulation-sources/candidates', 'knowledge:read', {
    query: z.object({ status: z.enum(['pending_review', 'converted']).default('pending_review'), ...paged(10) }),
    reply: reply<{ candidates: RegulationChangeCandidate[]; total: number; pagination: Pagination }>(),
  }),
  convert: endpoint('POST /api/admin/regulation-sources/candidates/:id/convert', 'knowledge:manage', {
    act: ['create', 'knowledge_item'],
    body: KnowledgeFromChange,
    reply: reply<{ item: ComplianceKbItem }>(),
  }),
  dismiss: endpoint('POST /api/admin/regulation-sources/candidates/:id/dismiss', 'knowledge:manage', {
    act: ['reject', 'regulation_change'],
    reply: reply<{ candidate: { id: string; status: ChangeStatus } }>(),
  }),
  /** Also needs the code for tax rules. The draft's place and official page are those of the change. */
  proposeRule: endpoint('POST /api/admin/regulation-sources/candidates/:id/propose-rule', 'knowledge:manage', {
    act: ['create', 'tax_rule'],
    body: z.looseObject({ rule_key: z.string('请填写规则编号') }),
    reply: reply<{ rule: { id: string; version_number: number } }>(),
  }),
}
