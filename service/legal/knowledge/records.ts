/*
 * Reads knowledge entries for the admin pages, one at a time or as a filtered page. Both ways go
 * through the same select, which adds to each row why it is kept from answers, whether its index
 * can be used and which entry replaced it; toRecord then turns that into the payload. The database
 * works out reason and readiness, so lists can filter by them as well.
 */
import { and, asc, desc, eq, getTableColumns, isNull, or, type SQL, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { z } from 'zod'
import { accountingDay } from '#domain/dates.ts'
import type { complianceKbApi, KnowledgeListPage } from '#domain/legal/knowledge/api.ts'
import { type ComplianceKbItem, KnowledgeDraft } from '#domain/legal/knowledge/entry.ts'
import type { KnowledgeQueue, RetrievalExclusionReason } from '#domain/legal/knowledge/labels.ts'
import type { ComplianceCategory } from '#domain/legal/questions/catalogues.ts'
import { offsetOf, paginationOf } from '#domain/pagination.ts'
import type { Db } from '../../core/database/database.ts'
import { contains } from '../../core/database/matching.ts'
import { fields, fieldsOf } from '../../core/fields.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import type { Settings } from '../../core/settings.ts'
import { exclusionReason } from '../questions/exclusion.ts'
import { isFindable } from '../questions/indexing.ts'
import { type KnowledgeRow, knowledgeItems } from '../questions/tables.ts'
import { wordsOf } from '../questions/words.ts'

export interface Looking {
  settings: Settings
  now: Date
}

/**
 * A stored row with what is worked out at reading time. The reason depends on the day, so it can
 * change without anybody touching the entry.
 */
interface Governed extends KnowledgeRow {
  reason: RetrievalExclusionReason | null
  isReady: boolean
  successor: { question: string; authorityReference: string | null } | null
}

/**
 * Also used for writing in entries.ts, so the editable fields are mapped between payload and
 * columns in one place.
 */
export const draftFields = fieldsOf(KnowledgeDraft)
const stateFields = fields(
  'id version review_status is_published vectorization_status reviewed_by_actor published_by_actor',
  'legacy_governance_status legacy_evidence_candidates',
)

/**
 * What goes out as legacy_superseded_by is the successor's question and source, not the id that
 * the column holds.
 */
const toRecord = (row: Governed): ComplianceKbItem => ({
  ...stateFields.toPayload(row),
  ...draftFields.toPayload(row),
  is_vectorized: row.isReady,
  retrieval_exclusion_reason: row.reason,
  legacy_superseded_by: row.successor && {
    question: row.successor.question,
    authority_reference: row.successor.authorityReference,
  },
})

/**
 * The table is joined to itself, which needs a second name for the side of the successor.
 */
const successors = alias(knowledgeItems, 'successors')

/**
 * A left join, so that an entry without a successor is not lost. Callers add their own conditions
 * to the query.
 */
const select = (db: Db, { now }: Looking, isReady: SQL<boolean>) =>
  db
    .select({
      ...getTableColumns(knowledgeItems),
      reason: exclusionReason(accountingDay(now)),
      isReady,
      successor: { question: successors.question, authorityReference: successors.authorityReference },
    })
    .from(knowledgeItems)
    .leftJoin(successors, eq(successors.id, knowledgeItems.legacySupersededBy))

export async function findEntry(db: Db, id: string, looking: Looking): Promise<ComplianceKbItem> {
  const [row] = await select(db, looking, await isFindable(db, looking.settings)).where(
    eq(knowledgeItems.id, existingId(id, '知识条目')),
  )
  if (!row) throw notFound('知识条目')
  return toRecord(row)
}

/** What waits for somebody, by the one reason that keeps an entry from answers. */
function isIn(queue: KnowledgeQueue, { now }: Looking, isReady: SQL<boolean>): SQL | undefined {
  // The same expression as in select, so a queue and the reason shown on its entries cannot
  // disagree. Entries that wait for an index are just those that nothing else keeps from answers;
  // a draft without an index is listed as unpublished instead.
  const reason = exclusionReason(accountingDay(now))
  const queues: Record<KnowledgeQueue, SQL | undefined> = {
    unvectorized: and(isNull(reason), sql`not ${isReady}`),
    vectorization_failed: eq(knowledgeItems.vectorizationStatus, 'failed'),
    missing_source: eq(reason, 'missing_authority_reference'),
    overdue_review: eq(reason, 'review_overdue'),
    unpublished: or(eq(reason, 'not_published'), eq(reason, 'review_status:draft')),
  }
  return queues[queue]
}

type Filter = z.output<NonNullable<typeof complianceKbApi.list.query>>

export async function listEntries(db: Db, filter: Filter, looking: Looking): Promise<KnowledgeListPage> {
  const { category, q, review_status: status, legacy_status: legacy, queue } = filter
  const isReady = await isFindable(db, looking.settings)
  // Conditions that are undefined drop out, so an empty filter lists everything. Each word of the
  // search must occur, but one may stand in the question and another in the answer.
  const isWanted = and(
    category ? eq(knowledgeItems.category, category as ComplianceCategory) : undefined,
    status && eq(knowledgeItems.reviewStatus, status),
    legacy && eq(knowledgeItems.legacyGovernanceStatus, legacy),
    queue && isIn(queue, looking, isReady),
    ...wordsOf(q).map((word) => or(contains(knowledgeItems.question, word), contains(knowledgeItems.answer, word))),
  )
  // The id comes last to settle ties; otherwise entries equal in order and time could repeat or go
  // missing between pages.
  const rows = await select(db, looking, isReady)
    .where(isWanted)
    .orderBy(asc(knowledgeItems.sortOrder), desc(knowledgeItems.updatedAt), asc(knowledgeItems.id))
    .limit(filter.page_size)
    .offset(offsetOf(filter))
  // The count runs on the table without the join, so the conditions above must not refer to the
  // successor.
  const total = await db.$count(knowledgeItems, isWanted)
  return { items: rows.map(toRecord), total, pagination: paginationOf(filter, total) }
}
