/*
 * Corrects or voids a stored invoice, or shows what a correction would make of it. All three ways
 * in start at lockNormal, which locks the row and lets only a normal invoice through. Corrections
 * then go through correct, which checks the merged invoice and compares it column by column with
 * the stored row; its two flags tell valuesOf what else has to be written. The row lock lasts only
 * as long as the caller's transaction, so the check and the update have to share one.
 */
import { and, eq, ne } from 'drizzle-orm'
import type { z } from 'zod'
import { type BusinessVatInvoice, InvoiceStatusLabels } from '#domain/banking/invoices/invoice.ts'
import { NewVatInvoice, VatInvoice, type VatInvoiceChanges } from '#domain/banking/invoices/invoice-form.ts'
import type { Day } from '#domain/dates.ts'
import { clashesWith, type Db } from '../../core/database/database.ts'
import { announce, happening } from '../../core/events.ts'
import { type FileReader, linkFiles } from '../../core/files/files.ts'
import { check } from '../../core/http/input.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { assertNotClosed } from '../../period/index.ts'
import { businessVatInvoices, invoicePayments } from '../tables.ts'
import { type InvoiceRow, toInvoices } from './read-invoices.ts'
import {
  checkIssueDay,
  checkMainland,
  columnsOf,
  joinRedInvoices,
  logInvoice,
  originals,
  partnerOf,
  standAgain,
} from './store-invoices.ts'

type Changes = z.output<typeof VatInvoiceChanges>

/** What returns and statements have counted of a day is about to change. Whoever has filed them refuses. */
export const invoiceRecounted = happening<{ day: Day; what: string }>()

/**
 * The set drops a day that comes twice, so a correction that leaves the issue day alone asks and
 * announces once. Both calls are awaited before the caller writes, so a refusal from either stops
 * the change.
 */
async function checkNotFinal(db: Db, days: readonly Day[], what: string): Promise<void> {
  for (const day of new Set(days)) {
    await assertNotClosed(db, day, what)
    await announce(db, invoiceRecounted, { day, what })
  }
}

/**
 * The attachment is split from the corrections because it changes no figure: a call that brings
 * only a file skips correct, and with it the checks of closed periods and vouchers.
 */
export async function changeInvoice(
  db: Db,
  reader: FileReader,
  id: string,
  { attachment_url: attachmentUrl, ...corrections }: Changes,
  now: Date,
): Promise<BusinessVatInvoice> {
  const { row, before } = await lockNormal(db, id)
  const isCorrected = Object.keys(corrections).length > 0
  const values = isCorrected ? await valuesOf(db, await correct(db, row, before, corrections, now)) : {}
  if (attachmentUrl !== undefined) await linkFiles(db, reader, originals, row.id, [attachmentUrl])
  const [changed] = await db
    .update(businessVatInvoices)
    .set({ ...values, ...(attachmentUrl !== undefined && { attachmentUrl }), updatedAt: now })
    .where(eq(businessVatInvoices.id, row.id))
    .returning()
    .catch((error: unknown) => {
      // Only a clash on this one constraint becomes a 409; any other error goes on as it came.
      throw clashesWith(error, 'business_vat_invoices_number')
        ? refuse(409, 'INVOICE_EXISTS', '台账中已有相同代码和号码的发票，请核对后重新填写')
        : error
    })
  // Has to follow the update, since corrected amounts may now fit a red invoice that didn't fit
  // before: a typed total of 11300 put right to 1130 meets a red one of -1130.
  if (isCorrected) await joinRedInvoices(db, [row.id])
  const [after] = changed ? await toInvoices(db, [changed]) : []
  if (!after) throw notFound('发票')
  await logInvoice(db, 'update', after, before)
  return after
}

/** Takes back one that was entered by mistake. Its number is free for the right one, and the bank lines that paid it too. */
export async function voidInvoice(db: Db, id: string, now: Date): Promise<BusinessVatInvoice> {
  const { row, before } = await lockNormal(db, id, '作废')
  const [voucher] = before.linked_entries
  const name = `发票 ${before.invoice_identifier}`
  if (voucher) {
    const advice = '请先删除或冲销该凭证'
    throw refuse(409, 'INVOICE_BOOKED', `${name} 已关联凭证 ${voucher.entry_number}，不能作废；${advice}`)
  }
  // A red invoice that is void itself doesn't stand in the way.
  const [red] = await db
    .select({ number: businessVatInvoices.invoiceNumber })
    .from(businessVatInvoices)
    .where(and(eq(businessVatInvoices.reversesInvoiceId, row.id), ne(businessVatInvoices.status, 'void')))
  if (red) throw refuse(409, 'INVOICE_REVERSED', `${name} 已有红字发票 ${red.number}，不能作废；内容有误时请更正`)
  await checkNotFinal(db, [row.issueDate], '作废发票')
  const [voided] = await db
    .update(businessVatInvoices)
    .set({ status: 'void', updatedAt: now })
    .where(eq(businessVatInvoices.id, row.id))
    .returning()
  await db.delete(invoicePayments).where(eq(invoicePayments.invoiceId, row.id))
  // When the voided invoice is itself a red one, the invoice it had reversed is handed on, after
  // the red one's own status is stored.
  if (row.reversesInvoiceId) await standAgain(db, row.reversesInvoiceId)
  const [after] = voided ? await toInvoices(db, [voided]) : []
  if (!after) throw notFound('发票')
  await logInvoice(db, 'cancel', after, before)
  return after
}

