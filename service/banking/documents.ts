import { desc, eq } from 'drizzle-orm'
import type { BusinessVatInvoice, VoucherEvidence } from '#domain/banking/api.ts'
import { formatAmount, toDecimal } from '#domain/money.ts'
import { readEntry } from '../bookkeeping/index.ts'
import type { Db } from '../core/database.ts'
import { findFile } from '../core/files.ts'
import { bankTransactions, businessVatInvoices, invoiceEntryLinks } from './tables.ts'

export const toInvoice = (row: typeof businessVatInvoices.$inferSelect): BusinessVatInvoice => ({
  id: row.id,
  direction: row.direction,
  invoice_type: row.invoiceType,
  invoice_format: row.invoiceFormat,
  invoice_code: row.invoiceCode,
  invoice_number: row.invoiceNumber,
  issue_date: row.issueDate,
  buyer_name: row.buyerName,
  seller_name: row.sellerName,
  amount_excl_tax: toDecimal(row.amountExclTax),
  tax_rate: row.taxRate,
  tax_amount: toDecimal(row.taxAmount),
  amount_incl_tax: toDecimal(row.amountInclTax),
  status: row.status,
  attachment_url: row.attachmentUrl,
})

export async function invoicesOfVoucher(db: Db, entryId: string): Promise<BusinessVatInvoice[]> {
  const rows = await db
    .select({ invoice: businessVatInvoices })
    .from(invoiceEntryLinks)
    .innerJoin(businessVatInvoices, eq(businessVatInvoices.id, invoiceEntryLinks.invoiceId))
    .where(eq(invoiceEntryLinks.entryId, entryId))
    .orderBy(desc(businessVatInvoices.issueDate))
  return rows.map(({ invoice }) => toInvoice(invoice))
}

/** Gathered from what hangs on the voucher: its attachments, its invoices and its line of the bank statement. */
export async function evidenceOf(db: Db, entryId: string): Promise<VoucherEvidence[]> {
  const entry = await readEntry(db, entryId)
  const attachments = await Promise.all(
    entry.attachment_urls.map((url, position) =>
      withFile(db, url, { id: url, type: '附件', role: '原始凭证', isRequired: false, name: `附件${position + 1}` }),
    ),
  )
  const invoices = await Promise.all(
    (await invoicesOfVoucher(db, entryId)).map((invoice) =>
      withFile(db, invoice.attachment_url, {
        id: invoice.id,
        type: '发票',
        role: invoice.direction === 'output' ? '销项发票' : '进项发票',
        isRequired: true,
        name: `发票 ${invoice.invoice_number}`,
      }),
    ),
  )
  return [...attachments, ...invoices, ...(await bankLine(db, entry.bank_transaction_id))]
}

async function withFile(db: Db, url: string | null, evidence: VoucherEvidence): Promise<VoucherEvidence> {
  const file = url ? await findFile(db, url) : undefined
  return url && file ? { ...evidence, name: file.title, contentHash: file.sha256, protectedUrl: url } : evidence
}

async function bankLine(db: Db, id: string | null): Promise<VoucherEvidence[]> {
  if (!id) return []
  const lines = await db.select().from(bankTransactions).where(eq(bankTransactions.id, id))
  return lines.map((line) => ({
    id: line.id,
    type: '银行流水',
    role: line.transactionType === 'credit' ? '收款' : '付款',
    isRequired: true,
    name: [line.transactionDate, line.description, formatAmount(line.amount, line.currency)].filter(Boolean).join(' '),
  }))
}
