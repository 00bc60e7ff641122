/*
 * Carries knowledge entries through their life: draft, reviewed, published, and then withdrawn,
 * archived or deleted. A step on an existing entry first locks its row through lockEntry and
 * judges by what the locked row says, so two editors cannot both act on the same state. Publishing
 * needs a review, and a change of text undoes both. Steps that take an entry out of answers by
 * update also drop it from the search index, and the steps of an editor end with a line in the
 * audit log.
 */
import { and, eq, isNotNull, isNull, lte, or } from 'drizzle-orm'
import { accountingDay } from '#domain/dates.ts'
import type { KnowledgeDraft, NewKnowledgeEntry } from '#domain/legal/knowledge/entry.ts'
import { KnowledgeStatusLabels } from '#domain/legal/knowledge/labels.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { returningJob } from '../../core/jobs/jobs.ts'
import { changedMeanwhile, existingId, notFound, refuse } from '../../core/refusal.ts'
import { dropFromIndex, indexSoon } from '../questions/indexing.ts'
import { placeNamed } from '../questions/places.ts'
import { type KnowledgeRow, knowledgeItems } from '../questions/tables.ts'
import { draftFields } from './records.ts'

export interface Editor {
  userId: string
  now: Date
}

interface Seen {
  id: string
  /** The text that the editor has read, where his page knows. */
  version?: number | undefined
}

/** An entry that stays as it is until the transaction ends. */
async function lockEntry(db: Db, { id, version }: Seen): Promise<KnowledgeRow> {
  // The row lock makes a second editor wait here until the first transaction ends, and the checks
  // below then run on the state that the first one left.
  const [row] = await db
    .select()
    .from(knowledgeItems)
    .where(eq(knowledgeItems.id, existingId(id, '知识条目')))
    .for('update')
  if (!row) throw notFound('知识条目')
  // Without a version the check is skipped, as removeEntry does. With version 1 in hand and
  // version 2 in the row, the editor is refused and told the current number.
  if (version !== undefined && version !== row.version)
    throw changedMeanwhile('该条目已被其他人修改，请核对最新内容后再操作', { version: row.version })
  return row
}

const about = ({ id, question }: Pick<KnowledgeRow, 'id' | 'question'>) =>
  ({ entityType: 'knowledge_item', entityId: id, entityDescription: question.slice(0, 100) }) as const

const statusOf = ({ reviewStatus, isPublished }: KnowledgeRow) => ({
  review_status: reviewStatus,
  is_published: isPublished,
})

/** Only from places that are known can anybody ask. */
function placed({ jurisdiction }: Partial<KnowledgeDraft>): { place?: string | null } {
  if (jurisdiction === undefined) return {}
  const place = placeNamed(jurisdiction ?? '')
  if (jurisdiction && !place)
    throw refuse(422, 'UNKNOWN_PLACE', `“${jurisdiction.slice(0, 40)}”不是可识别的地区，请从“适用地区”的建议中选择`)
  return { place }
}

/** Answers the new draft's id. */
export async function createEntry(
  db: Db,
  { category, question, answer, ...draft }: NewKnowledgeEntry,
  { now }: Editor,
  supersedesId: string | null = null,
): Promise<string> {
  // The entry gets neither a review nor a place in the index here. supersedesId only notes which
  // entry it is meant to replace; that one stays in force until replaceEntries acts on the link.
  const id = newId(now.getTime())
  const required = { category, question, answer }
  await db.insert(knowledgeItems).values({
    ...draftFields.toRow(draft),
    ...placed(draft),
    ...required,
    id,
    supersedesId,
    createdAt: now,
    updatedAt: now,
  })
  await logAct(db, { action: 'create', ...about({ id, question }), newValues: { ...required, ...draft } })
  return id
}

/**
 * Shared by editing, withdrawing and archiving, so that the three clear the same publication
 * fields and none leaves a stale publisher or index status behind.
 */
const withdrawn = { isPublished: false, publishedByActor: null, vectorizationStatus: null }

/** Whatever is changed has to be reviewed anew; until then nobody is told the old text either. */
export async function changeEntry(db: Db, seen: Seen, draft: Partial<KnowledgeDraft>, { now }: Editor): Promise<void> {
  // Null counts as a change, since it empties a field; undefined does not. A request without any
  // field returns before the lock, so it costs neither the review nor a new version.
  if (Object.values(draft).every((value) => value === undefined)) return
  const row = await lockEntry(db, seen)
  await db
    .update(knowledgeItems)
    .set({
      ...draftFields.toRow(draft),
      ...placed(draft),
      ...withdrawn,
      reviewStatus: 'draft',
      reviewedByActor: null,
      version: row.version + 1,
      updatedAt: now,
    })
    .where(eq(knowledgeItems.id, row.id))
  // The index still holds the old text, so it has to go in the same step as the update.
  await dropFromIndex(db, [row.id])
  const before = { question: row.question, answer: row.answer, legal_basis: row.legalBasis, ...statusOf(row) }
  await logAct(db, { action: 'update', ...about(row), oldValues: before, newValues: { ...draft } })
}

