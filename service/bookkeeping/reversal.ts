import { asc, eq } from 'drizzle-orm'
import { type JournalEntry, longestDescription } from '#domain/bookkeeping/api.ts'
import { beginningOf } from '#domain/text.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { announce } from '../core/events.ts'
import { assertNotClosed, assertOpen, isOpen } from '../period/index.ts'
import { newsOf, voucherReversed } from './events.ts'
import { readVoucher } from './read-vouchers.ts'
import { voucherLines, vouchers } from './tables.ts'
import {
  type Author,
  checkNotOpening,
  lockRow,
  rowOf,
  standsElsewhere,
  storeVoucher,
  type VoucherRow,
} from './vouchers.ts'

export async function reversalOf(db: Db, id: string): Promise<VoucherRow | undefined> {
  const [reversal] = await db.select().from(vouchers).where(eq(vouchers.reversesEntryId, id))
  return reversal
}

/** Taken back on a later day, the profit of a closed period would stay where no transfer finds it any more. */
export async function checkTransferOpen(db: Db, { entryNumber, entryDate, voucherType }: VoucherRow): Promise<void> {
  if (voucherType === 'closing') await assertNotClosed(db, entryDate, `冲销结转凭证 ${entryNumber}`)
}

/**
 * A second voucher with debit and credit swapped, on the day of the first while that is open, else today. Asked again,
 * it answers with the same one.
 */
export async function reverseVoucher(db: Db, author: Author, id: string, now: Date): Promise<JournalEntry> {
  const { original, reversal, isNew } = await writeReversal(db, author, id, { isPosted: false }, now)
  if (isNew) await announce(db, voucherReversed, { ...newsOf(original, author.userId, now), reversalId: reversal.id })
  return reversal
}

/** For a voucher that can only be taken back with another one, whose reversal has been reviewed. */
export const reverseAtOnce = (db: Db, author: Author, id: string, now: Date) =>
  writeReversal(db, author, id, { isPosted: true }, now)

async function writeReversal(
  db: Db,
  author: Author,
  id: string,
  { isPosted }: { isPosted: boolean },
  now: Date,
): Promise<{ original: VoucherRow; reversal: JournalEntry; isNew: boolean }> {
  const original = await rowOf(db, id)
  checkNotOpening(original)
  await checkTransferOpen(db, original)
  const { entryDate } = original
  const day = (await isOpen(db, entryDate, now)) ? entryDate : await companyDay(db, now)
  if (day !== entryDate) await assertOpen(db, day, now)
  const row = await lockRow(db, id)
  if (row.status !== 'posted') throw standsElsewhere(row)
  const earlier = await reversalOf(db, id)
  if (earlier) return { original: row, reversal: await readVoucher(db, earlier.id), isNew: false }
  const lines = await db
    .select()
    .from(voucherLines)
    .where(eq(voucherLines.entryId, id))
    .orderBy(asc(voucherLines.lineOrder))
  const content = {
    date: day,
    description: beginningOf(`冲销 ${row.entryNumber}：${row.description}`, longestDescription),
  }
  const swapped = lines.map(({ workspaceId: _, entryId: __, partnerFromPair: ___, ...line }) => ({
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
    {
      source: 'manual',
      voucherType: row.voucherType,
      total: row.totalDebit,
      lines: swapped,
      reversesEntryId: id,
      isPosted,
    },
    now,
  )
  return { original: row, reversal, isNew: true }
}
