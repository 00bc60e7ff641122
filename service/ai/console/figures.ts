/*
 * Works out the console's figures on AI use from hourly sums of the last 30 days, and a hit rate
 * of the last hour from single calls. One grouped query feeds the totals, which are then cut by
 * task type, while the costs are added once the transaction is over. The same routes reset these
 * figures and empty the kept replies of all companies.
 */
import { and, gt, sql, sum } from 'drizzle-orm'
import { type AICacheStats, aiFiguresApi } from '#domain/admin/ai/figures.ts'
import { AITaskTypeOptions } from '#domain/ai/tasks.ts'
import { readSystemSettings, saveSystemSetting } from '../../core/access/system-settings.ts'
import { logAct } from '../../core/audit/audit.ts'
import { acrossWorkspaces, type Db, within } from '../../core/database/database.ts'
import { apart, serve } from '../../core/http/serve.ts'
import type { Settings } from '../../core/settings.ts'
import { type Answerer, lineFor } from '../providers/answerers.ts'
import { forgetReplies } from '../reply-cache.ts'
import { aiCalls, aiHours, aiReplyCache } from '../tables.ts'
import { costsOf, type Used } from './costs.ts'

const hour = 3_600_000
const month = 30 * 24 * hour

/**
 * Drizzle returns a sum as a string, and without the conversion adding two of them would join
 * their digits.
 */
const sumOf = (column: Parameters<typeof sum>[0]) => sum(column).mapWith(Number)

const sumsSince = (db: Db, since: Date) =>
  db
    .select({
      task_type: aiHours.taskType,
      provider: aiHours.provider,
      model: aiHours.model,
      is_standby: aiHours.isStandby,
      requests: sumOf(aiHours.requests),
      failures: sumOf(aiHours.failures),
      milliseconds: sumOf(aiHours.milliseconds),
      measured: sumOf(aiHours.measured),
      input: sumOf(aiHours.inputTokens),
      output: sumOf(aiHours.outputTokens),
      cached: sumOf(aiHours.cachedTokens),
      kept: sumOf(aiHours.kept),
      notKept: sumOf(aiHours.notKept),
    })
    .from(aiHours)
    .where(gt(aiHours.hour, since))
    .groupBy(aiHours.taskType, aiHours.provider, aiHours.model, aiHours.isStandby)
type Sums = Awaited<ReturnType<typeof sumsSince>>

/** Of the last hour: how many questions there were, and how many the provider had read in part before. */
async function lastHour(db: Db, now: Date): Promise<{ asked: number; hits: number }> {
  const { ai_figures_since: reset } = await readSystemSettings(db, 'ai_figures_since')
  // The later of one hour ago and the last reset. A reset deletes the hourly sums but not the
  // single calls read here, so this bound is what makes the last hour start anew. With no reset
  // stored, 0 leaves the hour to decide.
  const since = new Date(Math.max(now.getTime() - hour, typeof reset === 'string' ? Date.parse(reset) : 0))
  // Embeddings and calls without input tokens stay out, or they would lower the hit rate.
  const isPrompt = and(gt(aiCalls.createdAt, since), gt(aiCalls.inputTokens, 0), sql`task_type <> 'embedding'`)
  const [found] = await acrossWorkspaces(db, () =>
    db
      .select({
        asked: sql<number>`count(*)::int`,
        hits: sql<number>`(count(*) filter (where cached_tokens > 0))::int`,
      })
      .from(aiCalls)
      .where(isPrompt),
  )
  return found ?? { asked: 0, hits: 0 }
}

const totalOf = (sums: Sums, name: 'measured' | 'input' | 'output' | 'cached' | 'kept' | 'notKept'): number =>
  sums.reduce((total, one) => total + one[name], 0)
/**
 * In percent with one decimal: 2 of 3 becomes 666.7, is rounded to 667 and gives 66.7. A whole of
 * 0 gives 0 instead of a division by zero.
 */
const share = (part: number, whole: number): number => (whole > 0 ? Math.round((part / whole) * 1000) / 10 : 0)
const percent = (part: number, whole: number): string => `${share(part, whole).toFixed(1)}%`
const average = (total: number, count: number): number => (count > 0 ? Math.round(total / count) : 0)

/**
 * A task that is not among the options gets -1 and so sorts before the others.
 */
const taskPlace = (task: string) => AITaskTypeOptions.findIndex(({ value }) => value === task)