/** Keeps the review, so that the same text can be published again. */
export async function withdrawEntry(db: Db, seen: Seen, { now }: Editor): Promise<void> {
  const row = await lockEntry(db, seen)
  // Withdrawing twice is harmless and logs once. The version is not raised, so an edit that
  // follows with the same version still passes lockEntry.
  if (!row.isPublished) return
  await db
    .update(knowledgeItems)
    .set({ ...withdrawn, updatedAt: now })
    .where(eq(knowledgeItems.id, row.id))
  await dropFromIndex(db, [row.id])
  await logAct(db, { action: 'withdraw', ...about(row), oldValues: statusOf(row) })
}

export async function reviewEntry(db: Db, seen: Seen, { userId, now }: Editor): Promise<void> {
  const row = await lockEntry(db, seen)
  // Of several reviewers who act at once, the first one writes; the others find the status set
  // after their wait and leave without a second log line.
  if (row.reviewStatus === 'reviewed') return
  // With outdatedFrom 2027-01-01, a review on 2026-12-23 keeps that date, and one on 2027-01-01 or
  // later clears it. The review also lifts the marks that archiveFor sets.
  await db
    .update(knowledgeItems)
    .set({
      reviewStatus: 'reviewed',
      reviewedByActor: `user:${userId}`,
      lastReviewedAt: accountingDay(now),
      // Before that day the old figures are still right, and have to be looked at again.
      ...(row.outdatedFrom && row.outdatedFrom <= accountingDay(now) && { outdatedFrom: null }),
      legacyGovernanceStatus: null,
      legacySupersededBy: null,
      updatedAt: now,
    })
    .where(eq(knowledgeItems.id, row.id))
  await logAct(db, { action: 'approve', ...about(row), oldValues: statusOf(row) })
}

export async function publishEntry(db: Db, seen: Seen, { userId, now }: Editor): Promise<void> {
  const row = await lockEntry(db, seen)
  if (row.isPublished) return
  if (row.reviewStatus !== 'reviewed') {
    const status = KnowledgeStatusLabels[row.reviewStatus]
    throw changedMeanwhile(`该条目当前为“${status}”，不能发布。请先审核`, { status: row.reviewStatus })
  }
  await db
    .update(knowledgeItems)
    .set({ isPublished: true, publishedByActor: `user:${userId}`, updatedAt: now })
    .where(eq(knowledgeItems.id, row.id))
  // This has to come after the update above: replaceEntries looks for published successors, and
  // would otherwise miss the entry that is just being published.
  await replaceEntries(db, now)
  await indexSoon(db, row.id, now)
  await logAct(db, { action: 'publish', ...about(row), oldValues: statusOf(row) })
}

/** A published entry takes the place of the one that it supersedes on its first day: until then the old law holds. */
async function replaceEntries(db: Db, now: Date): Promise<void> {
  // An entry without an effective date counts as in force at once. One that begins on 2027-01-01
  // but is published on 2026-12-23 is passed over until the daily job runs on or after its first
  // day.
  const { id, supersedesId, isPublished, effectiveDate } = knowledgeItems
  const isEffective = or(isNull(effectiveDate), lte(effectiveDate, accountingDay(now)))
  const successors = await db
    .select({ id, supersedesId })
    .from(knowledgeItems)
    .where(and(isPublished, isNotNull(supersedesId), isEffective))
    .for('update')
  for (const successor of successors) {
    await archiveFor(db, successor.supersedesId ?? '', successor.id, now)
    // Clearing the link makes the replacement happen once. If it stayed, each later run would
    // archive the old entry again, even after somebody had reviewed and published it anew.
    await db.update(knowledgeItems).set({ supersedesId: null }).where(eq(id, successor.id))
  }
}

export const replaceEntriesDaily = returningJob('knowledge that begins today', 'day', ({ db, now }) =>
  replaceEntries(db, now),
)

/**
 * Only a published predecessor is archived; one that is a draft or withdrawn keeps its status. The
 * successor's id is kept on the old row, where the record of that entry looks up what replaced it.
 */
async function archiveFor(db: Db, id: string, successor: string, now: Date): Promise<void> {
  const superseded = { legacyGovernanceStatus: 'superseded', legacySupersededBy: successor }
  await db
    .update(knowledgeItems)
    .set({ ...withdrawn, ...superseded, reviewStatus: 'archived', updatedAt: now })
    .where(and(eq(knowledgeItems.id, id), eq(knowledgeItems.isPublished, true)))
  await dropFromIndex(db, [id])
}

export async function removeEntry(db: Db, id: string): Promise<void> {
  // No version is passed, so the entry is deleted whatever its text is now. The answer goes into
  // the log because the row will be gone.
  const row = await lockEntry(db, { id })
  await db.delete(knowledgeItems).where(eq(knowledgeItems.id, row.id))
  await logAct(db, { action: 'delete', ...about(row), oldValues: { answer: row.answer, ...statusOf(row) } })
}
