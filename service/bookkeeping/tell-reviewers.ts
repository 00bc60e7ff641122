import { and, asc, eq, inArray, isNull } from 'drizzle-orm'
import { membersWho } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'
import { enqueue, job } from '../core/jobs/jobs.ts'
import { notify, settleNotice } from '../core/news/notify.ts'
import { users } from '../core/tables.ts'
import { vouchers } from './tables.ts'
import type { Author, VoucherRow } from './vouchers.ts'

/** Nothing more submitted for so long ends a batch. */
const pause = 5000
const longestBatch = 60_000
/** So many are named; the list has them all. */
const mostNamed = 3

const keyOf = (submitter: string, toldAt: Date): string => `review ${submitter} ${toldAt.toISOString()}`

/** Tells those who may approve vouchers what somebody has submitted, of a batch in one notice. */
export const tellReviewers = job<{ userId: string }>(
  'tell reviewers',
  async ({ db, workspaceId = '', input: { userId }, now }) => {
    await holdSubmissions(db, userId)
    const untold = and(
      eq(vouchers.submittedBy, userId),
      eq(vouchers.status, 'pending_review'),
      isNull(vouchers.reviewersToldAt),
    )
    const waiting = await db.select().from(vouchers).where(untold).orderBy(asc(vouchers.entryNumber)).for('update')
    // Somebody was faster.
    if (waiting.length === 0) return
    const times = waiting.map(({ submittedAt }) => submittedAt?.getTime() ?? 0)
    const isOver = Math.max(...times) <= now.getTime() - pause || Math.min(...times) <= now.getTime() - longestBatch
    if (!isOver) return tellReviewersLater(db, { workspaceId, userId }, now)
    const ids = waiting.map(({ id }) => id)
    await db.update(vouchers).set({ reviewersToldAt: now }).where(inArray(vouchers.id, ids))
    const reviewers = (await membersWho(db, 'entries:approve', now)).filter((id) => id !== userId)
    const words = wordsFor(waiting, await nameOf(db, userId))
    await notify(db, reviewers, { type: 'journal_entry_created', workspaceId, ...words, key: keyOf(userId, now) }, now)
  },
)

/** Those under way are waited for, so that none falls between two batches. */
const holdSubmissions = (db: Db, userId: string) => hold(db, `submissions ${userId}`)

export async function tellReviewersLater(db: Db, { workspaceId, userId }: Author, now: Date): Promise<void> {
  await holdSubmissions(db, userId)
  const dueAt = new Date(now.getTime() + pause)
  await enqueue(db, tellReviewers, { userId }, { now, workspaceId, dueAt, key: `${workspaceId} ${userId}` })
}

async function nameOf(db: Db, userId: string): Promise<string> {
  const [person] = await db.select({ name: users.name, email: users.email }).from(users).where(eq(users.id, userId))
  return person?.name || person?.email || '同事'
}

function wordsFor(waiting: VoucherRow[], submitter: string) {
  const [first] = waiting
  if (first && waiting.length === 1) {
    const content = `${submitter} 提交了“${first.description}”，请审核。`
    return { title: `凭证 ${first.entryNumber} 待审核`, content, metadata: { entry_id: first.id } }
  }
  const named = waiting.slice(0, mostNamed).map(({ entryNumber }) => entryNumber)
  const others = waiting.length > mostNamed ? '等' : ''
  return {
    title: `${waiting.length} 张凭证待审核`,
    content: `${submitter} 提交了 ${named.join('、')}${others}，请审核。`,
  }
}

/** Once somebody has decided on all of a notice, nobody need read it any more. */
export async function settleReview(db: Db, { submittedBy, reviewersToldAt }: VoucherRow, now: Date): Promise<void> {
  if (!submittedBy || !reviewersToldAt) return
  const key = keyOf(submittedBy, reviewersToldAt)
  // Of two who decide on the last two, one has to see both.
  await hold(db, key)
  const ofNotice = and(eq(vouchers.submittedBy, submittedBy), eq(vouchers.reviewersToldAt, reviewersToldAt))
  if ((await db.$count(vouchers, and(ofNotice, eq(vouchers.status, 'pending_review')))) > 0) return
  const reviewers = await membersWho(db, 'entries:approve', now)
  await settleNotice(db, reviewers, key, now)
}
