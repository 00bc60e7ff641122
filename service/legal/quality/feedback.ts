/*
 * Lists the answers that carry feedback and lets an operator classify and close complaints. A
 * complaint isn't a row of its own: an answer record counts as one as soon as its feedback status
 * is set, so both the list and the judgement leave out records where it is null.
 */
import { and, desc, eq, isNotNull } from 'drizzle-orm'
import type { z } from 'zod'
import type { complianceQualityApi, QualityFeedback } from '#domain/legal/knowledge/quality.ts'
import type { ComplianceSource } from '#domain/legal/questions/sources.ts'
import { offsetOf, paginationOf } from '#domain/pagination.ts'
import type { Db } from '../../core/database/database.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { answerRecords } from '../tables.ts'

/**
 * Sources are stored as JSON in which parts may be absent, hence the defaults.
 */
const toFeedback = (row: typeof answerRecords.$inferSelect): QualityFeedback => ({
  id: row.id,
  question_excerpt: row.excerpt,
  selected_sources: (row.sources as Partial<ComplianceSource>[]).map(({ legal_basis = null, question = '' }) => ({
    legal_basis,
    question,
  })),
  status: row.feedbackStatus ?? 'open',
  issue_type: row.issueType,
})

type Filter = z.output<NonNullable<typeof complianceQualityApi.feedback.query>>
type Judgement = z.output<NonNullable<typeof complianceQualityApi.judge.body>>

export async function listFeedback(db: Db, filter: Filter) {
  const isWanted =
    filter.status === 'all' ? isNotNull(answerRecords.feedbackStatus) : eq(answerRecords.feedbackStatus, filter.status)
  // Many answers share a day; the id breaks ties, so that the order of the pages is fixed.
  const rows = await db
    .select()
    .from(answerRecords)
    .where(isWanted)
    .orderBy(desc(answerRecords.day), answerRecords.id)
    .limit(filter.page_size)
    .offset(offsetOf(filter))
  const total = await db.$count(answerRecords, isWanted)
  return { feedback: rows.map(toFeedback), total, pagination: paginationOf(filter, total) }
}

/** Choosing a type takes up a complaint again that was closed; only one that has a type can be resolved. */
export async function judgeFeedback(
  db: Db,
  id: string,
  { issue_type: issueType, status }: Judgement,
): Promise<QualityFeedback> {
  const isIt = and(eq(answerRecords.id, existingId(id, '反馈')), isNotNull(answerRecords.feedbackStatus))
  // The lock makes a second judgement wait, so that it sees the type which the first has set.
  const [row] = await db.select().from(answerRecords).where(isIt).for('update')
  if (!row) throw notFound('反馈')
  // A type given now or earlier will do: after triage as answer_issue, a bare "resolved" passes.
  if (status === 'resolved' && !(issueType ?? row.issueType))
    throw refuse(422, 'ISSUE_TYPE_MISSING', '请先选择问题类型，再标记为已解决')
  const judged = { ...row, feedbackStatus: status, issueType: issueType ?? row.issueType }
  const { feedbackStatus } = judged
  await db.update(answerRecords).set({ feedbackStatus, issueType: judged.issueType }).where(isIt)
  return toFeedback(judged)
}
