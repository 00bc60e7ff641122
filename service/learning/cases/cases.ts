import { and, eq, inArray, isNotNull, ne } from 'drizzle-orm'
import type { LearningSourceAction } from '#domain/learning/labels.ts'
import { beginningOf, oneLine } from '#domain/text.ts'
import type { voucherDeleted, voucherPosted, voucherUnposted } from '../../bookkeeping/index.ts'
import { vouchers } from '../../bookkeeping/tables.ts'
import { type Db, standingOf } from '../../core/database/database.ts'
import type { AnswerTo } from '../../core/events.ts'
import { newId } from '../../core/ids.ts'
import { enqueue, job } from '../../core/jobs/jobs.ts'
import { isLearning } from '../consent.ts'
import { recountHabits } from '../habits/habits.ts'
import { hideNames } from '../names/known-names.ts'
import { learningCases } from '../tables.ts'

/** An opening balance names every account there is; a case needs no more than its beginning. */
export const longestSummary = 1000

interface Confirmed {
  action: LearningSourceAction
  recordId: string
}

/**
 * Keeps what somebody has confirmed as an example for later, once names, numbers and amounts are hidden in it. Does
 * nothing where the company doesn't want to be learnt from.
 */
export async function learnFrom(db: Db, { text, ...confirmed }: Confirmed & { text: string }): Promise<void> {
  const { workspaceId, now = new Date() } = standingOf(db)
  const caseId = await openCase(db, confirmed)
  if (caseId) await enqueue(db, learnText, { caseId, text }, { now, ...(workspaceId && { workspaceId }) })
}

/** What has been taken back is no example. */
export const unlearn = (db: Db, { action, recordId }: Confirmed) =>
  db
    .update(learningCases)
    .set({ lifecycleState: 'disabled' })
    .where(
      and(
        eq(learningCases.recordId, recordId),
        eq(learningCases.sourceAction, action),
        inArray(learningCases.lifecycleState, ['warming', 'active']),
      ),
    )

/** Holds the place of a case, which goes with its record even before its text is there. */
async function openCase(db: Db, { action, recordId }: Confirmed): Promise<string | undefined> {
  const { workspaceId, now = new Date() } = standingOf(db)
  if (!workspaceId || !(await isLearning(db))) return undefined
  const afresh = {
    summary: '',
    lifecycleState: 'warming',
    learnedAt: null,
    embedding: null,
    embeddingModel: null,
  } as const
  const [opened] = await db
    .insert(learningCases)
    .values({ ...afresh, workspaceId, id: newId(now.getTime()), recordId, sourceAction: action, createdAt: now })
    .onConflictDoUpdate({
      target: [learningCases.workspaceId, learningCases.recordId, learningCases.sourceAction],
      set: afresh,
      setWhere: and(ne(learningCases.lifecycleState, 'redacted'), eq(learningCases.isStopped, false)),
    })
    .returning({ id: learningCases.id })
  return opened?.id
}

export const learnText = job<{ caseId: string; text: string }>('learning from a text', async ({ db, input, now }) => {
  const [text = ''] = await hideNames(db, [oneLine(input.text)])
  const summary = beginningOf(text, longestSummary)
  await db
    .update(learningCases)
    .set({ summary, lifecycleState: 'active', learnedAt: now })
    .where(and(eq(learningCases.id, input.caseId), eq(learningCases.lifecycleState, 'warming')))
})

export const learnVoucher: AnswerTo<typeof voucherPosted> = async (db, { entryId }) => {
  const [voucher] = await db.select().from(vouchers).where(eq(vouchers.id, entryId))
  // A transfer of profit follows from the books: nobody learns to write one.
  if (!voucher || voucher.voucherType === 'closing') return
  const { reversesEntryId } = voucher
  // What takes another one back is no example either.
  await (reversesEntryId
    ? unlearn(db, { action: 'journal_posted', recordId: reversesEntryId })
    : openCase(db, { action: 'journal_posted', recordId: entryId }))
}

export const unlearnVoucher: AnswerTo<typeof voucherUnposted> = (db, { entryId }) =>
  unlearn(db, { action: 'journal_posted', recordId: entryId })

/** It takes its case along, so what that has added to a habit is taken off now. */
export const forgetVoucher: AnswerTo<typeof voucherDeleted> = async (db, { workspaceId, entryId, now }) => {
  const [known] = await db
    .select({ habitHash: learningCases.habitHash })
    .from(learningCases)
    .where(and(eq(learningCases.recordId, entryId), isNotNull(learningCases.habitHash)))
    .for('update')
  if (known?.habitHash) await recountHabits(db, { workspaceId, hashes: new Set([known.habitHash]), now })
}
