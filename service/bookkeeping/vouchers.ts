/*
 * Creates, changes and deletes vouchers together with their lines, and reports each of these steps
 * to the audit log and as an event. New content is checked, gets a number in the month of its
 * date, is inserted with its lines and is read back for the caller. A change or deletion first
 * reads the row, then repeats its conditions in the statement that writes or locks it, so that a
 * colleague's step in between ends in a refusal. Row locks last until the transaction ends, so the
 * caller has to run a whole operation in one transaction.
 */
import { and, eq, inArray, sql } from 'drizzle-orm'
import type { AuditAction } from '#domain/audit/labels.ts'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { EditableStatuses, isEditable, type VoucherSource, VoucherStatusLabels } from '#domain/bookkeeping/vouchers.ts'
import { monthOf } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import { can, type Member, type SignedIn } from '../core/access/access.ts'
import { type Act, changedValues, logAct } from '../core/audit/audit.ts'
import { clashesWith, type Db } from '../core/database/database.ts'
import { insertRows } from '../core/database/insert-rows.ts'
import { announce } from '../core/events.ts'
import { type FileReader, fileHolder, linkFiles, unlinkFiles } from '../core/files/files.ts'
import { newId } from '../core/ids.ts'
import { changedMeanwhile, existingId, notFound, type Refusal, refuse } from '../core/refusal.ts'
import { newsOf, voucherChanged, voucherCreated, voucherDeleted, voucherPosted } from './events.ts'
import { giveBackNumber, holdNumbers, takeNumber } from './numbers.ts'
import { readVoucher } from './read-vouchers.ts'
import { voucherLines, vouchers } from './tables.ts'
import { type CheckedVoucher, checkVoucher, type VoucherContent } from './voucher-content.ts'

export interface Author {
  workspaceId: string
  userId: string
}

export const authorOf = ({ user, member }: { user: SignedIn; member: Member }): Author => ({
  workspaceId: member.workspaceId,
  userId: user.id,
})

/**
 * The optional parts are read by storeVoucher alone: a missing count is stored as 0 and missing
 * addresses as an empty list. A bank_transaction_id also makes the insert run in a nested
 * transaction, because it can clash with an earlier voucher.
 */
export interface Voucher extends VoucherContent {
  attachment_count?: number
  attachment_urls?: string[]
  bank_transaction_id?: string | undefined
  invoice_id?: string | undefined
}

/**
 * Linking and unlinking both go through this one holder, so files are found again under the same
 * kind when their voucher is deleted.
 */
const papers = fileHolder('journal_entry', ({ member }) => can(member, 'entries:view'))

/** With that, whoever may see the voucher may open its files. */
export async function linkPapers(db: Db, reader: FileReader, voucher: JournalEntry): Promise<void> {
  const { id, attachment_urls: addresses } = voucher
  if (addresses.length > 0) await linkFiles(db, reader, papers, id, addresses)
}

/** Names in the audit log what was done with a voucher. */
export const logVoucher = (
  db: Db,
  action: AuditAction,
  { id, entryNumber, description }: Pick<VoucherRow, 'id' | 'entryNumber' | 'description'>,
  values: Pick<Act, 'oldValues' | 'newValues'>,
): Promise<void> =>
  logAct(db, {
    action,
    entityType: 'journal_entry',
    entityId: id,
    entityDescription: `${entryNumber} ${description}`,
    ...values,
  })

type Facts = Pick<VoucherRow, 'status' | 'entryDate' | 'description' | 'totalDebit'>

/**
 * One shape for creation, change and deletion, so that entries in the log can be compared. The
 * debit total is enough, because every write here gives both sides the same amount.
 */
const factsOf = ({ status, entryDate: date, description, totalDebit }: Facts) => ({
  status,
  date,
  description,
  total: toDecimal(totalDebit),
})

/**
 * The workspace and the voucher are spread in last, so they win over fields of the same name in a
 * line.
 */
const insertLines = (db: Db, workspaceId: string, entryId: string, lines: CheckedVoucher['lines']) =>
  insertRows(
    db,
    voucherLines,
    lines.map((line) => ({ ...line, workspaceId, entryId })),
  )

