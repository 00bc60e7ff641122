/*
 * Puts together the state of a company's learning: its choices, what the member may do, the rates,
 * and the lists of habits and cases. Both lists go through `hideNames` again on every reading, so
 * a name that became known only after the learning is hidden as well. The queries run one after
 * another on the same handle.
 */
import { and, desc, eq, isNotNull, lt, ne, or, sql } from 'drizzle-orm'
import type { WorkspaceLearningState } from '#domain/learning/api.ts'
import { learningChoicesOf } from '#domain/learning/choices.ts'
import { accounts, voucherLines, vouchers } from '../bookkeeping/tables.ts'
import { can, type Member } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'
import { workspaces } from '../core/tables.ts'
import { hideNames } from './names/known-names.ts'
import { learningCases, learningHabits, learningSuggestions } from './tables.ts'

const mostListed = 100
const staleAfter = 365 * 86_400_000

/** What the company has let be learnt, and what has come of it. */
export async function learningState(db: Db, member: Member, now: Date): Promise<WorkspaceLearningState> {
  const [company] = await db
    .select({ settings: workspaces.settings, embeddingEnabled: workspaces.embeddingEnabled })
    .from(workspaces)
    .where(eq(workspaces.id, member.workspaceId))
  return {
    ...learningChoicesOf(company?.settings),
    embedding_enabled: company?.embeddingEnabled === true,
    can_manage: can(member, 'workspace:editsettings'),
    metrics: { ...(await suggestionRates(db)), stale_rate: await staleRate(db, now) },
    habits: await listHabits(db),
    cases: await listCases(db),
  }
}

/** Those that were deleted come last, so that they push none out of sight. */
const isRedacted = (table: typeof learningHabits | typeof learningCases) => sql`${table.lifecycleState} = 'redacted'`

/**
 * False sorts before true, which puts redacted habits at the end. Among the others the most
 * frequent come first, and the id settles ties, so the cut at 100 falls in the same place each
 * time.
 */
async function listHabits(db: Db): Promise<WorkspaceLearningState['habits']> {
  const rows = await db
    .select({ habit: learningHabits, account: accounts.name })
    .from(learningHabits)
    .leftJoin(accounts, eq(accounts.id, learningHabits.accountId))
    .orderBy(isRedacted(learningHabits), desc(learningHabits.occurrenceCount), desc(learningHabits.id))
    .limit(mostListed)
  // The account's name is hidden along with the words, as it may contain a partner's. Where either
  // part is missing, `filter` drops it and no arrow is left over.
  const keys = await hideNames(
    db,
    rows.map(({ habit, account }) => [habit.words, account].filter(Boolean).join(' → ')),
  )
  return rows.map(({ habit }, place) => ({
    id: habit.id,
    habit_key: keys[place] ?? '',
    occurrence_count: habit.occurrenceCount,
    conflict_count: habit.conflictCount,
    lifecycle_state: habit.lifecycleState,
  }))
}

/**
 * A case is listed once it has been learnt and has a summary; a redacted one is listed regardless
 * of both.
 */
async function listCases(db: Db): Promise<WorkspaceLearningState['cases']> {
  const rows = await db
    .select({
      id: learningCases.id,
      summary: learningCases.summary,
      source_action: learningCases.sourceAction,
      lifecycle_state: learningCases.lifecycleState,
    })
    .from(learningCases)
    .where(or(and(isNotNull(learningCases.learnedAt), ne(learningCases.summary, '')), isRedacted(learningCases)))
    .orderBy(isRedacted(learningCases), desc(learningCases.id))
    .limit(mostListed)
  const summaries = await hideNames(
    db,
    rows.map(({ summary }) => summary),
  )
  return rows.map((row, place) => ({ ...row, summary: summaries[place] ?? '' }))
}

/**
 * Null means that there is nothing to measure yet, which differs from a rate of 0: 3 of 4 gives
 * 0.75, 0 of 0 gives null.
 */
const share = (part = 0, whole = 0): number | null => (whole > 0 ? part / whole : null)

/**
 * Of 10 drafts asked about, say 6 got an account, 5 of those were posted and 4 kept the account:
 * coverage is 6 / 10 = 0.6, acceptance 4 / 5 = 0.8.
 */
async function suggestionRates(db: Db) {
  // One line on the suggested account is enough, whatever its side or amount.
  const isAccepted = sql`exists (select from ${voucherLines} line where line.workspace_id = ${vouchers.workspaceId}
    and line.entry_id = ${vouchers.id} and line.account_id = ${learningSuggestions.accountId})`
  // A draft not yet posted stays out of the acceptance rate, or it would count as a refusal.
  const isPosted = sql`${learningSuggestions.accountId} is not null and ${vouchers.status} = 'posted'`
  const [found] = await db
    .select({
      drafted: sql<number>`count(*)::int`,
      suggested: sql<number>`count(${learningSuggestions.accountId})::int`,
      posted: sql<number>`(count(*) filter (where ${isPosted}))::int`,
      accepted: sql<number>`(count(*) filter (where ${isPosted} and ${isAccepted}))::int`,
    })
    .from(learningSuggestions)
    .innerJoin(vouchers, eq(vouchers.id, learningSuggestions.entryId))
    .where(isNotNull(learningSuggestions.askedAt))
  return {
    acceptance_rate: share(found?.accepted, found?.posted),
    retrieval_coverage: share(found?.suggested, found?.drafted),
  }
}

/**
 * Redacted habits are left out of both counts. A habit last posted exactly 365 days ago is not
 * stale yet.
 */
async function staleRate(db: Db, now: Date): Promise<number | null> {
  const isKept = ne(learningHabits.lifecycleState, 'redacted')
  const before = new Date(now.getTime() - staleAfter)
  const stale = await db.$count(learningHabits, and(isKept, lt(learningHabits.lastPostedAt, before)))
  return share(stale, await db.$count(learningHabits, isKept))
}
