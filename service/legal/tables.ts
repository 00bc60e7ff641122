import { date, index, jsonb, pgTable, text, uuid } from 'drizzle-orm/pg-core'
import type { CitedSource } from '#domain/agent/conversations/records.ts'
import type { AnswerOutcome, FeedbackStatus } from '#domain/legal/knowledge/quality.ts'
import type { ComplianceCategory } from '#domain/legal/questions/catalogues.ts'
import type { FeedbackIssueType, FeedbackRating } from '#domain/legal/questions/sources.ts'

/**
 * How answers to compliance questions fared, for those who look after the knowledge behind them. Nothing here leads to
 * the company or the person who asked: not the id, which is random, and not the time, of which only the day is kept.
 */
export const answerRecords = pgTable(
  'answer_records',
  {
    id: uuid().primaryKey(),
    day: date({ mode: 'string' }).notNull(),
    outcome: text().$type<AnswerOutcome>().notNull(),
    category: text().$type<ComplianceCategory>().notNull(),
    region: text().notNull(),
    /** The beginning of the question without names and figures, for 90 days. */
    excerpt: text(),
    sources: jsonb().$type<CitedSource[]>().notNull(),
    /** Since when the knowledge base has an answer to what went unanswered. */
    coveredOn: date({ mode: 'string' }),
    /** What whoever asked thinks of it, as they said last. */
    userFeedback: text().$type<FeedbackRating>(),
    issueType: text().$type<FeedbackIssueType>(),
    feedbackComment: text(),
    /** How far the work on a complaint is. */
    feedbackStatus: text().$type<FeedbackStatus>(),
  },
  (table) => [
    index('answer_records_day').on(table.day),
    index('answer_records_feedback').on(table.feedbackStatus, table.day),
  ],
)
