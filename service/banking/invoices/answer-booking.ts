/*
 * Replaces what people earlier told about the vouchers of one invoice with a new answer. The
 * invoice's row is locked first; then the told links go, the day of the answer is set or cleared,
 * and links with the named vouchers are written. These vouchers are checked after the old links
 * are deleted, so a caller must run it all in one transaction and let a refusal undo it.
 */
import { and, eq, inArray, isNotNull } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { vouchers } from '../../bookkeeping/tables.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { namePairedPartners } from '../paired-partners.ts'
import { businessVatInvoices as invoices, invoiceVoucherLinks as links } from '../tables.ts'
import { identifierOf } from './read-invoices.ts'

interface Answer {
  invoiceId: string
  /** All vouchers that book it, or none; undefined where an earlier answer was wrong. */
  entryIds: readonly string[] | undefined
  /** Up to which day vouchers were looked at. */
  until: Day
}

/** Keeps what somebody knows of an invoice that was booked by hand, or not at all. */
export async function answerBooking(
  db: Db,
  { invoiceId, entryIds, until }: Answer,
  author: { workspaceId: string; userId: string; now: Date },
): Promise<void> {
  const [invoice] = await db
    .select()
    .from(invoices)
    .where(eq(invoices.id, existingId(invoiceId, '发票')))
    .for('update')
  if (!invoice) throw notFound('发票')
  // Only links that a person told are taken away. Others survive a new answer, and the insert
  // below leaves a row that is already there as it is.
  const toldBefore = and(eq(links.invoiceId, invoice.id), isNotNull(links.toldBy))
  const before = await db.delete(links).where(toldBefore).returning({ entryId: links.entryId })
  // An empty list is truthy, so the answer that no voucher books it is stored with its day too;
  // only undefined clears both columns.
  await db
    .update(invoices)
    .set(entryIds ? { unbookedOn: until, unbookedAt: author.now } : { unbookedOn: null, unbookedAt: null })
    .where(eq(invoices.id, invoice.id))
  const booking = await bookingVouchers(db, entryIds ?? [])
  if (booking.length > 0) {
    const { workspaceId, userId: toldBy, now: createdAt } = author
    await db
      .insert(links)
      .values(booking.map(({ id: entryId }) => ({ workspaceId, invoiceId: invoice.id, entryId, toldBy, createdAt })))
      .onConflictDoNothing()
  }
  // Vouchers that lost their link are handed over with those that gained one, for a changed answer
  // touches both.
  await namePairedPartners(db, [...before.map((link) => link.entryId), ...booking.map(({ id }) => id)])
  await logAct(db, {
    action: 'update',
    entityType: 'invoice',
    entityId: invoice.id,
    entityDescription: identifierOf(invoice),
    newValues: { entry_number: booking.map(({ entryNumber }) => entryNumber).join('、') || null },
  })
}

async function bookingVouchers(db: Db, ids: readonly string[]) {
  const found = await db
    .select()
    .from(vouchers)
    .where(
      inArray(
        vouchers.id,
        ids.map((id) => existingId(id, '凭证')),
      ),
    )
  // Counted without repeats, since the query returns a voucher once even if its id was given
  // twice.
  if (found.length < new Set(ids).size) throw notFound('凭证')
  const open = found.find(({ status }) => status !== 'posted')
  if (!open) return found
  throw refuse(409, 'VOUCHER_NOT_POSTED', `凭证 ${open.entryNumber} 尚未过账，请刷新后重新选择`)
}
