/*
 * Collects the evidence for one voucher as a single list: loose attachments first, then invoices,
 * then the bank line. The voucher supplies the attachment addresses and the id of the bank line;
 * the invoices are looked up by the voucher's id. Attachments and invoices pass through withFile,
 * which adds what is known of the stored file.
 */
import { eq } from 'drizzle-orm'
import type { VoucherEvidence } from '#domain/banking/api.ts'
import { formatAmount } from '#domain/money.ts'
import { readVoucher } from '../bookkeeping/index.ts'
import type { Db } from '../core/database/database.ts'
import { findFile } from '../core/files/files.ts'
import { invoicesOfVoucher } from './invoices/read-invoices.ts'
import { bankTransactions } from './tables.ts'

/** Gathered from what hangs on the voucher: its attachments, its invoices and its line of the bank statement. */
export async function evidenceOf(db: Db, entryId: string): Promise<VoucherEvidence[]> {
  const voucher = await readVoucher(db, entryId)
  const linked = await invoicesOfVoucher(db, entryId)
  // A voucher made from an invoice carries its original, too.
  const others = voucher.attachment_urls.filter((url) => !linked.some((invoice) => invoice.attachment_url === url))
  // Numbered after the invoice originals are taken out: of three attachments with one such
  // original, the others become 附件1 and 附件2. The name shows only where no file is found.
  const attachments = await Promise.all(
    others.map((url, position) =>
      withFile(db, url, { id: url, type: '附件', role: '原始凭证', isRequired: false, name: `附件${position + 1}` }),
    ),
  )
  const invoices = await Promise.all(
    linked.map((invoice) =>
      withFile(db, invoice.attachment_url, {
        id: invoice.id,
        type: '发票',
        role: invoice.direction === 'output' ? '销项发票' : '进项发票',
        isRequired: true,
        name: `发票 ${invoice.invoice_number}`,
      }),
    ),
  )
  return [...attachments, ...invoices, ...(await bankLine(db, voucher.bank_transaction_id))]
}

async function withFile(db: Db, url: string | null, evidence: VoucherEvidence): Promise<VoucherEvidence> {
  const file = url ? await findFile(db, url) : undefined
  // Without an address or a file the entry stays in the list, but has no hash and no address to
  // open.
  return url && file ? { ...evidence, name: file.title, contentHash: file.sha256, protectedUrl: url } : evidence
}

async function bankLine(db: Db, id: string | null): Promise<VoucherEvidence[]> {
  if (!id) return []
  const lines = await db.select().from(bankTransactions).where(eq(bankTransactions.id, id))
  // A line without a description leaves no gap in the name, since empty parts are dropped before
  // joining.
  return lines.map((line) => ({
    id: line.id,
    type: '银行流水',
    role: line.transactionType === 'credit' ? '收款' : '付款',
    isRequired: true,
    name: [line.transactionDate, line.description, formatAmount(line.amount, line.currency)].filter(Boolean).join(' '),
  }))
}
