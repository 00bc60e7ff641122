/*
 * Reckons how well questions are answered and which knowledge is lacking. The summary counts the
 * outcomes of the last seven days in one grouped query and adds them up in several ways, so that
 * its parts agree; its citation figure reaches back over gapDays instead, and open feedback has no
 * limit in time. The coverage report groups unanswered questions by category and outcome, and sets
 * them against the enabled regulation sources to suggest what to do.
 */
import { asc, count, desc, eq, gte, max, sql } from 'drizzle-orm'
import { accountingDay, addDays, type Day } from '#domain/dates.ts'
import type {
  AnswerOutcome,
  ComplianceQualitySummary,
  GapAction,
  KnowledgeCoverage,
} from '#domain/legal/knowledge/quality.ts'
import { ComplianceCategories, type ComplianceCategory } from '#domain/legal/questions/catalogues.ts'
import { labelIn } from '#domain/options.ts'
import type { Db } from '../../core/database/database.ts'
import { exclusionReason, usable } from '../questions/exclusion.ts'
import { knowledgeItems } from '../questions/tables.ts'
import { regulationSources } from '../regulations/tables.ts'
import { answerRecords } from '../tables.ts'
import { gapDays, isGap, unanswered } from './gaps.ts'

/** Today included. */
const since = (today: Day, days: number) => gte(answerRecords.day, addDays(today, 1 - days))

/** Entries on which answers of the last weeks rest. */
async function citedEntries(db: Db, today: Day): Promise<number> {
  // An entry cited by many answers counts once, and one that is no longer usable not at all, so
  // the result can't exceed the number of supply documents. Ids in the JSON are text, hence the
  // cast.
  const { rows } = await db.execute<{ cited: number }>(sql`
    select count(distinct source ->> 'id')::int as cited
    from ${answerRecords}, jsonb_array_elements(${answerRecords.sources}) as source
    where ${since(today, gapDays)} and source ->> 'id' in (select id::text from ${knowledgeItems} where ${usable(today).isWanted})`)
  return rows[0]?.cited ?? 0
}

export async function qualitySummary(db: Db, now: Date): Promise<ComplianceQualitySummary> {
  const today = accountingDay(now)
  const ends = await db
    .select({ outcome: answerRecords.outcome, times: count() })
    .from(answerRecords)
    .where(since(today, 7))
    .groupBy(answerRecords.outcome)
  // An outcome that didn't occur has no row in the grouped result and sums to 0.
  const timesOf = (...outcomes: AnswerOutcome[]) =>
    ends.filter(({ outcome }) => outcomes.includes(outcome)).reduce((sum, { times }) => sum + times, 0)
  const reached = timesOf('answered', 'degraded')
  // Refusals stay out of the rate: with 12 reached, 6 unanswered and 2 refused it is 12 / 18,
  // while 20 requests are reported in all.
  const gradable = reached + timesOf(...unanswered)
  // Without gradable answers the rate is null, which avoids dividing by zero and can't be mistaken
  // for a rate of 0.
  return {
    metrics: {
      request_count: gradable + timesOf('refused'),
      safe_refusal_count: timesOf('refused'),
      degraded_count: timesOf('degraded'),
    },
    feedback: { open_feedback_count: await db.$count(answerRecords, eq(answerRecords.feedbackStatus, 'open')) },
    refusal_distribution: {
      not_indexed: timesOf('not_indexed'),
      not_applicable: timesOf('not_applicable'),
      insufficient_evidence: timesOf('insufficient_evidence'),
    },
    knowledge_reach: {
      reach_rate: gradable > 0 ? reached / gradable : null,
      answered_count: reached,
      request_count: gradable,
    },
    supply_coverage: {
      supply_documents: await db.$count(knowledgeItems, usable(today).isWanted),
      documents_with_citations: await citedEntries(db, today),
      stale_supply_rows: await db.$count(knowledgeItems, eq(exclusionReason(today), 'review_overdue')),
    },
  }
}

const categoryLabel = labelIn(ComplianceCategories, '其他')
interface Gap {
  category: ComplianceCategory
  outcome: AnswerOutcome
}

/** A subject that an official source covers only waits for somebody to write it down. */
function actionFor({ category, outcome }: Gap, covered: ReadonlySet<string>): GapAction {
  // The outcome decides before the category, so even a question under "other" can lead to
  // fix_jurisdiction or review.
  if (outcome === 'not_applicable') return 'fix_jurisdiction'
  if (outcome === 'insufficient_evidence') return 'review'
  if (category === 'other') return 'not_supply'
  // What is left is not_indexed, as gaps hold just the three unanswered outcomes. A question on
  // licences gives add_source while no enabled source covers them, and write_item afterwards.
  return covered.has(category) ? 'write_item' : 'add_source'
}

export async function knowledgeCoverage(db: Db, now: Date): Promise<KnowledgeCoverage> {
  const today = accountingDay(now)
  const { category, outcome, excerpt } = answerRecords
  const times = count()
  // One excerpt stands for the whole group. max skips nulls, so the example is null only where no
  // excerpt is left. Category and outcome as last sort keys fix the order among equal counts.
  const gaps = await db
    .select({ category, outcome, times, example: max(excerpt) })
    .from(answerRecords)
    .where(isGap(today))
    .groupBy(category, outcome)
    .orderBy(desc(times), asc(category), asc(outcome))
  const coverage = await db
    .select({ category: knowledgeItems.category, documents: count() })
    .from(knowledgeItems)
    .where(usable(today).isWanted)
    .groupBy(knowledgeItems.category)
  const sources = await db
    .select({ categories: regulationSources.coverageCategories })
    .from(regulationSources)
    .where(eq(regulationSources.isEnabled, true))
  const covered = new Set(sources.flatMap(({ categories }) => categories))
  return {
    jurisdiction: null,
    jurisdiction_chain: [],
    coverage,
    gaps: gaps.map((gap) => ({
      topic: categoryLabel(gap.category),
      outcome: gap.outcome,
      suggested_action: actionFor(gap, covered),
      example_question: gap.example,
      request_count: gap.times,
    })),
    generated_at: now.toISOString(),
  }
}
