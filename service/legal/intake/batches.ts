/*
 * Takes in a batch of contract files, has each read into a draft with a plan, and reports how far
 * the batch has come. beginBatch stores the files as pending items and enqueues the job; the job
 * turns each into a success or a failure; retryBatch sets failures worth another try back to
 * pending and enqueues the job again. The items' status is the shared state throughout: the job
 * picks up only pending ones, and the batch's own status is counted from them on reading.
 */
import { and, asc, eq, inArray, lt, sql } from 'drizzle-orm'
import type { ContractIngestionBatch, ContractIngestionItem, IntakeFile } from '#domain/legal/contracts/intake-api.ts'
import { plainName } from '#domain/text.ts'
import { plansOf } from '../../agent/index.ts'
import type { Db } from '../../core/database/database.ts'
import { DatabaseGone } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import { fairTurns } from '../../core/fair-turns.ts'
import { apart } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { enqueue, job } from '../../core/jobs/jobs.ts'
import { logError } from '../../core/log.ts'
import { existingId, notFound, Refusal } from '../../core/refusal.ts'
import { contracts, ingestionBatches, ingestionItems } from '../contracts/tables.ts'
import { planHours } from '../contracts/tools.ts'
import { proposeContract, type Reader } from './propose.ts'

type ItemRow = typeof ingestionItems.$inferSelect
/**
 * What a reading writes back to its item. Fields left out keep their stored value.
 */
type Outcome = Partial<typeof ingestionItems.$inferInsert>

/** A batch of fifty mustn't keep others from theirs. */
const inTurn = fairTurns('contract intake', { atOnce: 8, perPerson: 3, perCompany: 3 })

/** Reads the files of a batch, each on its own. Begun anew, it goes on with those that are left. */
export const readBatch = job<{ batchId: string }>(
  'contract intake',
  apart(async ({ input: { batchId }, workspaceId = '', service, transact, aside }) => {
    // This transaction ends before any file is read, so none stays open through the slow part.
    const { batch, items } = await transact(async (db) => {
      const [batch] = await db.select().from(ingestionBatches).where(eq(ingestionBatches.id, batchId))
      const isLeft = and(eq(ingestionItems.batchId, batchId), eq(ingestionItems.status, 'pending'))
      return {
        batch,
        items: await db.select().from(ingestionItems).where(isLeft).orderBy(asc(ingestionItems.position)),
      }
    })
    // The batch may be gone by the time the job runs, as beginBatch deletes a person's old ones.
    const userId = batch?.createdBy
    if (!userId) return
    const read = async (item: ItemRow): Promise<Outcome> => {
      const { id, tries, fileUrl, fileName, mimeType } = item
      const file = { fileUrl, fileName, ...(mimeType && { mimeType }) }
      // The item's id becomes the draft's id, by which readBatchOf later finds the stored
      // contract. A retry raises `tries` and so gets a new key, while a job begun anew repeats the
      // old one.
      const wanted = { file, draftId: id, key: `${id} ${tries}` }
      const { action_plan: plan, data } = await proposeContract(service, transact, { workspaceId, userId }, wanted)
      const { draft, missingFields, warnings } = data
      // Without a plan there is nothing to confirm. The draft is kept all the same, and the error
      // lists the missing fields.
      if (!plan) return { status: 'failed', draft, warnings, errorCode: `缺少${missingFields.join('、')}` }
      return {
        status: 'success',
        draft,
        warnings: [...warnings, ...(plan.preview_payload.warnings ?? [])],
        planId: plan.id,
      }
    }
    const readAndKeep = async (item: ItemRow) => {
      // The null clears an earlier error unless the outcome brings its own. Catching here keeps
      // one bad file from stopping the others.
      const outcome = { errorCode: null, ...(await read(item).catch(failureOf)) }
      // Each outcome is stored as soon as its file is read, so progress shows and a job begun anew
      // skips the file.
      await transact((db) => db.update(ingestionItems).set(outcome).where(eq(ingestionItems.id, item.id)))
    }
    await aside(() => Promise.all(items.map((item) => inTurn({ userId, workspaceId }, () => readAndKeep(item)))))
  }),
  ({ db, input: { batchId } }) =>
    db
      .update(ingestionItems)
      .set(interrupted)
      .where(and(eq(ingestionItems.batchId, batchId), eq(ingestionItems.status, 'pending'))),
)

const interrupted = { status: 'failed', errorCode: '识别中断，请重试', isRetryable: true } as const

function failureOf(error: unknown): Outcome {
  // Without a database no outcome can be kept, so the error goes on to the job and the item stays
  // pending.
  if (error instanceof DatabaseGone) throw error
  if (error instanceof Refusal) {
    // A refusal with status 503 may be retried; one with 422 may not, unless its code is
    // AI_DISABLED.
    const { code, message } = error.body
    // Only what lies outside of the file may be better another time.
    return { status: 'failed', errorCode: message, isRetryable: error.status >= 500 || code === 'AI_DISABLED' }
  }
  // Anything unforeseen is logged, and the person sees only that reading was interrupted and may
  // be retried.
  logError(error, { reading: 'contract' })
  return interrupted
}

