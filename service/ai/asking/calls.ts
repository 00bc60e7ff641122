/*
 * Keeps account of requests to models in two places: a row for each try of a company, and sums per
 * hour over all of them. keepCall writes both after a try, countKept does so where an answer may
 * have been kept from before. Both take the time from the transaction's standing, so row and hour
 * agree when it is set there.
 */
import { sql } from 'drizzle-orm'
import type { AITaskType } from '#domain/ai/api.ts'
import { type Db, standingOf } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import type { Answerer } from '../providers/answerers.ts'
import { aiCalls, aiHours } from '../tables.ts'
import type { Usage } from './chat-model.ts'

export interface Asker {
  task: AITaskType
  /** Without one, whoever the transaction works for. */
  userId?: string | null
  runId?: string
  /** Hears who has answered. */
  onAnswer?: (answerer: Answerer) => void
}

export const noTokens: Usage = { input: 0, output: 0, cached: 0 }

export interface Tried {
  outcome: 'answered' | 'failed' | 'stopped'
  usage: Usage
  milliseconds: number
}

/**
 * Names of columns in ai_hours. A new sum has to be added here too, or a second call in the same
 * hour would leave it as it was.
 */
const counted = [
  'requests',
  'failures',
  'milliseconds',
  'measured',
  'input_tokens',
  'output_tokens',
  'cached_tokens',
  'kept',
  'not_kept',
] as const
/**
 * Turns input_tokens into inputTokens, the key by which drizzle knows the column.
 */
const inCamelCase = (name: string) => name.replace(/_(.)/g, (_, letter: string) => letter.toUpperCase())
/**
 * The database itself adds the new row to the one that is there, so calls that end at the same
 * time don't overwrite each other's sums. The names go in raw, which works only because they come
 * from the fixed list above.
 */
const addedUp = Object.fromEntries(
  counted.map((name) => [inCamelCase(name), sql.raw(`ai_hours.${name} + excluded.${name}`)]),
)

type Sums = Partial<Omit<typeof aiHours.$inferInsert, 'hour' | 'taskType' | 'provider' | 'model' | 'isStandby'>>

/** Adds to the sums of this hour, of all companies and of what the platform asks by itself. */
async function addToHour(db: Db, task: AITaskType, by: Answerer, sums: Sums): Promise<void> {
  // A copy, since the next line changes it and the transaction's own time must stay.
  const hour = new Date(standingOf(db).now ?? new Date())
  // 14:37:12 becomes 14:00:00 UTC, so all calls of that hour meet in one row.
  hour.setUTCMinutes(0, 0, 0)
  const { provider, model, isStandby } = by
  await db
    .insert(aiHours)
    .values({ ...sums, hour, taskType: task, provider, model, isStandby })
    .onConflictDoUpdate({
      target: [aiHours.hour, aiHours.taskType, aiHours.provider, aiHours.model, aiHours.isStandby],
      set: addedUp,
    })
}

/** Every try leaves its row with the company that it was made for, however it ended. */
export async function keepCall(db: Db, asker: Asker, by: Answerer, { outcome, usage, milliseconds }: Tried) {
  const tokens = { inputTokens: usage.input, outputTokens: usage.output, cachedTokens: usage.cached }
  await keepRow(db, asker, by, { ...tokens, milliseconds, outcome })
  // A stopped try counts as a request but not as a failure. One that never told its usage has 0
  // input tokens and isn't measured, so averages of tokens can leave it out.
  await addToHour(db, asker.task, by, {
    ...tokens,
    requests: 1,
    failures: outcome === 'failed' ? 1 : 0,
    milliseconds,
    measured: usage.input > 0 ? 1 : 0,
  })
}

/** Whether a company that keeps answers had this one already; then nobody was asked. */
export async function countKept(db: Db, asker: Asker, by: Answerer, isKept: boolean) {
  if (isKept) await keepRow(db, asker, by, { milliseconds: 0, outcome: 'answered' })
  // Neither case adds to requests; those are counted in keepCall.
  await addToHour(db, asker.task, by, isKept ? { kept: 1 } : { notKept: 1 })
}

type Outcome = Pick<typeof aiCalls.$inferInsert, 'inputTokens' | 'outputTokens' | 'cachedTokens'> &
  Pick<Tried, 'outcome' | 'milliseconds'>

async function keepRow(db: Db, { task, userId, runId }: Asker, { provider, model }: Answerer, outcome: Outcome) {
  const { workspaceId, userId: ownId = null, now = new Date() } = standingOf(db)
  // What the platform asks without a company has no row, yet its sums are still added by the
  // callers.
  if (!workspaceId) return
  // An asker's userId of null falls back to the transaction's person just as a missing one does.
  const call = { id: newId(now.getTime()), workspaceId, userId: userId ?? ownId, runId, taskType: task }
  await db.insert(aiCalls).values({ ...call, provider, model, ...outcome, createdAt: now })
}