interface Circumstances {
  source: VoucherSource
  /** The record for which the service writes the voucher; a second one for the same record is refused. */
  origin?: { type: string; id: string }
}

/**
 * The one way to make a voucher: always a draft, always balanced to the cent, with the next number of its month. One that
 * is unfinished may name divided accounts, and isn't submitted before somebody has chosen their parts.
 */
export async function writeVoucher(
  db: Db,
  author: Author,
  voucher: Voucher,
  { isUnfinished = false, ...circumstances }: Circumstances & { isUnfinished?: boolean },
  now: Date,
): Promise<JournalEntry> {
  // Checking comes before storing, so refused content never takes a number.
  const content = await checkVoucher(db, voucher, now, isUnfinished)
  return storeVoucher(db, author, voucher, { ...circumstances, ...content }, now)
}

interface Stored extends Circumstances, CheckedVoucher {
  reversesEntryId?: string | null
  /** The books make it of themselves, so there is nothing to review. The caller has seen to it that the day takes it. */
  isPosted?: boolean
}

/**
 * Posting at once skips the separate steps, yet the row still names who submitted, approved and
 * posted it: the same user at the same moment for all three.
 */
const allStepsBy = (userId: string, now: Date) => ({
  submittedBy: userId,
  submittedAt: now,
  approvedBy: userId,
  approvedAt: now,
  postedBy: userId,
  postedAt: now,
})

/** For content that has been checked before, such as a posted voucher that is taken back. */
export async function storeVoucher(
  db: Db,
  author: Author,
  voucher: Omit<Voucher, 'lines'>,
  { source, origin, reversesEntryId = null, voucherType, total, lines, isPosted = false }: Stored,
  now: Date,
): Promise<JournalEntry> {
  const { workspaceId, userId } = author
  const id = newId(now.getTime())
  // The voucher's own date picks the month, not the day of writing: one dated 31 March and written
  // on 2 April gets a March number.
  const entryNumber = await takeNumber(db, workspaceId, voucher.date)
  const { date: entryDate, description } = voucher
  const status = isPosted ? 'posted' : 'draft'
  // Kept as a function so that the same insert can run in a nested transaction or directly. On the
  // direct path execute() sends it before insertLines is called, so the header goes out ahead of
  // the lines that refer to it. When isPosted is false, spreading false adds no fields.
  const insert = (inner: Db) =>
    inner.insert(vouchers).values({
      workspaceId,
      id,
      entryNumber,
      entryDate,
      description,
      status,
      sourceType: source,
      voucherType,
      attachmentCount: voucher.attachment_count ?? 0,
      attachmentUrls: voucher.attachment_urls ?? [],
      totalDebit: total,
      totalCredit: total,
      bankTransactionId: voucher.bank_transaction_id,
      originType: origin?.type,
      originId: origin?.id,
      reversesEntryId,
      createdBy: userId,
      ...(isPosted && allStepsBy(userId, now)),
      createdAt: now,
      updatedAt: now,
    })
  // Only these can clash; the part that can fail alone costs round trips, while colleagues wait for the next number.
  if (origin || voucher.bank_transaction_id) {
    // Inside an open transaction this becomes a savepoint. PostgreSQL refuses further statements
    // after an error until it is rolled back, so without the savepoint alreadyBooked couldn't look
    // up the earlier voucher. An error that is no known clash goes on unchanged.
    await db.transaction(insert).catch(async (error: unknown) => {
      throw (await alreadyBooked(db, error, voucher, origin)) ?? error
    })
    // Lines wait here until the header is in, because a clash would leave them without a voucher.
    await insertLines(db, workspaceId, id, lines)
  } else await Promise.all([insert(db).execute(), insertLines(db, workspaceId, id, lines)])
  const { bank_transaction_id: bankTransactionId = null, invoice_id: invoiceId } = voucher
  const news = newsOf({ workspaceId, id, entryNumber, bankTransactionId, reversesEntryId }, userId, now)
  // The two events go out one after the other, so listeners hear that the voucher exists before
  // they hear that it is posted.
  const tell = async () => {
    await announce(db, voucherCreated, { ...news, invoiceId, isPosted })
    if (isPosted) await announce(db, voucherPosted, news)
  }
  const newValues = factsOf({ status, entryDate, description, totalDebit: total })
  // These three need nothing from each other, but all need the inserts above to be finished;
  // readVoucher would otherwise miss the lines.
  const [written] = await Promise.all([
    readVoucher(db, id),
    logVoucher(db, reversesEntryId ? 'reverse' : 'create', { id, entryNumber, description }, { newValues }),
    tell(),
  ])
  return written
}

