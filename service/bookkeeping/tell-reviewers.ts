import { membersWho } from '../core/access/access.ts'
import type { AnswerTo } from '../core/events.ts'
import { notify } from '../core/news/notify.ts'
import type { voucherCreated } from './events.ts'

/** Whoever will have to approve a voucher hears of it, unless they wrote it themselves. */
export const tellReviewers: AnswerTo<typeof voucherCreated> = async (
  db,
  { workspaceId, userId, entryId, entryNumber, isPosted, now },
) => {
  if (isPosted) return
  const reviewers = (await membersWho(db, 'entries:approve', now)).filter((id) => id !== userId)
  if (reviewers.length === 0) return
  const notice = {
    type: 'journal_entry_created',
    workspaceId,
    title: `新凭证 ${entryNumber}`,
    content: '有一张新的记账凭证，提交后需要审核。',
    metadata: { entry_id: entryId },
  } as const
  await notify(db, reviewers, notice, now)
}
