import { and, asc, desc, eq, gt, gte, inArray, isNotNull, isNull, lt, or, type SQL, sql } from 'drizzle-orm'
import { accountingDay, addDays, type Day, momentOf } from '#domain/dates.ts'
import type { UnansweredOutcome } from '#domain/legal/knowledge/quality.ts'
import type { Db } from '../../core/database/database.ts'
import { apart } from '../../core/http/serve.ts'
import { job, returningJob } from '../../core/jobs/jobs.ts'
import { inProductWords } from '../../help/index.ts'
import { usableFor } from '../questions/exclusion.ts'
import { hasEntryFor } from '../questions/match-entries.ts'
import { placesAt } from '../questions/places.ts'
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

/** Nobody knows any more what kind of company has asked. */
const unknownKind = { taxpayer_type: null, entity_type: null, accounting_standard: null, tax_filing_period: null }
const mostAtOnce = 500
const lowestId = '00000000-0000-0000-0000-000000000000'

/** What was there already hadn't the answer. */
const hasComeSince = (asked: Day): SQL | undefined =>
  or(gte(knowledgeItems.updatedAt, momentOf(asked)), gte(knowledgeItems.effectiveDate, asked))

/**
 * Asks the knowledge base again what it had no entry for, and closes the gaps that have been filled. Words that the
 * product doesn't use weren't kept: where no others are left, a new entry on the subject has to do, and whoever still
 * misses something asks again.
 */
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
      category: answerRecords.category,
      region: answerRecords.region,
      last: lastAsked,
    })
    .from(answerRecords)
    .where(isMissing)
    .groupBy(answerRecords.excerpt, answerRecords.category, answerRecords.region)
    .orderBy(desc(lastAsked), asc(answerRecords.excerpt))
    .limit(mostAtOnce)
  let covered = 0
  for (const { excerpt, category, region, last } of asked) {
    const reach = usableFor({ place: region, places: placesAt(region, null), kind: unknownKind, founded: null, today })
    const isWanted = and(reach.isWanted, hasComeSince(last), eq(knowledgeItems.category, category))
    if (!excerpt || !(await hasEntryFor(db, { ...reach, isWanted }, excerpt))) continue
    const closed = await db
      .update(answerRecords)
      .set({ coveredOn: today })
      .where(
        and(
          isMissing,
          eq(answerRecords.excerpt, excerpt),
          eq(answerRecords.category, category),
          eq(answerRecords.region, region),
        ),
      )
    covered += closed.rowCount ?? 0
  }
  return covered
}

/** For what earlier versions kept; their migration calls for it. */
export const cleanKeptQuestions = job<object>(
  'clean kept questions',
  apart(async ({ transact }) => {
    const cleanSome = (after: string) =>
      transact(async (db) => {
        const { id, excerpt, feedbackComment } = answerRecords
        const rows = await db
          .select({ id, excerpt, feedbackComment })
          .from(answerRecords)
          .where(and(gt(id, after), or(isNotNull(excerpt), isNotNull(feedbackComment))))
          .orderBy(asc(id))
          .limit(mostAtOnce)
        for (const row of rows) {
          const cleaned = {
            excerpt: row.excerpt && inProductWords(row.excerpt),
            feedbackComment: row.feedbackComment && inProductWords(row.feedbackComment),
          }
          await db.update(answerRecords).set(cleaned).where(eq(id, row.id))
        }
        return rows.at(-1)?.id
      })
    for (let last = await cleanSome(lowestId); last; last = await cleanSome(last));
  }),
)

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
