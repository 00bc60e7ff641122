import { and, asc, eq } from 'drizzle-orm'
import { type JournalEntry, longestDescription } from '#domain/bookkeeping/api.ts'
import { type VoucherStep, VoucherSteps } from '#domain/bookkeeping/vouchers.ts'
import { accountingDay } from '#domain/dates.ts'
import type { Db } from '../core/database.ts'
import { announce } from '../core/events.ts'
import { notify } from '../core/notify.ts'
import { refuse } from '../core/refusal.ts'
import { assertOpen, isOpen } from '../ledger/period-lock.ts'
import { type VoucherNews, voucherPosted, voucherReversed, voucherUnposted } from './events.ts'
import { readEntry } from './read-entries.ts'
import { journalEntries, journalEntryLines } from './tables.ts'
import { type Author, type EntryRow, rowOf, standsElsewhere, storeVoucher } from './vouchers.ts'

type Marks = Partial<typeof journalEntries.$inferInsert>

const marksOf = (step: VoucherStep, userId: string, now: Date, reason: string): Marks =>
  ({
    submit: { submittedBy: userId, submittedAt: now },
    approve: { approvedBy: userId, approvedAt: now },
    reject: { rejectedBy: userId, rejectedAt: now, rejectReason: reason },
    post: { postedBy: userId, postedAt: now },
    unpost: {
      submittedBy: null,
      submittedAt: null,
      approvedBy: null,
      approvedAt: null,
      postedBy: null,
      postedAt: null,
    },
  })[step]

/** Moves a voucher one step. Of two people who try at once, one wins and the other learns where it stands. */
export async function moveVoucher(
  db: Db,
  { workspaceId, userId }: Author,
  id: string,
  step: VoucherStep,
  now: Date,
  reason = '',
): Promise<JournalEntry> {
  const { from, to } = VoucherSteps[step]
  const row = await rowOf(db, id)
  if (row.status !== from) throw standsElsewhere(row)
  if (step === 'post' || step === 'unpost') await assertOpen(db, row.entryDate)
  if (step === 'unpost') await checkFree(db, await lockRow(db, id))
  const moved = await db
    .update(journalEntries)
    .set({ status: to, updatedAt: now, ...marksOf(step, userId, now, reason) })
    // A draft of another day may have come back posted since it was read.
    .where(and(eq(journalEntries.id, id), eq(journalEntries.status, from), eq(journalEntries.entryDate, row.entryDate)))
  if (moved.rowCount === 0) throw standsElsewhere(await rowOf(db, id))
  const news = { workspaceId, userId, entryId: id, ...pick(row), now }
  if (step === 'post') await announce(db, voucherPosted, news)
  if (step === 'unpost') await announce(db, voucherUnposted, news)
  if (step === 'approve' || step === 'reject')
    await tellAuthor(db, row, { userId, reason, isApproved: step === 'approve' }, now)
  return readEntry(db, id)
}

const pick = ({
  entryNumber,
  bankTransactionId,
}: EntryRow): Pick<VoucherNews, 'entryNumber' | 'bankTransactionId'> => ({
  entryNumber,
  bankTransactionId,
})

/** A voucher is either unposted or reversed: who holds its row decides. */
async function lockRow(db: Db, id: string): Promise<EntryRow> {
  const [row] = await db.select().from(journalEntries).where(eq(journalEntries.id, id)).for('update')
  return row ?? rowOf(db, id)
}

const mirrorsOpening = ({ voucherType }: EntryRow): boolean => voucherType === 'opening'

async function checkFree(db: Db, row: EntryRow): Promise<void> {
  const { entryNumber, originId } = row
  if (mirrorsOpening(row)) {
    throw refuse(409, 'JOURNAL_ENTRY_OPENING', '期初凭证随期初余额自动更新，请在期初余额中修改')
  }
  if (originId) {
    throw refuse(409, 'JOURNAL_ENTRY_IN_USE', `凭证 ${entryNumber} 由业务单据生成，不能反过账；如需更正请冲红`)
  }
  const reversal = await reversalOf(db, row.id)
  if (reversal) {
    throw refuse(409, 'JOURNAL_ENTRY_REVERSED', `凭证 ${entryNumber} 已有冲销凭证 ${reversal.entryNumber}，不能反过账`)
  }
}

async function reversalOf(db: Db, id: string): Promise<EntryRow | undefined> {
  const [reversal] = await db.select().from(journalEntries).where(eq(journalEntries.reversesEntryId, id))
  return reversal
}

interface Decision {
  userId: string
  reason: string
  isApproved: boolean
}

async function tellAuthor(
  db: Db,
  { id, workspaceId, createdBy, entryNumber, description }: EntryRow,
  { userId, reason, isApproved }: Decision,
  now: Date,
): Promise<void> {
  if (!createdBy || createdBy === userId) return
  const title = isApproved ? `凭证 ${entryNumber} 已审核通过` : `凭证 ${entryNumber} 被退回，请修改后重新提交`
  const content = isApproved ? `“${description}”已审核通过。` : `“${description}”未通过审核。原因：${reason}`
  const type = isApproved ? 'journal_entry_approved' : 'journal_entry_rejected'
  await notify(db, [createdBy], { type, workspaceId, title, content, metadata: { entry_id: id } }, now)
}

/**
 * A second voucher with debit and credit swapped, on the day of the first while that is open, else today. Asked again,
 * it answers with the same one.
 */
export async function reverseVoucher(db: Db, author: Author, id: string, now: Date): Promise<JournalEntry> {
  const { entryDate } = await rowOf(db, id)
  const day = (await isOpen(db, entryDate)) ? entryDate : accountingDay(now)
  if (day !== entryDate) await assertOpen(db, day)
  const row = await lockRow(db, id)
  if (row.status !== 'posted') throw standsElsewhere(row)
  if (mirrorsOpening(row)) {
    throw refuse(409, 'JOURNAL_ENTRY_OPENING', '期初凭证随期初余额自动更新，请在期初余额中修改')
  }
  const earlier = await reversalOf(db, id)
  if (earlier) return readEntry(db, earlier.id)
  const lines = await db
    .select()
    .from(journalEntryLines)
    .where(eq(journalEntryLines.entryId, id))
    .orderBy(asc(journalEntryLines.lineOrder))
  const content = {
    date: day,
    description: `冲销 ${row.entryNumber}：${row.description}`.slice(0, longestDescription),
    voucher_type: row.voucherType,
  }
  const swapped = lines.map(({ workspaceId: _, entryId: __, ...line }) => ({
    ...line,
    debit: line.credit,
    credit: line.debit,
    transactionDebit: line.transactionCredit,
    transactionCredit: line.transactionDebit,
  }))
  const reversal = await storeVoucher(
    db,
    author,
    content,
    { source: 'manual', total: row.totalDebit, lines: swapped, reversesEntryId: id },
    now,
  )
  const { workspaceId, userId } = author
  await announce(db, voucherReversed, {
    workspaceId,
    userId,
    entryId: id,
    ...pick(row),
    reversalId: reversal.id,
    now,
  })
  return reversal
}
