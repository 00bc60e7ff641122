import { and, asc, desc, eq, gte, inArray, isNotNull, isNull, lt, or, type SQL, sql } from 'drizzle-orm'
import { accountingDay, addDays, type Day, momentOf } from '#domain/dates.ts'
import type { UnansweredOutcome } from '#domain/legal/knowledge/quality.ts'
import type { Db } from '../../core/database/database.ts'
import { returningJob } from '../../core/jobs/jobs.ts'
import { usableFor } from '../questions/exclusion.ts'
import { hitsByWords } from '../questions/match-entries.ts'
import { knowledgeItems } from '../questions/tables.ts'
import { answerRecords } from '../tables.ts'

export const unanswered = [
  'not_indexed',
  'not_applicable',
  'insufficient_evidence',
] as const satisfies UnansweredOutcome[]

/** For so long questions are remembered, and what they lacked is asked for. */
export const gapDays = 90

/** What went unanswered in these weeks and still would. */
export const isGap = (today: Day) =>
  and(
    gte(answerRecords.day, addDays(today, 1 - gapDays)),
    inArray(answerRecords.outcome, unanswered),
    isNull(answerRecords.coveredOn),
  )

const unknownKind = { taxpayer_type: null, entity_type: null, accounting_standard: null, tax_filing_period: null }
const mostAtOnce = 500

/**
 * Nobody knows any more what kind of company has asked. An entry for some kinds alone counts where it has come since:
 * one that was there already didn't hold for the asker.
 */
const isForAllOrNew = (asked: Day): SQL | undefined =>
  or(
    sql`not jsonb_path_exists(${knowledgeItems.applicability}, '$.*[*]')`,
    gte(knowledgeItems.updatedAt, momentOf(asked)),
  )

/** Asks the knowledge base again what it had no entry for, and closes the gaps that have been filled. */
export async function reviewGaps(db: Db, now: Date): Promise<number> {
  const today = accountingDay(now)
  const isMissing = and(
    isGap(today),
    isNotNull(answerRecords.excerpt),
    inArray(answerRecords.outcome, ['not_indexed', 'not_applicable']),
  )
  const lastAsked = sql<Day>`max(${answerRecords.day})::text`
  const asked = await db
    .select({
      excerpt: answerRecords.excerpt,
      region: answerRecords.region,
      last: lastAsked,
    })
    .from(answerRecords)
    .where(isMissing)
    .groupBy(answerRecords.excerpt, answerRecords.region)
    .orderBy(desc(lastAsked), asc(answerRecords.excerpt))
    .limit(mostAtOnce)
  let covered = 0
  for (const { excerpt, region, last } of asked) {
    const reach = usableFor({ place: region, kind: unknownKind, today })
    const isWanted = and(reach.isWanted, isForAllOrNew(last))
    if (!excerpt || (await hitsByWords(db, { ...reach, isWanted }, excerpt)).length === 0) continue
    const closed = await db
      .update(answerRecords)
      .set({ coveredOn: today })
      .where(and(isMissing, eq(answerRecords.excerpt, excerpt), eq(answerRecords.region, region)))
    covered += closed.rowCount ?? 0
  }
  return covered
}

/** Figures stay; what people have typed doesn't. */
export const forgetQuestions = returningJob('old compliance questions', 'day', ({ db, now }) =>
  db
    .update(answerRecords)
    .set({ excerpt: null, feedbackComment: null })
    .where(
      and(
        lt(answerRecords.day, addDays(accountingDay(now), -gapDays)),
        or(isNotNull(answerRecords.excerpt), isNotNull(answerRecords.feedbackComment)),
      ),
    ),
)

export const weeklyQualityReview = returningJob('review of answers', { minutes: 7 * 24 * 60 }, ({ db, now }) =>
  reviewGaps(db, now),
)
