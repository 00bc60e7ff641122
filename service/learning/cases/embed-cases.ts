/*
 * Gets vectors for learning cases from the embedding model and stores them. One call first learns
 * from vouchers still waiting, then picks the oldest cases without a vector of the current model
 * and sends them in small batches. Each batch is read in one transaction, sent to the model, and
 * stored in another. Whether the company still allows it is checked in both, and a case that has
 * changed in between is left for a later call.
 */
import { and, asc, eq, inArray, isNotNull, sql } from 'drizzle-orm'
import type { EmbeddingBatchResult } from '#domain/ai/api.ts'
import { learningChoicesOf } from '#domain/learning/choices.ts'
import { embedTexts, vectorModel } from '../../ai/index.ts'
import { type Db, standingOf } from '../../core/database/database.ts'
import type { Transact } from '../../core/http/serve.ts'
import { Refusal, refuse } from '../../core/refusal.ts'
import type { Settings } from '../../core/settings.ts'
import { workspaces } from '../../core/tables.ts'
import { hideNames } from '../names/known-names.ts'
import { learningCases } from '../tables.ts'
import { learnFromVouchers } from './from-vouchers.ts'

/**
 * With 250 cases waiting, one call takes 100 in five questions and reports 150 left if all
 * succeed.
 */
const casesPerCall = 100
const casesPerQuestion = 20

/** Gives the oldest cases that wait for a vector theirs. No transaction is open while the model works. */
export async function embedCases(
  settings: Settings,
  workspaceId: string,
  transact: Transact,
): Promise<EmbeddingBatchResult> {
  const model = await transact((db) => vectorModel(db, settings))
  if (!model) throw refuse(409, 'EMBEDDING_NOT_CONFIGURED', '请先配置并启用 Embedding 模型')
  // What was posted a moment ago belongs to it.
  while (await transact((db) => learnFromVouchers(db, workspaceId, standingOf(db).now ?? new Date())));
  const { ids, total } = await transact(async (db) => {
    await checkLearning(db, workspaceId)
    const next = await db
      .select({ id: learningCases.id })
      .from(learningCases)
      .where(isWaiting(model))
      .orderBy(asc(learningCases.id))
      .limit(casesPerCall)
    // Counts everything that waits, not just the cases picked, so the answer can say how many
    // remain.
    return { ids: next.map(({ id }) => id), total: await db.$count(learningCases, isWaiting(model)) }
  })
  const errors: string[] = []
  let processed = 0
  let failure = ''
  for (let start = 0; start < ids.length; start += casesPerQuestion) {
    const batch = ids.slice(start, start + casesPerQuestion)
    try {
      processed += await embedBatch(settings, model, workspaceId, batch, transact)
    } catch (error) {
      // A refusal costs only its own batch: its cases are listed as errors and the next batch is
      // tried. Anything else ends the call, though batches already stored stay stored.
      if (!(error instanceof Refusal)) throw error
      failure = error.message
      errors.push(...batch.map((id) => `${id}: ${error.message}`))
    }
  }
  const failed = errors.length
  const data = { processed, total, failed, model, errors }
  // Fails only if nothing was stored and something went wrong. With 80 stored and 20 failed it is
  // a success that lists 20 errors.
  if (processed === 0 && failed > 0) {
    return { success: false, error: failure, data: { ...data, message: '没有学习案例完成向量化' } }
  }
  // Includes the failed ones: 110 waiting and 80 processed leave 30.
  const left = total - processed
  const message = left > 0 ? `还有 ${left} 条学习案例待同步，请再次同步` : '所有学习案例已完成向量化'
  return { success: true, data: { ...data, message } }
}

/** Asked again before each question and each answer's storing: people may switch learning off meanwhile. */
async function checkLearning(db: Db, workspaceId: string): Promise<void> {
  const [company] = await db.select().from(workspaces).where(eq(workspaces.id, workspaceId))
  if (!company?.aiFeaturesEnabled) throw refuse(409, 'AI_NOT_AVAILABLE', 'AI 功能已关闭，请先启用 AI 功能')
  if (!learningChoicesOf(company.settings).enabled) {
    throw refuse(409, 'LEARNING_DISABLED', '工作区学习已关闭，请先在“AI 对话”设置中开启')
  }
  if (!company.embeddingEnabled) throw refuse(409, 'LEARNING_DISABLED', '请先启用 Embedding 智能学习')
}

/**
 * A case without a vector has null as its model, and a plain inequality would never match null. A
 * case embedded with another model waits again as well.
 */
const isWaiting = (model: string) =>
  and(
    eq(learningCases.lifecycleState, 'active'),
    isNotNull(learningCases.learnedAt),
    sql`${learningCases.embeddingModel} is distinct from ${model}`,
  )

/** Answers how many cases got their vector; those that have changed or gone meanwhile don't. */
async function embedBatch(
  settings: Settings,
  model: string,
  workspaceId: string,
  ids: string[],
  transact: Transact,
): Promise<number> {
  // Names are hidden once more, so one that became known after the summary was written isn't sent.
  // The stored summary is kept beside it for the comparison when storing.
  const { cases, texts } = await transact(async (db) => {
    await checkLearning(db, workspaceId)
    const cases = await db
      .select({ id: learningCases.id, summary: learningCases.summary })
      .from(learningCases)
      .where(and(inArray(learningCases.id, ids), isWaiting(model)))
    return {
      cases,
      texts: await hideNames(
        db,
        cases.map(({ summary }) => summary),
      ),
    }
  })
  if (cases.length === 0) return 0
  const vectors = await embedTexts(settings, transact, model, texts)
  return transact(async (db) => {
    await checkLearning(db, workspaceId)
    let stored = 0
    for (const [i, { id, summary }] of cases.entries()) {
      // If the case was learnt anew meanwhile, its summary differs, no row matches and the
      // outdated vector is dropped.
      const { rowCount } = await db
        .update(learningCases)
        .set({ embedding: vectors[i], embeddingModel: model })
        .where(and(eq(learningCases.id, id), eq(learningCases.summary, summary), isWaiting(model)))
      stored += rowCount ?? 0
    }
    return stored
  })
}
