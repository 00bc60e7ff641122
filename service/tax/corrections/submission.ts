/*
 * Takes a correction from the final confirmation to the tax authority's answer. confirmSubmission
 * records who agreed to which figures, recordReceipt then marks the return as submitted, and
 * recordAcceptance closes it as accepted or in need of correction. Each begins with takeTask,
 * which admits one status and one version, and ends with saveTask. The last two also need a pair
 * of screenshots, which keepPictures checks and links to the task.
 */
import { isDeepStrictEqual } from 'node:util'
import type { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import { buildSubmissionDisclosure, type SubmissionDisclosure } from '#domain/tax/corrections/disclosure.ts'
import { quarterlyStep } from '#domain/tax/corrections/portal-steps.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { linkFiles, usableFile } from '../../core/files/files.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { changedMeanwhile, refuse } from '../../core/refusal.ts'
import { issueSteps } from './steps.ts'
import { type Acting, correctionFiles, readTask, saveTask, takeTask } from './tasks.ts'

/** Nobody confirms figures that aren't those of the return. */
export async function confirmSubmission(
  acting: Acting,
  taskId: string,
  version: number,
  disclosure: SubmissionDisclosure,
): Promise<TaxCorrectionTask> {
  const { db, userId, now } = acting
  const task = await takeTask(db, taskId, ['WAITING_FOR_SUBMISSION_CONFIRMATION'], version)
  // Confirming leaves the status as it is, so this time is what tells a second confirmation from
  // the first, and what recordReceipt looks for.
  if (task.authorizedAt) throw changedMeanwhile('提交前确认已经完成，请由本人在门户提交后登记回执')
  // Built anew from the stored task, so figures sent by the caller are compared and never taken
  // over unchecked.
  const expected = buildSubmissionDisclosure(await readTask(acting, taskId))
  // The order of properties doesn't matter, but types do: the number 1 and the text "1" differ. A
  // task that yields no disclosure is refused as well.
  if (!expected || !isDeepStrictEqual(disclosure, expected)) {
    throw refuse(422, 'DISCLOSURE_MISMATCH', '确认内容与当前底稿不一致，请刷新并重新核对后再确认')
  }
  if (!expected.tax_authority) {
    throw refuse(422, 'TAX_AUTHORITY_MISSING', '尚未确定主管税务机关，请先在企业资料中填写')
  }
  return saveTask(acting, task, { disclosure, authorizedAt: now, authorizedBy: userId }, 'submission_authorized')
}

interface Pictures {
  before_screenshot: string
  after_screenshot: string
}

/** Keeps the pictures before and after: both must belong to this company, and differ. */
async function keepPictures(
  { db, member, userId }: Acting,
  place: string,
  { before_screenshot: before, after_screenshot: after }: Pictures,
): Promise<void> {
  const reader = { user: { id: userId }, member }
  const files = [await usableFile(db, reader, before), await usableFile(db, reader, after)]
  if (files.some(({ type }) => !type.startsWith('image/'))) {
    throw refuse(422, 'SCREENSHOT_INVALID', '操作前后的截图必须是图片，请重新上传')
  }
  // Compared by content and not by id, so one picture uploaded twice is still found to be the
  // same.
  if (files[0]?.sha256 === files[1]?.sha256) {
    throw refuse(422, 'SCREENSHOTS_EQUAL', '操作前后是同一张截图，请分别上传')
  }
  // Linking comes last, when both files have passed. The place, such as "{task}:receipt", keeps
  // the pictures of receipt and acceptance apart.
  await linkFiles(db, reader, correctionFiles, place, [before, after])
}

export async function recordReceipt(
  acting: Acting,
  taskId: string,
  { expected_version: version, ...receipt }: CallOf<typeof taxCorrectionsApi.recordReceipt>['body'],
): Promise<TaxCorrectionTask> {
  const task = await takeTask(acting.db, taskId, ['WAITING_FOR_SUBMISSION_CONFIRMATION'], version)
  if (!task.authorizedAt) throw changedMeanwhile('请先完成提交前最终确认，再登记提交回执')
  await keepPictures(acting, `${task.id}:receipt`, receipt)
  return saveTask(acting, task, { status: 'SUBMITTED', receipt, handoff: null }, 'submission_recorded')
}

export async function recordAcceptance(
  acting: Acting,
  taskId: string,
  { expected_version: version, reason, ...result }: CallOf<typeof taxCorrectionsApi.recordAcceptance>['body'],
): Promise<TaxCorrectionTask> {
  const task = await takeTask(acting.db, taskId, ['SUBMITTED'], version)
  await keepPictures(acting, `${task.id}:acceptance`, result)
  // An empty reason is left out altogether instead of being stored as empty text.
  const acceptance = { ...result, ...(reason && { reason }) }
  // This status no longer counts as living in the unique index, so another task for the same year
  // can be created.
  if (!result.accepted) return saveTask(acting, task, { status: 'NEEDS_CORRECTION', acceptance }, 'acceptance_recorded')
  // The quarterly step goes behind the round's other steps and becomes the one in hand: after 12
  // steps the position is 13. It must exist before saveTask reads the task for its answer.
  const position = await issueSteps(acting, task, [quarterlyStep])
  return saveTask(acting, task, { status: 'ACCEPTED', acceptance, position }, 'acceptance_recorded')
}
