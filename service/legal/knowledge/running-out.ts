/*
 * Warns the operators who manage knowledge before reviews of published entries lapse. A daily job
 * does not send anything itself but queues the reminder for the time that nextDaytime gives; the
 * entries are looked up only when that second job runs.
 */
import { and, asc, eq, gte, lt } from 'drizzle-orm'
import { accountingDay, addDays, addMonths } from '#domain/dates.ts'
import { reviewedFor } from '#domain/legal/questions/knowledge.ts'
import type { Db } from '../../core/database/database.ts'
import { nextDaytime } from '../../core/jobs/daytime.ts'
import { enqueue, job, returningJob } from '../../core/jobs/jobs.ts'
import { remindOperators } from '../../core/news/remind-operators.ts'
import { knowledgeItems } from '../questions/tables.ts'

const daysAhead = 30

/** Entries that came together lose their review together: one line says it of all of a day. */
async function tellOfReviewsRunningOut(db: Db, now: Date): Promise<void> {
  const today = accountingDay(now)
  const reviewed = knowledgeItems.lastReviewedAt
  // The window takes in reviews that end today and leaves out those that end on the thirtieth day
  // from now. If a review held twelve months, on 2026-12-23 it would span review days 2025-12-23
  // to 2026-01-21.
  const ending = await db
    .select({ day: reviewed, question: knowledgeItems.question })
    .from(knowledgeItems)
    .where(
      and(
        eq(knowledgeItems.isPublished, true),
        gte(reviewed, addMonths(today, -reviewedFor)),
        lt(reviewed, addMonths(addDays(today, daysAhead), -reviewedFor)),
      ),
    )
    .orderBy(asc(reviewed), asc(knowledgeItems.sortOrder), asc(knowledgeItems.id))
  // The set keeps the order of the query, so the earliest days to lapse come first.
  const days = [...new Set(ending.flatMap(({ day }) => day ?? []))]
  const reminders = days.map((day) => {
    // Three entries reviewed on one day become one line: the first question, followed by a count
    // of three that includes it.
    const [first, ...others] = ending.filter((entry) => entry.day === day)
    const more = others.length > 0 ? `等 ${others.length + 1} 条` : ''
    const end = addMonths(day, reviewedFor)
    return { about: `reviews of ${day}`, text: `“${first?.question}”${more}的复核有效期至 ${end}，之后不再用于问答。` }
  })
  const advice = '请在管理后台“合规知识审核”中重新核对并审核、发布。'
  await remindOperators(db, 'knowledge:manage', { subject: '合规知识即将复核逾期', reminders, advice }, now)
}

const remindOfReviews = job('reviews that run out', ({ db, now }) => tellOfReviewsRunningOut(db, now))

export const reviewsRunningOut = [
  returningJob('look for reviews that run out', 'day', ({ db, now }) =>
    enqueue(db, remindOfReviews, {}, { now, dueAt: nextDaytime(now), key: 'next' }),
  ),
  remindOfReviews,
]