/**
 * Sorted by task in the order of the options, then the first provider before standbys, then the
 * busiest first. A failed request counts among the requests too, so its time is part of the
 * average.
 */
const whoAnswered = (sums: Sums): AICacheStats['answered_by'] =>
  sums
    .filter(({ requests }) => requests > 0)
    .map(({ milliseconds, input, output, task_type, provider, model, is_standby, requests, failures }) => ({
      task_type,
      provider,
      model,
      is_standby,
      requests,
      failures,
      average_ms: average(milliseconds, requests),
      total_tokens: input + output,
    }))
    .sort(
      (one, other) =>
        taskPlace(one.task_type) - taskPlace(other.task_type) ||
        Number(one.is_standby) - Number(other.is_standby) ||
        other.requests - one.requests,
    )

/** The costs are told later, since a price may have to be asked for. */
type Uncosted = Omit<AICacheStats, 'cost_projection' | 'cost_savings'>

async function figures(
  db: Db,
  settings: Settings,
  now: Date,
): Promise<{ stats: Uncosted; main: Answerer | undefined; used: Used }> {
  const sums = await sumsSince(db, new Date(now.getTime() - month))
  // Embeddings are left out of the prompt cache figures only; the token totals and the costs below
  // include them.
  const prompts = sums.filter(({ task_type }) => task_type !== 'embedding')
  const [read, asked] = [totalOf(prompts, 'input'), totalOf(prompts, 'measured')]
  const [kept, notKept] = [totalOf(sums, 'kept'), totalOf(sums, 'notKept')]
  const cached = totalOf(prompts, 'cached')
  const recent = await lastHour(db, now)
  // The first answerer for all tasks is the one whose prices the costs are based on, whoever
  // really answered.
  const [main] = (await lineFor(db, settings, 'all')).answerers
  const [input, output] = [totalOf(sums, 'input'), totalOf(sums, 'output')]
  const stats = {
    realtime: {
      avg_hit_rate_pct: share(recent.hits, recent.asked),
      cache_hits: recent.hits,
      total_requests: recent.asked,
      last_updated: now.toISOString(),
    },
    prompt_cache: {
      hit_rate: percent(cached, read),
      total_requests: asked,
      avg_cache_read_tokens: average(cached, asked),
      avg_input_tokens: average(read, asked),
    },
    redis_cache: {
      hit_rate: percent(kept, kept + notKept),
      total_requests: kept + notKept,
      hits: kept,
      misses: notKept,
    },
    token_usage: {
      total_tokens: input + output,
      total_input_tokens: input,
      total_output_tokens: output,
      total_cache_read_tokens: cached,
    },
    answered_by: whoAnswered(sums),
  }
  // Here the questions include embeddings, because input and output do: the cost of one question
  // is the cost of all these tokens divided by this number.
  return { stats, main, used: { input, output, kept, asked: totalOf(sums, 'measured') } }
}

export const figureRoutes = serve(aiFiguresApi, {
  read: apart(async ({ transact, service: { settings }, now }) => {
    // The transaction ends before the costs are worked out, since a price list may have to be
    // fetched from the provider and would keep it open meanwhile.
    const { stats, main, used } = await transact((db) => figures(db, settings, now))
    return { ...stats, ...(await costsOf(main, used, settings.CNY_PER_USD, now)) }
  }),

  reset: async ({ db, now }) => {
    await db.delete(aiHours)
    // The moment is stored because the last hour is counted from calls that the reset leaves in
    // place.
    await saveSystemSetting(db, 'ai_figures_since', now.toISOString(), now)
    return { success: true }
  },

  /** Company by company, each in a transaction of its own. */
  clear: apart(async ({ transact }) => {
    // Only companies that have kept replies are visited, each once.
    const companies = await transact((db) =>
      acrossWorkspaces(db, () => db.selectDistinct({ id: aiReplyCache.workspaceId }).from(aiReplyCache)),
    )
    let cleared = 0
    for (const { id } of companies) {
      // If one company fails, those before it stay emptied, but the log entry below is then not
      // written.
      const { rowCount } = await transact((db) => within(db, id, () => forgetReplies(db)))
      cleared += rowCount ?? 0
    }
    // One entry with the total of all companies, in a last transaction.
    await transact((db) => logAct(db, { action: 'delete', entityType: 'ai_reply', affectedRows: cleared }))
    return { cleared_count: cleared }
  }),
})
