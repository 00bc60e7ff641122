import { eq } from 'drizzle-orm'
import type { z } from 'zod'
import { type BusinessVatInvoice, InvoiceStatusLabels } from '#domain/banking/invoices/invoice.ts'
import { NewVatInvoice, VatInvoice, type VatInvoiceChanges } from '#domain/banking/invoices/invoice-form.ts'
import { clashesWith, type Db } from '../../core/database.ts'
import { type FileReader, linkFiles } from '../../core/files.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { businessVatInvoices } from '../tables.ts'
import { type InvoiceRow, toInvoices } from './read-invoices.ts'
import { checkMainland, columnsOf, joinRedInvoices, originals, partnerOf } from './store-invoices.ts'

/** Whoever holds an invoice's row decides what becomes of it. */
export async function lockInvoice(db: Db, id: string): Promise<{ row: InvoiceRow; invoice: BusinessVatInvoice }> {
  const [row] = await db
    .select()
    .from(businessVatInvoices)
    .where(eq(businessVatInvoices.id, existingId(id, '发票')))
    .for('update')
  const [invoice] = row ? await toInvoices(db, [row]) : []
  if (!row || !invoice) throw notFound('发票')
  return { row, invoice }
}

type Changes = z.output<typeof VatInvoiceChanges>

export async function changeInvoice(
  db: Db,
  reader: FileReader,
  id: string,
  { attachment_url: attachmentUrl, ...corrected }: Changes,
  now: Date,
): Promise<{ before: BusinessVatInvoice; after: BusinessVatInvoice }> {
  await checkMainland(db)
  const { row, invoice: before } = await lockInvoice(db, id)
  if (before.status !== 'normal') {
    const status = InvoiceStatusLabels[before.status]
    throw refuse(409, 'INVOICE_NOT_NORMAL', `发票 ${before.invoice_identifier} 当前为“${status}”，不能修改`)
  }
  const isCorrected = Object.keys(corrected).length > 0
  const values = isCorrected ? await correctedValues(db, row, before, corrected) : {}
  if (attachmentUrl !== undefined) await linkFiles(db, reader, originals, row.id, [attachmentUrl])
  const [changed] = await db
    .update(businessVatInvoices)
    .set({ ...values, ...(attachmentUrl !== undefined && { attachmentUrl }), updatedAt: now })
    .where(eq(businessVatInvoices.id, row.id))
    .returning()
    .catch((error: unknown) => {
      throw clashesWith(error, 'business_vat_invoices_number')
        ? refuse(409, 'INVOICE_EXISTS', '台账中已有相同代码和号码的发票，请核对后重新填写')
        : error
    })
  if (isCorrected) await joinRedInvoices(db, [row.id])
  const [after] = changed ? await toInvoices(db, [changed]) : []
  if (!after) throw notFound('发票')
  return { before, after }
}

/** What a voucher has booked can't change under it. */
const booked = [
  'direction',
  'buyerName',
  'buyerTaxNumber',
  'sellerName',
  'sellerTaxNumber',
  'amountExclTax',
  'taxAmount',
  'amountInclTax',
] as const

async function correctedValues(db: Db, row: InvoiceRow, before: BusinessVatInvoice, corrected: Changes) {
  const known = Object.fromEntries(Object.entries(before).filter(([, value]) => value !== null))
  const rules = row.amountExclTax < 0n ? VatInvoice : NewVatInvoice
  const checked = rules.safeParse({ ...known, ...corrected })
  if (!checked.success) throw refuse(422, 'VALIDATION_ERROR', checked.error.issues[0]?.message ?? '请检查填写内容')
  const values = columnsOf(checked.data)
  if (booked.every((column) => values[column] === row[column])) return values
  const [entry] = before.linked_entries
  if (entry) {
    const invoice = `发票 ${before.invoice_identifier} 已关联凭证 ${entry.entry_number}`
    throw refuse(409, 'INVOICE_BOOKED', `${invoice}，不能再修改购销双方和金额`)
  }
  return { ...values, partnerId: await partnerOf(db, checked.data), rates: null }
}
