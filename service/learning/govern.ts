/*
 * Changes what a company lets the service learn, and takes single learnt things out of use.
 * Settings are merged under a row lock and logged as values before and after. A habit or case is
 * stopped through the function listed for its kind, which answers false when there is nothing to
 * stop; the caller turns that into a refusal, and logs only what succeeded.
 */
import { and, eq, ne } from 'drizzle-orm'
import type { LearningKind } from '#domain/learning/api.ts'
import { mergeSettings } from '#domain/workspaces/settings.ts'
import { forgetReplies } from '../ai/index.ts'
import { changedValues, logAct } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { existingId, notFound } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'
import { holdHabits, recountHabits } from './habits/habits.ts'
import { learningCases, learningHabits } from './tables.ts'

interface LearningChange {
  enabled?: boolean | undefined
  embedding_enabled?: boolean | undefined
  response_cache_enabled?: boolean | undefined
}

export async function changeLearning(db: Db, workspaceId: string, change: LearningChange): Promise<void> {
  const isOwn = eq(workspaces.id, workspaceId)
  // The lock holds until the transaction ends, so two changes at once cannot each merge into the
  // same old settings and lose one another's choice.
  const [before] = await db.select().from(workspaces).where(isOwn).for('update')
  if (!before) throw notFound('工作区')
  // The embedding switch has a column of its own, the other choices live in the settings. Left out
  // of the change, it keeps its present value.
  const { embedding_enabled: embeddingEnabled = before.embeddingEnabled, ...choices } = change
  const settings = mergeSettings(before.settings, { workspace_learning: choices })
  await db.update(workspaces).set({ embeddingEnabled, settings }).where(isOwn)
  // Only an explicit false clears the replies; a choice left out of the change is undefined and
  // clears nothing.
  if (choices.enabled === false || choices.response_cache_enabled === false) await forgetReplies(db)
  const told = (row: Pick<typeof before, 'embeddingEnabled' | 'settings'>) => ({
    embedding_enabled: row.embeddingEnabled,
    workspace_learning: row.settings.workspace_learning,
  })
  await logAct(db, {
    action: 'update',
    entityType: 'setting',
    entityDescription: '记账学习与隐私',
    ...changedValues(told(before), told({ embeddingEnabled, settings })),
  })
}

interface Item {
  workspaceId: string
  kind: string
  id: string
  now: Date
}

const kinds: Record<LearningKind, { what: string; stop: (db: Db, item: Item, isWiped: boolean) => Promise<boolean> }> =
  {
    habits: { what: '学习习惯', stop: stopHabit },
    cases: { what: '学习案例', stop: stopCase },
  }
/**
 * Looks at own keys only, so a kind such as toString, which every object inherits, is refused.
 */
const isKind = (kind: string): kind is LearningKind => Object.hasOwn(kinds, kind)

/** Takes something learnt out of use, by hand and for good; its content goes too where that is wished. */
export async function stopLearnt(db: Db, item: Item, isWiped = false): Promise<void> {
  if (!isKind(item.kind)) throw notFound('学习内容')
  const { what, stop } = kinds[item.kind]
  const id = existingId(item.id, what)
  if (!(await stop(db, { ...item, id }, isWiped))) throw notFound(what)
  const action = isWiped ? 'delete' : 'update'
  const newValues = { lifecycle_state: isWiped ? 'redacted' : 'disabled' }
  await logAct(db, { action, entityType: 'learning_case', entityId: id, entityDescription: what, newValues })
}

/**
 * Takes the hold before writing, so that a recount cannot run in between. The row and its hash
 * stay even when wiped: a recount keeps a stopped habit disabled and passes over a redacted one.
 * The `wiped` values are spread last to replace 'disabled' with 'redacted'.
 */
async function stopHabit(db: Db, { id }: Item, isWiped: boolean): Promise<boolean> {
  await holdHabits(db)
  const stopped = await db
    .update(learningHabits)
    .set({ isStopped: true, lifecycleState: 'disabled', ...(isWiped && { ...wiped, words: '', accountId: null }) })
    .where(and(eq(learningHabits.id, id), ne(learningHabits.lifecycleState, 'redacted')))
  return stopped.rowCount === 1
}

/**
 * A stopped case no longer votes, so its habit is counted again at once: of three equal votes two
 * remain, and the habit falls from active to warming. With the last vote gone, a habit not stopped
 * by hand is deleted. The vector goes even if the summary stays.
 */
async function stopCase(db: Db, { workspaceId, id, now }: Item, isWiped: boolean): Promise<boolean> {
  const [stopped] = await db
    .update(learningCases)
    .set({
      isStopped: true,
      lifecycleState: 'disabled',
      embedding: null,
      embeddingModel: null,
      ...(isWiped && { ...wiped, summary: '' }),
    })
    .where(and(eq(learningCases.id, id), ne(learningCases.lifecycleState, 'redacted')))
    .returning({ habitHash: learningCases.habitHash })
  if (stopped?.habitHash) await recountHabits(db, { workspaceId, hashes: new Set([stopped.habitHash]), now })
  return stopped !== undefined
}

const wiped = { lifecycleState: 'redacted' } as const
