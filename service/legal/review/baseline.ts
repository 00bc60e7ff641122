/*
 * Keeps the stored review of a contract's original in step with its file. When a contract is
 * saved, the digest of its file decides whether the earlier review still holds. If not, the row is
 * deleted, its clauses are let go by digest, and a new row is queued for reviewContract. When a
 * contract is removed, its reviews go the same way.
 */
import { eq } from 'drizzle-orm'
import type { AnswerTo } from '../../core/events.ts'
import { findFile } from '../../core/files/files.ts'
import { newId } from '../../core/ids.ts'
import { enqueue } from '../../core/jobs/jobs.ts'
import { workspaces } from '../../core/tables.ts'
import type { contractRemoved, contractSaved } from '../contracts/happenings.ts'
import { reviewContract } from './jobs.ts'
import { forgetClauses } from './reviews.ts'
import { contractReviews } from './tables.ts'

/** The original of each contract is read by itself, so that its list tells of risks and two contracts can be compared. */
export const reviewOriginal: AnswerTo<typeof contractSaved> = async (db, { contract, userId, now }) => {
  const { workspaceId, id: contractId, fileUrl, fileName } = contract
  const ofContract = eq(contractReviews.contractId, contractId)
  const [before] = await db.select().from(contractReviews).where(ofContract)
  const file = fileUrl ? await findFile(db, fileUrl) : undefined
  // Compared by content, so the same file under another name or URL isn't read twice.
  if (before && before.digest === file?.sha256) return
  if (before) {
    await db.delete(contractReviews).where(ofContract)
    await forgetClauses(db, before.digest)
  }
  const [company] = await db.select({ isOn: workspaces.aiFeaturesEnabled }).from(workspaces)
  // The outdated review is already gone here, even if the file was taken away or AI features are
  // off.
  if (!file || !fileUrl || !company?.isOn) return
  const id = newId(now.getTime())
  await db.insert(contractReviews).values({
    workspaceId,
    id,
    contractId,
    fileUrl,
    fileName: fileName ?? file.title,
    digest: file.sha256,
    perspective: 'neutral',
    createdBy: userId,
    createdAt: now,
  })
  await enqueue(db, reviewContract, { reviewId: id }, { now, workspaceId })
}

export const dropReviews: AnswerTo<typeof contractRemoved> = async (db, { contract }) => {
  const removed = await db.delete(contractReviews).where(eq(contractReviews.contractId, contract.id)).returning()
  // The digests come from the delete itself, since the rows can't be asked afterwards.
  for (const { digest } of removed) await forgetClauses(db, digest)
}