export async function beginBatch(
  db: Db,
  { workspaceId, userId }: Reader,
  files: IntakeFile[],
  now: Date,
): Promise<string> {
  // With their plans, older ones have lost what they were kept for.
  const isOver = lt(ingestionBatches.createdAt, new Date(now.getTime() - planHours * 3_600_000))
  // Only the same person's batches are cleared, whenever they begin another.
  await db.delete(ingestionBatches).where(and(eq(ingestionBatches.createdBy, userId), isOver))
  const id = newId(now.getTime())
  await db.insert(ingestionBatches).values({ workspaceId, id, createdBy: userId, createdAt: now })
  const items = files.map((file, position) => ({
    workspaceId,
    id: newId(now.getTime()),
    batchId: id,
    position,
    ...file,
  }))
  await insertRows(db, ingestionItems, items)
  // Comes last, since the job reads the batch and items stored above.
  await enqueue(db, readBatch, { batchId: id }, { now, workspaceId })
  return id
}

/** A batch is whoever's it was that handed the files in: so are its plans. */
async function ownBatch(db: Db, userId: string, id: string): Promise<string> {
  const isOwn = and(eq(ingestionBatches.id, existingId(id, '上传批次')), eq(ingestionBatches.createdBy, userId))
  // Somebody else's batch is refused just like one that doesn't exist.
  if ((await db.$count(ingestionBatches, isOwn)) === 0) throw notFound('上传批次')
  return id
}

export async function retryBatch(db: Db, { workspaceId, userId }: Reader, id: string, now: Date): Promise<void> {
  const batchId = await ownBatch(db, userId, id)
  const worthIt = and(
    eq(ingestionItems.batchId, batchId),
    eq(ingestionItems.status, 'failed'),
    eq(ingestionItems.isRetryable, true),
  )
  // Once pending, an item no longer matches `worthIt`, so asking twice neither counts a second try
  // nor enqueues a second job.
  const again = await db
    .update(ingestionItems)
    .set({ status: 'pending', errorCode: null, isRetryable: false, tries: sql`${ingestionItems.tries} + 1` })
    .where(worthIt)
  if (again.rowCount) await enqueue(db, readBatch, { batchId }, { now, workspaceId })
}

/** Of two copies in one batch, the ledger knows neither yet. */
function twinOf({ draft, position }: ItemRow, rows: readonly ItemRow[]): ItemRow | undefined {
  // Without both a title and a counterparty, too little is known to call anything a copy.
  if (!draft?.title || !draft.counterpartyName) return undefined
  const { contractNumber: number, title, counterpartyName: partner } = draft
  const isSame = (one: string, other: string) => plainName(one) === plainName(other)
  // Only earlier files are compared, so of two copies just the later is marked. If both have a
  // number, the numbers decide: A-1 and A-2 under one title aren't twins. If either lacks one, the
  // titles decide.
  return rows.find(
    ({ draft: other, position: place }) =>
      place < position &&
      other &&
      isSame(other.counterpartyName, partner) &&
      (number && other.contractNumber ? number === other.contractNumber : isSame(other.title, title)),
  )
}

export async function readBatchOf(db: Db, userId: string, id: string, now: Date): Promise<ContractIngestionBatch> {
  const batchId = await ownBatch(db, userId, id)
  const rows = await db
    .select()
    .from(ingestionItems)
    .where(eq(ingestionItems.batchId, batchId))
    .orderBy(asc(ingestionItems.position))
  const planIds = rows.flatMap(({ planId }) => planId ?? [])
  const plans = await plansOf(db, userId, planIds, now)
  const itemIds = rows.map(({ id }) => id)
  // Items whose id is the draft id of a stored contract have made it into the ledger.
  const stored = await db
    .select({ id: contracts.id, itemId: contracts.draftId })
    .from(contracts)
    .where(inArray(contracts.draftId, itemIds))
  const contractOf = new Map(stored.map(({ id, itemId }) => [itemId, id]))
  const countOf = (wanted: ItemRow['status']) => rows.filter(({ status }) => status === wanted).length
  const left = countOf('pending')
  const items = rows.map((row): ContractIngestionItem => {
    const plan = row.planId && plans.get(row.planId)
    const contractId = contractOf.get(row.id)
    const twin = twinOf(row, rows)
    return {
      id: row.id,
      fileName: row.fileName,
      status: row.status,
      ...(plan && { result: { action_plan: plan } }),
      ...(contractId && { contractId }),
      ...(row.draft && { draft: row.draft }),
      warnings: twin ? [...row.warnings, `与 ${twin.fileName} 可能重复`] : row.warnings,
      ...(row.errorCode && { errorCode: row.errorCode }),
      retryable: row.isRetryable,
    }
  })
  // Of five items, five pending make the batch pending, two make it processing with three
  // processed, and none makes it completed. Zero is tested first, so a batch without items counts
  // as completed.
  return {
    id: batchId,
    status: left === 0 ? 'completed' : left === rows.length ? 'pending' : 'processing',
    totalItems: rows.length,
    processedItems: rows.length - left,
    successItems: countOf('success'),
    failedItems: countOf('failed'),
    items,
  }
}