/** What an invoice becomes by corrections, where it can take them. */
export async function previewCorrections(
  db: Db,
  id: string,
  corrections: Changes,
  now: Date,
): Promise<{ before: BusinessVatInvoice; after: VatInvoice }> {
  // Runs the same lock and checks as changeInvoice, so the preview refuses whatever the real
  // change would refuse here, but it doesn't update the invoice.
  const { row, before } = await lockNormal(db, id)
  return { before, after: (await correct(db, row, before, corrections, now)).invoice }
}

/**
 * The lock makes a second change of the same invoice wait for the first one's transaction, so the
 * status and the old values compared here still hold when the update is written. The act only
 * fills in the message.
 */
async function lockNormal(db: Db, id: string, act = '修改'): Promise<{ row: InvoiceRow; before: BusinessVatInvoice }> {
  await checkMainland(db)
  const [row] = await db
    .select()
    .from(businessVatInvoices)
    .where(eq(businessVatInvoices.id, existingId(id, '发票')))
    .for('update')
  const [before] = row ? await toInvoices(db, [row]) : []
  if (!row || !before) throw notFound('发票')
  if (row.status === 'normal') return { row, before }
  const status = InvoiceStatusLabels[row.status]
  throw refuse(409, 'INVOICE_NOT_NORMAL', `发票 ${before.invoice_identifier} 当前为“${status}”，不能${act}`)
}

const amounts = ['amountExclTax', 'taxAmount', 'amountInclTax'] as const
/** By these, returns count an invoice. */
const counted = ['direction', 'invoiceType', 'issueDate', ...amounts] as const
/** What a voucher has booked can't change under it. */
const booked = ['direction', 'buyerName', 'buyerTaxNumber', 'sellerName', 'sellerTaxNumber', ...amounts] as const

interface Corrected {
  invoice: VatInvoice
  /** Other parties, or other amounts. */
  isOtherDeal: boolean
  /** What its lines said of each rate holds no more. */
  hasOtherAmounts: boolean
}

/**
 * Three comparisons decide what a correction touches. Another issue day counts for returns but not
 * for a voucher, so it passes on a booked invoice if both days are open. Another buyer name is the
 * reverse: no period is asked, but a voucher forbids it.
 */
async function correct(
  db: Db,
  row: InvoiceRow,
  before: BusinessVatInvoice,
  corrections: Changes,
  now: Date,
): Promise<Corrected> {
  // Nulls are left out so that an empty column reads as a field not given; the corrections are
  // spread last and win.
  const known = Object.fromEntries(Object.entries(before).filter(([, value]) => value !== null))
  // The stored amount picks the rules, not the corrected one: a row below zero is checked by
  // VatInvoice, any other by NewVatInvoice.
  const rules = row.amountExclTax < 0n ? VatInvoice : NewVatInvoice
  const invoice = check(rules, { ...known, ...corrections })
  await checkIssueDay(db, invoice, now)
  const values = columnsOf(invoice)
  const isOtherDeal = booked.some((column) => values[column] !== row[column])
  // Rates are compared as numbers because "13" and "13.00" differ as text but are the same rate.
  const hasOtherAmounts =
    amounts.some((column) => values[column] !== row[column]) || Number(values.taxRate) !== Number(row.taxRate)
  if (hasOtherAmounts || counted.some((column) => values[column] !== row[column])) {
    // Moving an invoice from one day to another changes the figures of both, so both are asked.
    await checkNotFinal(db, [row.issueDate, values.issueDate], '更正发票')
  }
  const [voucher] = before.linked_entries
  if (!isOtherDeal || !voucher) return { invoice, isOtherDeal, hasOtherAmounts }
  const booking = `发票 ${before.invoice_identifier} 已关联凭证 ${voucher.entry_number}`
  throw refuse(409, 'INVOICE_BOOKED', `${booking}，不能再修改购销双方和金额`)
}

/**
 * The partner is looked up again only for other parties or amounts; otherwise the stored one
 * stays.
 */
const valuesOf = async (db: Db, { invoice, isOtherDeal, hasOtherAmounts }: Corrected) => ({
  ...columnsOf(invoice),
  ...(isOtherDeal && { partnerId: await partnerOf(db, invoice) }),
  ...(hasOtherAmounts && { rates: null }),
})