/**
 * Turns a violated unique constraint into a refusal that names the voucher already there. The
 * constraint decides which columns to search by, and undefined tells the caller that the error is
 * a different one.
 */
async function alreadyBooked(
  db: Db,
  error: unknown,
  { bank_transaction_id: bankTransactionId }: Omit<Voucher, 'lines'>,
  origin: Circumstances['origin'],
): Promise<Refusal | undefined> {
  const isBankLine = clashesWith(error, 'journal_entries_bank_transaction')
  if (!isBankLine && !clashesWith(error, 'journal_entries_origin')) return undefined
  const [earlier] = await db
    .select({ number: vouchers.entryNumber })
    .from(vouchers)
    .where(
      isBankLine && bankTransactionId
        ? eq(vouchers.bankTransactionId, bankTransactionId)
        : and(eq(vouchers.originType, origin?.type ?? ''), eq(vouchers.originId, origin?.id ?? '')),
    )
  // The earlier voucher may be gone again by the time of the search; the message then simply
  // carries no number.
  return isBankLine
    ? refuse(409, 'BANK_TRANSACTION_BOOKED', `这笔银行流水已有凭证 ${earlier?.number ?? ''}，请直接处理该凭证`)
    : refuse(409, 'RECORD_ALREADY_BOOKED', `该业务单据已生成凭证 ${earlier?.number ?? ''}，无需重复生成`)
}

export type VoucherRow = typeof vouchers.$inferSelect

/**
 * Reads without a lock, so the status may be outdated a moment later. Whoever writes on the
 * strength of it has to repeat the condition in the write, or use lockRow.
 */
export async function rowOf(db: Db, id: string): Promise<VoucherRow> {
  const [row] = await db
    .select()
    .from(vouchers)
    .where(eq(vouchers.id, existingId(id, '凭证')))
  if (!row) throw notFound('凭证')
  return row
}

/** A voucher is either unposted or reversed: who holds its row decides. */
export async function lockRow(db: Db, id: string): Promise<VoucherRow> {
  const [row] = await db.select().from(vouchers).where(eq(vouchers.id, id)).for('update')
  // Without a row, rowOf is asked again merely to raise its usual refusal.
  return row ?? rowOf(db, id)
}

export function checkNotOpening({ voucherType }: VoucherRow): void {
  if (voucherType !== 'opening') return
  throw refuse(409, 'JOURNAL_ENTRY_OPENING', '期初凭证随期初余额自动更新，请在期初余额中修改')
}

/** Statements of income leave its lines out, so nothing else may ever come to stand on them. */
export function checkNotClosing({ entryNumber, voucherType }: VoucherRow, advice: string): void {
  if (voucherType !== 'closing') return
  throw refuse(409, 'JOURNAL_ENTRY_CLOSING', `凭证 ${entryNumber} 是损益结转凭证，${advice}`)
}

/** Somebody else was faster, or the screen is out of date. */
export function standsElsewhere({ entryNumber, status }: Pick<VoucherRow, 'entryNumber' | 'status'>): Refusal {
  const label = VoucherStatusLabels[status]
  return changedMeanwhile(`凭证 ${entryNumber} 当前为“${label}”，请刷新后再操作`, {
    status_now: status,
  })
}

/**
 * Explains why a guarded statement matched no row. If the status has moved on, that is the reason
 * given; if it is still editable, the content or the date must have changed.
 */
function changedElsewhere(row: VoucherRow): Refusal {
  if (!isEditable(row.status)) return standsElsewhere(row)
  const label = VoucherStatusLabels[row.status]
  return changedMeanwhile(`凭证 ${row.entryNumber}（${label}）已被其他人修改，请核对最新内容后再操作`)
}

/**
 * Tested within the statement itself, so a voucher submitted after it was read is no longer
 * matched.
 */
