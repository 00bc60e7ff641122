import { and, asc, eq, sql } from 'drizzle-orm'
import { embedTexts, vectorModel } from '../../ai/index.ts'
import { apart, type Transact } from '../../core/http/serve.ts'
import { returningJob } from '../../core/jobs/jobs.ts'
import { Refusal } from '../../core/refusal.ts'
import type { Settings } from '../../core/settings.ts'
import type { KnowledgeRow } from './knowledge.ts'
import { knowledgeItems } from './tables.ts'

const atOnce = 20
const mostBatches = 50

/** Gives each published entry its vector, where the platform has a model for them. */
export const embedKnowledge = returningJob(
  'vectors of knowledge',
  { minutes: 10 },
  apart(async ({ service, transact }) => {
    const model = await transact((db) => vectorModel(db, service.settings))
    if (!model) return
    const isWaiting = and(eq(knowledgeItems.isPublished, true), sql`embedding_model is distinct from ${model}`)
    for (let batch = 0; batch < mostBatches; batch++) {
      const rows = await transact((db) =>
        db.select().from(knowledgeItems).where(isWaiting).orderBy(asc(knowledgeItems.id)).limit(atOnce),
      )
      if (rows.length === 0) return
      const vectors = await embedTexts(
        service.settings,
        transact,
        model,
        rows.map(({ question, tags }) => [question, ...tags].join(' ')),
      )
      await transact(async (db) => {
        for (const [place, { id, question, tags }] of rows.entries()) {
          await db
            .update(knowledgeItems)
            .set({ embedding: vectors[place], embeddingModel: model, vectorizationStatus: 'completed' })
            .where(and(eq(knowledgeItems.id, id), eq(knowledgeItems.question, question), eq(knowledgeItems.tags, tags)))
        }
      })
    }
  }),
)

/** How far an entry has to stand out from the others; each model has its own measure of what is alike. */
const standingOut = 0.35

/** The entries that mean what is asked, with how much they stand out. None where no model makes vectors. */
export async function hitsByMeaning(
  settings: Settings,
  transact: Transact,
  question: string,
  items: readonly KnowledgeRow[],
): Promise<Map<string, number>> {
  const model = await transact((db) => vectorModel(db, settings))
  const known = items.filter(({ embeddingModel }) => model && embeddingModel === model)
  if (!model || known.length === 0) return new Map()
  const [asked = []] = await embedTexts(settings, transact, model, [question]).catch((error: unknown) => {
    // Its words can still be found.
    if (error instanceof Refusal) return []
    throw error
  })
  const alike = known.map(({ id, embedding }) => [id, likeness(asked, embedding ?? [])] as const)
  const usual = alike.reduce((sum, [, like]) => sum + like, 0) / alike.length
  return new Map(
    alike.map(([id, like]) => [id, (like - usual) / (1 - usual)] as const).filter(([, out]) => out >= standingOut),
  )
}

function likeness(one: readonly number[], other: readonly number[]): number {
  const product = (left: readonly number[], right: readonly number[]) =>
    left.reduce((sum, value, place) => sum + value * (right[place] ?? 0), 0)
  return product(one, other) / Math.sqrt(product(one, one) * product(other, other)) || 0
}
