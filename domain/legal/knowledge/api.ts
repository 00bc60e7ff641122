/*
 * Declares the admin endpoints for knowledge entries, each with its permission and its reply, and
 * checks what comes in against schemas. Listing needs knowledge:read, the other calls
 * knowledge:manage. The filters take their permitted codes from the label tables, so a status
 * added there is accepted here too. Publishing has a call of its own: an update accepts
 * is_published only as false.
 */
import { z } from 'zod'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import { keysOf, valuesOf } from '../../options.ts'
import { type Pagination, paged } from '../../pagination.ts'
import { type ComplianceKbItem, KnowledgeDraft, NewKnowledgeEntry } from './entry.ts'
import { KnowledgeQueueLabels, KnowledgeStatusLabels, LegacyGovernance } from './labels.ts'

export interface KnowledgeListPage {
  items: ComplianceKbItem[]
  total: number
  pagination: Pagination
}

/** Of an entry that somebody has changed since, nothing is decided unseen. */
const Seen = z.object({ version: z.number().int().optional() })

/**
 * legacy_status is read with valuesOf because LegacyGovernance is an array of options, while the
 * other filters use keysOf on records keyed by code. The version may be left out of update, review
 * and publish, and the last two may come with no body at all, so whoever handles them has to cope
 * with a missing version.
 */
export const complianceKbApi = {
  list: endpoint('GET /api/admin/compliance-kb', 'knowledge:read', {
    query: z.object({
      category: z.string().max(40).optional(),
      q: z.string().max(200, '搜索内容最多200个字符').optional(),
      review_status: z.enum(keysOf(KnowledgeStatusLabels)).optional(),
      legacy_status: z.enum(valuesOf(LegacyGovernance)).optional(),
      queue: z.enum(keysOf(KnowledgeQueueLabels)).optional(),
      ...paged(),
    }),
    reply: reply<KnowledgeListPage>(),
  }),
  create: endpoint('POST /api/admin/compliance-kb', 'knowledge:manage', {
    act: ['create', 'knowledge_item'],
    body: NewKnowledgeEntry,
    reply: reply<ComplianceKbItem>(),
  }),
  /** Fields that are left out stay. Any change but a mere withdrawal ends the review. */
  update: endpoint('PUT /api/admin/compliance-kb/:id', 'knowledge:manage', {
    act: ['update', 'knowledge_item'],
    largestBody: longBody,
    body: KnowledgeDraft.partial().extend({
      ...Seen.shape,
      is_published: z.literal(false, '请使用“发布”，发布前需要审核').optional(),
    }),
    reply: reply<ComplianceKbItem>(),
  }),
  review: endpoint('POST /api/admin/compliance-kb/:id/review', 'knowledge:manage', {
    act: ['approve', 'knowledge_item'],
    body: Seen.optional(),
    reply: reply<ComplianceKbItem>(),
  }),
  publish: endpoint('POST /api/admin/compliance-kb/:id/publish', 'knowledge:manage', {
    act: ['publish', 'knowledge_item'],
    body: Seen.optional(),
    reply: reply<ComplianceKbItem>(),
  }),
  vectorize: endpoint('POST /api/admin/compliance-kb/:id/vectorize', 'knowledge:manage', {
    isLogged: false,
    reply: reply<{ queued: true }>(),
  }),
  remove: endpoint('DELETE /api/admin/compliance-kb/:id', 'knowledge:manage', {
    act: ['delete', 'knowledge_item'],
    reply: reply<{ id: string }>(),
  }),
}
