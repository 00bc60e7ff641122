/*
 * Checks a request, stores the review and queues the work, all inside one transaction, so a
 * refusal or failure on the way leaves neither a review nor a job behind. The insert itself
 * decides whether the request is new, and only a new one gets its file linked, its act logged and
 * its job queued. The answer is the same for a first and a repeated request.
 */
import { and, eq } from 'drizzle-orm'
import { largestReviewedFile, tooLargeToReview } from '#domain/legal/review/files.ts'
import type { Asking } from '../../agent/index.ts'
import { logAct } from '../../core/audit/audit.ts'
import { linkFiles, usableFile } from '../../core/files/files.ts'
import { newId } from '../../core/ids.ts'
import { enqueue } from '../../core/jobs/jobs.ts'
import { refuse } from '../../core/refusal.ts'
import { reviewContract } from './jobs.ts'
import { playbookOf } from './judging/playbooks.ts'
import { reviewedFiles } from './reviews.ts'
import { contractReviews } from './tables.ts'

/** Begins a review and answers with its id at once. What is sent twice under one key is reviewed once. */
export const submitReview = ({ question: body, user, member, now, transact }: Asking) =>
  transact(async (db) => {
    const { workspaceId } = member
    // Only the first attachment is reviewed; further ones are ignored.
    const [fileUrl] = body.attachment_urls ?? []
    if (!fileUrl) throw refuse(422, 'CONTRACT_MISSING', '请先上传合同文件')
    if (body.playbook_id && !playbookOf(body.playbook_id)) {
      throw refuse(422, 'PLAYBOOK_NOT_FOUND', '审查模板不存在，请重新选择')
    }
    // The key sent along becomes the id of the review, which is how a repeat meets the row of the
    // first request.
    const id = body.idempotency_key ?? newId(now.getTime())
    const file = await usableFile(db, { user, member }, fileUrl)
    if (file.size > largestReviewedFile) throw refuse(422, 'FILE_TOO_LARGE', tooLargeToReview)
    const stored = await db
      .insert(contractReviews)
      .values({
        workspaceId,
        id,
        fileUrl,
        fileName: file.title,
        digest: file.sha256,
        perspective: body.review_perspective ?? 'neutral',
        focus: body.review_custom_prompt?.trim() || null,
        playbookId: body.playbook_id,
        createdBy: user.id,
        createdAt: now,
      })
      .onConflictDoNothing()
    // No row means that the id is taken. If the same user took it, the earlier review is answered
    // and stays as it was, even if the repeat names another file. If it was somebody else, the
    // request is refused rather than giving away their review.
    if (stored.rowCount === 0) {
      const own = and(eq(contractReviews.id, id), eq(contractReviews.createdBy, user.id))
      if ((await db.$count(contractReviews, own)) === 0) throw refuse(409, 'CONFLICT', '这次提交已被使用，请重新上传')
    } else {
      await linkFiles(db, { user, member }, reviewedFiles, id, [fileUrl])
      await logAct(db, {
        action: 'create',
        entityType: 'contract_review',
        entityId: id,
        entityDescription: file.title,
      })
      // Queued last and with the same db, so the job belongs to the transaction that stores the
      // review it points to.
      await enqueue(db, reviewContract, { reviewId: id }, { now, workspaceId })
    }
    return { answer: '合同已提交，正在审查。', review_id: id }
  })
