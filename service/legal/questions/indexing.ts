import { createHash } from 'node:crypto'
import { and, asc, eq, exists, inArray, isNotNull, isNull, not, or, type SQL, sql } from 'drizzle-orm'
import { wayOfReading, wordsIn } from '#domain/legal/questions/asked.ts'
import { embedTexts, vectorModel } from '../../ai/index.ts'
import type { Db } from '../../core/database/database.ts'
import { apart, type Transact } from '../../core/http/serve.ts'
import { enqueue, job, returningJob } from '../../core/jobs/jobs.ts'
import { Refusal } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import type { Settings } from '../../core/settings.ts'
import { placeNamed } from './places.ts'
import { type KnowledgeRow, knowledgeIndex, knowledgeItems } from './tables.ts'

const atOnce = 20

/** A release may read texts otherwise than the one before: then the job makes all rows anew. */
const readBy = createHash('sha256').update(wayOfReading).digest('base64url')

/** Whether an entry can be found as it stands now: by its words, and by its meaning where a model makes vectors. */
export async function isFindable(db: Db, settings: Settings): Promise<SQL<boolean>> {
  const model = await vectorModel(db, settings)
  const row = db
    .select({ found: sql`1` })
    .from(knowledgeIndex)
    .where(
      and(
        sql`knowledge_index.item_id = knowledge_items.id and knowledge_index.version = knowledge_items.version`,
        eq(knowledgeIndex.readBy, readBy),
        model ? eq(knowledgeIndex.embeddingModel, model) : undefined,
      ),
    )
  return exists(row) as SQL<boolean>
}

/** Takes the next entries that wait, and lets them be found by their words at once. */
const indexWords = (service: Service, transact: Transact): Promise<KnowledgeRow[]> =>
  transact(async (db) => {
    const rows = await db
      .select()
      .from(knowledgeItems)
      .where(
        and(
          eq(knowledgeItems.isPublished, true),
          or(eq(knowledgeItems.vectorizationStatus, 'queued'), not(await isFindable(db, service.settings))),
        ),
      )
      .orderBy(asc(knowledgeItems.id))
      .limit(atOnce)
      .for('update', { skipLocked: true })
    for (const row of rows) {
      const { question, tags, answer } = row
      const told = [...wordsIn([question, ...tags, answer].join(' '))]
      const words = sql`array_to_tsvector(${sql.param(told)}::text[])`
      const made = { version: row.version, place: row.place, words, readBy }
      await db
        .insert(knowledgeIndex)
        .values({ itemId: row.id, ...made })
        .onConflictDoUpdate({ target: knowledgeIndex.itemId, set: { ...made, embedding: null, embeddingModel: null } })
    }
    await tellStatus(db, rows, 'processing')
    return rows
  })

/** Of entries that have changed since, nothing is said. */
async function tellStatus(db: Db, rows: readonly KnowledgeRow[], status: 'processing' | 'completed' | 'failed') {
  for (const { id, version } of rows) {
    await db
      .update(knowledgeItems)
      .set({ vectorizationStatus: status })
      .where(and(eq(knowledgeItems.id, id), eq(knowledgeItems.version, version), eq(knowledgeItems.isPublished, true)))
  }
}

async function embed({ settings }: Service, transact: Transact, rows: readonly KnowledgeRow[]): Promise<void> {
  const model = await transact((db) => vectorModel(db, settings))
  if (!model) return
  const texts = rows.map(({ question, tags }) => [question, ...tags].join(' '))
  const vectors = await embedTexts(settings, transact, model, texts)
  await transact(async (db) => {
    for (const [place, { id, version }] of rows.entries()) {
      await db
        .update(knowledgeIndex)
        .set({ embedding: vectors[place], embeddingModel: model })
        .where(and(eq(knowledgeIndex.itemId, id), eq(knowledgeIndex.version, version)))
    }
  })
}

/** Of entries that came before places were kept. */
async function placeEntries(db: Db): Promise<void> {
  const { id, jurisdiction, place } = knowledgeItems
  const rows = await db
    .selectDistinct({ jurisdiction })
    .from(knowledgeItems)
    .where(and(isNull(place), isNotNull(jurisdiction)))
  for (const { jurisdiction: name } of rows) {
    const found = placeNamed(name ?? '')
    if (!found) continue
    const isThere = and(isNull(place), eq(jurisdiction, name ?? ''))
    const placed = await db.update(knowledgeItems).set({ place: found }).where(isThere).returning({ id })
    await db
      .update(knowledgeIndex)
      .set({ place: found })
      .where(
        inArray(
          knowledgeIndex.itemId,
          placed.map((entry) => entry.id),
        ),
      )
  }
}

async function indexWaiting(service: Service, transact: Transact): Promise<void> {
  await transact(placeEntries)
  for (let rows = await indexWords(service, transact); rows.length > 0; rows = await indexWords(service, transact)) {
    try {
      await embed(service, transact, rows)
    } catch (error) {
      await transact((db) => tellStatus(db, rows, 'failed'))
      // The job that returns tries it again.
      if (error instanceof Refusal) return
      throw error
    }
    await transact((db) => tellStatus(db, rows, 'completed'))
  }
}

/** Also for what comes with a release, and once the platform has another model. */
export const indexKnowledge = returningJob(
  'index of knowledge',
  { minutes: 10 },
  apart(({ service, transact }) => indexWaiting(service, transact)),
)
export const indexPublished = job<object>(
  'index of published knowledge',
  apart(({ service, transact }) => indexWaiting(service, transact)),
)

/** Makes an entry's row anew, within seconds. */
export async function indexSoon(db: Db, id: string, now: Date): Promise<void> {
  await db.update(knowledgeItems).set({ vectorizationStatus: 'queued' }).where(eq(knowledgeItems.id, id))
  await enqueue(db, indexPublished, {}, { now, key: 'all' })
}

/** From this moment on, nobody finds what these entries said. */
export const dropFromIndex = (db: Db, ids: string[]) =>
  db.delete(knowledgeIndex).where(inArray(knowledgeIndex.itemId, ids))
