/*
 * Lists the confirmed pairs of invoices and the bank lines that paid them, and removes such pairs.
 * Both ways of removing go through removeWhere, which deletes and logs in one place: removePayment
 * for one pair that a person undoes, dropContradicted for pairs that a new voucher speaks against.
 * The latter expects lines that already have their voucher. With matched_journal_entry_id null,
 * neither of its subqueries would find a row, and the pair would be deleted.
 */
import { and, asc, eq, type SQL, sql } from 'drizzle-orm'
import type { InvoicePayment } from '#domain/banking/settlement/api.ts'
import { toDecimal } from '#domain/money.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { existingId, refuse } from '../../core/refusal.ts'
import { standingVouchers } from '../invoices/read-invoices.ts'
import { namePartnersOfLines } from '../paired-partners.ts'
import { bankTransactions, invoicePayments, businessVatInvoices as invoices } from '../tables.ts'

interface Wanted {
  invoice_id?: string | undefined
  bank_transaction_id?: string | undefined
}

const mostShown = 100

export async function listPayments(db: Db, wanted: Wanted): Promise<InvoicePayment[]> {
  // Both filters are optional and narrow together when both are given. The oldest payment comes
  // first, so the limit cuts off the latest ones.
  const rows = await db
    .select({
      invoice_id: invoicePayments.invoiceId,
      invoice_number: invoices.invoiceNumber,
      seller_name: invoices.sellerName,
      bank_transaction_id: invoicePayments.bankTransactionId,
      transaction_date: bankTransactions.transactionDate,
      counterparty: bankTransactions.counterparty,
      amount: invoicePayments.amount,
    })
    .from(invoicePayments)
    .innerJoin(invoices, eq(invoices.id, invoicePayments.invoiceId))
    .innerJoin(bankTransactions, eq(bankTransactions.id, invoicePayments.bankTransactionId))
    .where(
      and(
        wanted.invoice_id ? eq(invoicePayments.invoiceId, wanted.invoice_id) : undefined,
        wanted.bank_transaction_id ? eq(invoicePayments.bankTransactionId, wanted.bank_transaction_id) : undefined,
      ),
    )
    .orderBy(asc(bankTransactions.transactionDate), asc(invoices.invoiceNumber), asc(invoicePayments.bankTransactionId))
    .limit(mostShown)
  return rows.map((row) => ({ ...row, amount: toDecimal(row.amount) }))
}

interface Pair extends Record<string, unknown> {
  invoiceId: string
  lineId: string
  number: string
}

/** Both can then be paired with others. */
async function removeWhere(db: Db, where: SQL): Promise<Pair[]> {
  // The condition has to use the names payment, invoice and line set here. It is put after an
  // "and" without parentheses, so a condition with an "or" at its top level must bring its own.
  // Joining the invoice lets the delete return its number for the log.
  const { rows } = await db.execute<Pair>(sql`
    delete from invoice_payments payment using business_vat_invoices invoice, bank_transactions line
    where invoice.id = payment.invoice_id and line.id = payment.bank_transaction_id and ${where}
    returning invoice.id as "invoiceId", line.id as "lineId", invoice.invoice_number as number`)
  // One entry for each pair, filed under the invoice, with the line kept as the old value.
  for (const { invoiceId, lineId, number } of rows) {
    await logAct(db, {
      action: 'unmatch',
      entityType: 'invoice',
      entityId: invoiceId,
      entityDescription: number,
      oldValues: { bank_transaction_id: lineId },
    })
  }
  return rows
}

export async function removePayment(db: Db, invoice: string, line: string): Promise<void> {
  const [invoiceId, lineId] = [existingId(invoice, '发票'), existingId(line, '银行流水')]
  const removed = await removeWhere(db, sql`invoice.id = ${invoiceId} and line.id = ${lineId}`)
  // Nothing deleted means that the pair was already gone, for instance undone in another window.
  // The person is told so instead of getting a silent success.
  if (removed.length === 0) throw refuse(409, 'INVOICE_PAYMENT_GONE', '这笔付款与发票的配对已取消，请刷新后查看')
  // Runs after the delete, so that it works from the pairs that remain for this line.
  // dropContradicted does not do this; it only hands back the pairs it removed.
  await namePartnersOfLines(db, [lineId])
}

/**
 * For lines that have just got their voucher. Where that neither books the invoice nor owes its supplier anything, the
 * line has paid something else.
 */
export const dropContradicted = (db: Db, lineIds: readonly string[]): Promise<Pair[]> =>
  removeWhere(
    db,
    sql`line.id = any(${sql.param([...lineIds])}::uuid[])
      and not exists (
        select from ${standingVouchers}
        where link.invoice_id = invoice.id and link.entry_id = line.matched_journal_entry_id
      )
      and not exists (
        select from journal_entry_lines booked join accounts account on account.id = booked.account_id
        where booked.entry_id = line.matched_journal_entry_id and (booked.partner_id = invoice.partner_id
          or booked.partner_id is null and left(account.code, 4) in ('1123', '2202'))
      )`,
  )