const whileEditable = (id: string) => and(eq(vouchers.id, id), inArray(vouchers.status, EditableStatuses))

/** A rejected voucher becomes a draft again. Only the new day must be open, so that a leftover can leave its month. */
export async function changeVoucher(
  db: Db,
  { workspaceId, userId }: Author,
  id: string,
  content: VoucherContent & { updated_at?: string | undefined },
  now: Date,
): Promise<JournalEntry> {
  const before = await rowOf(db, id)
  if (!isEditable(before.status)) throw standsElsewhere(before)
  checkNotClosing(before, '不能修改，请删除后重新结转')
  const { voucherType, total, lines } = await checkVoucher(db, content, now)
  // The time sent by the screen reveals changes made since the user opened the voucher. Without
  // it, only those made since the read above are noticed.
  const readAt = content.updated_at ? new Date(content.updated_at) : before.updatedAt
  const isSameMonth = monthOf(before.entryDate) === monthOf(content.date)
  // Both months are held together before either is touched, since a number is taken in one and
  // given back in the other. Moving from 28 to 30 March keeps the number and needs no hold.
  if (!isSameMonth) await holdNumbers(db, [before.entryDate, content.date])
  const { date: entryDate, description } = content
  const written = { status: 'draft', entryDate, description, totalDebit: total } as const
  // PostgreSQL keeps microseconds where a Date keeps milliseconds, so the stored time is cut
  // before comparing: 10:00:00.123456 has to equal .123, or no change would ever go through.
  // Earlier submission and rejection are cleared, because they applied to the old content.
  const changed = await db
    .update(vouchers)
    .set({
      ...written,
      voucherType,
      totalCredit: total,
      submittedBy: null,
      submittedAt: null,
      rejectedBy: null,
      rejectedAt: null,
      rejectReason: null,
      updatedAt: now,
      ...(!isSameMonth && { entryNumber: await takeNumber(db, workspaceId, content.date) }),
    })
    .where(and(whileEditable(id), sql`date_trunc('milliseconds', ${vouchers.updatedAt}) = ${readAt}`))
  if (changed.rowCount === 0) throw changedElsewhere(await rowOf(db, id))
  // Comes after the update, when the row no longer bears the old number.
  if (!isSameMonth) await giveBackNumber(db, before.entryDate, before.entryNumber)
  // Lines are replaced as a whole rather than compared, so they keep no identity across changes.
  await db.delete(voucherLines).where(eq(voucherLines.entryId, id))
  await insertLines(db, workspaceId, id, lines)
  const after = await readVoucher(db, id)
  // Pieced together from the old row, the values written and the number read back, so the log and
  // the event show the new state.
  const row = { ...before, ...written, entryNumber: after.entry_number }
  await logVoucher(db, 'update', row, changedValues(factsOf(before), factsOf(row)))
  await announce(db, voucherChanged, newsOf(row, userId, now))
  return after
}

export async function removeVoucher(db: Db, { userId }: Author, id: string, now: Date): Promise<void> {
  // Read first just to learn which month's numbers to hold. The locking select repeats the date,
  // so a voucher moved in the meantime isn't deleted under the hold of the wrong month.
  const { entryDate } = await rowOf(db, id)
  await holdNumbers(db, [entryDate])
  const [row] = await db
    .select()
    .from(vouchers)
    .where(and(whileEditable(id), eq(vouchers.entryDate, entryDate)))
    .for('update')
  if (!row) throw changedElsewhere(await rowOf(db, id))
  if (row.originId) {
    throw refuse(
      409,
      'JOURNAL_ENTRY_IN_USE',
      `凭证 ${row.entryNumber} 由业务单据生成，不能单独删除；如有错误请编辑后提交`,
    )
  }
  // Announced while the row still exists, so a listener working on the same connection can still
  // read it.
  await announce(db, voucherDeleted, newsOf(row, userId, now))
  await db.delete(vouchers).where(eq(vouchers.id, id))
  await unlinkFiles(db, papers, id)
  // Follows the deletion, so the number is no longer in use when it is given back. The log entry
  // after it relies on the row kept in memory.
  await giveBackNumber(db, row.entryDate, row.entryNumber)
  await logVoucher(db, 'delete', row, { oldValues: factsOf(row) })
}
