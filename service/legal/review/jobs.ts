/*
 * Carries out a queued review and stores its outcome. The job marks the row as processing and
 * loads the file in one transaction, has the file read aside, and writes findings or a problem in
 * another. The closing writes go through stillWaits, so a late result can't land on a row that is
 * done or has another digest. Errors leave a failed status, and the job's second function sets the
 * same status from the review's id alone.
 */
import { and, eq, ne } from 'drizzle-orm'
import { noteChange } from '../../core/audit/audit.ts'
import { DatabaseGone, type Db } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import { fields } from '../../core/fields.ts'
import { findFile } from '../../core/files/files.ts'
import { apart } from '../../core/http/serve.ts'
import { job } from '../../core/jobs/jobs.ts'
import { logError } from '../../core/log.ts'
import { workspaces } from '../../core/tables.ts'
import { type Reviewed, reviewFile } from './judging/review-file.ts'
import type { StoredReview } from './reviews.ts'
import { contractClauses, contractReviews } from './tables.ts'

/** It may have been deleted meanwhile, or wait for another file. */
const stillWaits = ({ id, digest }: StoredReview) =>
  and(eq(contractReviews.id, id), eq(contractReviews.digest, digest), ne(contractReviews.status, 'done'))

/**
 * The contract type isn't among them: keep writes it itself, with a fallback.
 */
const foundFields = fields('perspective summary risk_items missing_clauses suggestions ai_confidence provider')

async function keep(db: Db, review: StoredReview, { clauses, ...found }: Reviewed): Promise<void> {
  const { workspaceId, digest } = review
  // Only red and yellow count as risks: one red, two yellow and five green items give a riskCount
  // of 3.
  const [kept] = await db
    .update(contractReviews)
    .set({
      status: 'done',
      ...foundFields.toRow(found),
      contractType: found.contract_type ?? 'other',
      mayHoldWages: found.contract_type === 'labor',
      riskCount: found.risk_items.filter(({ level }) => level !== 'green').length,
    })
    .where(stillWaits(review))
    .returning({ id: contractReviews.id })
  // No row means that this result came too late, so its clauses aren't stored either. Reviews of
  // the same file share their clauses by digest; the second one adds none.
  if (!kept || (await db.$count(contractClauses, eq(contractClauses.digest, digest))) > 0) return
  // The position in this list is what later readers sort by.
  const rows = clauses.map(({ place, type, text }, position) => ({
    workspaceId,
    digest,
    position,
    place,
    clauseType: type,
    content: text,
  }))
  await insertRows(db, contractClauses, rows)
}

/** Of a contract's own original nobody waits to hear why it can't be read. */
async function giveUp(db: Db, review: StoredReview, errorMsg: string): Promise<void> {
  // With the row gone, the next saving of the contract finds no earlier review and can start a new
  // one.
  if (review.contractId) await db.delete(contractReviews).where(stillWaits(review))
  else await db.update(contractReviews).set({ status: 'failed', errorMsg }).where(stillWaits(review))
}

/**
 * Unlike giveUp it keeps the row of a contract's original too, so that a repeated job still finds
 * it by id.
 */
async function noteInterruption(db: Db, review: StoredReview): Promise<void> {
  await db.update(contractReviews).set({ status: 'failed', errorMsg: '处理中断，请稍后重试' }).where(stillWaits(review))
  noteChange(db, 'contract_review')
}

export const reviewContract = job<{ reviewId: string }>(
  'contract review',
  apart(async ({ input, service, transact, aside }) => {
    const { review, file, company } = await transact(async (db) => {
      // Failed and processing rows are taken up again, done ones aren't. So a job that runs twice
      // doesn't repeat a finished review.
      const [review] = await db
        .update(contractReviews)
        .set({ status: 'processing' })
        .where(and(eq(contractReviews.id, input.reviewId), ne(contractReviews.status, 'done')))
        .returning()
      const [company] = await db.select({ name: workspaces.name, legalName: workspaces.legalName }).from(workspaces)
      return { review, company, file: review && (await findFile(db, review.fileUrl)) }
    })
    if (!review) return
    const { perspective, focus, playbookId, createdBy: userId, contractId } = review
    try {
      // The await keeps a failure of giveUp inside this try; a bare return would carry it past the
      // catch.
      if (!file) return await transact((db) => giveUp(db, review, '文件已被删除'))
      const wish = { perspective, focus, playbookId }
      const readsFor = contractId && company ? { readsFor: company } : {}
      const found = await aside(() => reviewFile(service, transact, { file, userId, wish, ...readsFor }))
      await transact(async (db) => {
        // The outcome and the note of the change share a transaction: neither is kept without the
        // other.
        await ('problem' in found ? giveUp(db, review, found.problem) : keep(db, review, found))
        noteChange(db, 'contract_review')
      })
    } catch (error) {
      // Without a database the interruption can't be noted either, so the error goes straight up.
      if (error instanceof DatabaseGone) throw error
      await transact((db) => noteInterruption(db, review))
      // People upload again; the original of a contract is tried again by itself.
      if (contractId) throw error
      logError(error, { review: review.id })
    }
  }),
  async ({ db, input }) => {
    const [review] = await db.select().from(contractReviews).where(eq(contractReviews.id, input.reviewId))
    // A review that got done after all keeps its result, since stillWaits matches no done row.
    if (review) await noteInterruption(db, review)
  },
)
