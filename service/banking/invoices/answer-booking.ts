import { and, eq, isNotNull } from 'drizzle-orm'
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
  /** The voucher that books it; null for none of them, undefined where an earlier answer was wrong. */
  entryId: string | null | undefined
  /** Up to which day vouchers were looked at. */
  until: Day
}

/** Keeps what somebody knows of an invoice that was booked by hand, or not at all. */
export async function answerBooking(
  db: Db,
  { invoiceId, entryId, until }: Answer,
  author: { workspaceId: string; userId: string; now: Date },
): Promise<void> {
  const [invoice] = await db
    .select()
    .from(invoices)
    .where(eq(invoices.id, existingId(invoiceId, '发票')))
    .for('update')
  if (!invoice) throw notFound('发票')
  const toldBefore = and(eq(links.invoiceId, invoice.id), isNotNull(links.toldBy))
  const before = await db.delete(links).where(toldBefore).returning({ entryId: links.entryId })
  await db
    .update(invoices)
    .set({ unbookedOn: entryId === null ? until : null })
    .where(eq(invoices.id, invoice.id))
  const voucher = entryId ? await bookingVoucher(db, entryId) : undefined
  if (voucher) {
    const { workspaceId, userId: toldBy, now: createdAt } = author
    await db
      .insert(links)
      .values({ workspaceId, invoiceId: invoice.id, entryId: voucher.id, toldBy, createdAt })
      .onConflictDoNothing()
  }
  await namePairedPartners(db, [...before.map((link) => link.entryId), ...(voucher ? [voucher.id] : [])])
  await logAct(db, {
    action: 'update',
    entityType: 'invoice',
    entityId: invoice.id,
    entityDescription: identifierOf(invoice),
    newValues: { entry_number: voucher?.entryNumber ?? null },
  })
}

async function bookingVoucher(db: Db, id: string) {
  const [voucher] = await db
    .select()
    .from(vouchers)
    .where(eq(vouchers.id, existingId(id, '凭证')))
  if (!voucher) throw notFound('凭证')
  if (voucher.status === 'posted') return voucher
  throw refuse(409, 'VOUCHER_NOT_POSTED', `凭证 ${voucher.entryNumber} 尚未过账，请刷新后重新选择`)
}
