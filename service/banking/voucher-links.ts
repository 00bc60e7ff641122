import { and, eq, inArray, isNull, sql } from 'drizzle-orm'
import { voucherChanged, voucherCreated, voucherPosted, voucherUnposted } from '../bookkeeping/index.ts'
import { accounts, journalEntryLines as lines } from '../bookkeeping/tables.ts'
import type { Db } from '../core/database.ts'
import { whenever } from '../core/events.ts'
import { refuse } from '../core/refusal.ts'
import { partnerFor } from '../dimensions/index.ts'
import { forgetLineOf, freeLinesOf, matchLines, releaseReversed } from './matching/match-lines.ts'
import { bankTransactions, businessVatInvoices, invoiceEntryLinks } from './tables.ts'

/** A voucher can start from a line of a bank statement and carry an invoice. */
whenever(voucherCreated, async (db, { workspaceId, entryId, bankTransactionId, invoiceId, isPosted, now }) => {
  if (bankTransactionId) {
    const [line] = await db.select().from(bankTransactions).where(eq(bankTransactions.id, bankTransactionId))
    if (!line) throw refuse(422, 'BANK_TRANSACTION_MISSING', '银行流水不存在或已被删除，请返回对账页重新选择')
    if (line.status !== 'unmatched') {
      throw refuse(409, 'BANK_TRANSACTION_BOOKED', '这笔银行流水已匹配或已忽略，请返回对账页查看')
    }
  }
  if (invoiceId) {
    const [invoice] = await db.select().from(businessVatInvoices).where(eq(businessVatInvoices.id, invoiceId))
    if (!invoice) throw refuse(422, 'INVOICE_MISSING', '所选发票不存在或已被删除，请重新选择')
    if (invoice.status !== 'normal') throw refuse(422, 'INVOICE_NOT_NORMAL', '所选发票已冲红或作废，请重新选择')
    await db.insert(invoiceEntryLinks).values({ workspaceId, invoiceId, entryId, createdAt: now })
    await namePartner(db, entryId)
  }
  if (bankTransactionId && !isPosted) await nameCounterparty(db, entryId, bankTransactionId)
})

whenever(voucherChanged, async (db, { entryId, bankTransactionId }) => {
  await namePartner(db, entryId)
  if (bankTransactionId) await nameCounterparty(db, entryId, bankTransactionId)
})

/** Who sent or received the invoice is whom the voucher is about. */
const namePartner = (db: Db, entryId: string) =>
  db.execute(sql`
    update journal_entry_lines line set partner_id = invoice.partner_id
    from invoice_entry_links link
    join business_vat_invoices invoice on invoice.workspace_id = link.workspace_id and invoice.id = link.invoice_id
    where link.entry_id = ${entryId} and line.workspace_id = link.workspace_id and line.entry_id = link.entry_id
      and line.partner_id is null`)

const customerDebts = ['1122', '2203']
const supplierDebts = ['1123', '2202']

/** Who paid or was paid is whose debt the voucher settles, or their ledger would never come to an end. */
async function nameCounterparty(db: Db, entryId: string, lineId: string): Promise<void> {
  const [line] = await db
    .select({ name: bankTransactions.counterparty })
    .from(bankTransactions)
    .where(eq(bankTransactions.id, lineId))
  if (!line?.name?.trim()) return
  const debts = await db
    .select({ lineOrder: lines.lineOrder, code: sql<string>`left(${accounts.code}, 4)` })
    .from(lines)
    .innerJoin(accounts, eq(accounts.id, lines.accountId))
    .where(and(eq(lines.entryId, entryId), isNull(lines.partnerId)))
  for (const [role, codes] of [['customer', customerDebts] as const, ['supplier', supplierDebts] as const]) {
    const own = debts.filter(({ code }) => codes.includes(code)).map(({ lineOrder }) => lineOrder)
    if (own.length === 0) continue
    const partnerId = await partnerFor(db, { name: line.name, role })
    await db
      .update(lines)
      .set({ partnerId })
      .where(and(eq(lines.entryId, entryId), inArray(lines.lineOrder, own)))
  }
}

/** An approved voucher can't be edited any more, so one that doesn't fit its line is posted all the same, without it. */
whenever(
  voucherPosted,
  async (db, { workspaceId, entryId, bankTransactionId: lineId, reversesEntryId, userId, now }) => {
    if (reversesEntryId) await releaseReversed(db, entryId, reversesEntryId, now)
    if (!lineId) return
    const matched = await matchLines(
      db,
      [{ lineId, entryId }],
      { author: { workspaceId, userId }, how: 'voucher' },
      now,
    )
    if (matched.has(lineId)) return
    const [line] = await db.select().from(bankTransactions).where(eq(bankTransactions.id, lineId))
    if (line?.matchedJournalEntryId) {
      throw refuse(409, 'BANK_TRANSACTION_BOOKED', '对应的银行流水已与其他凭证匹配，请先在对账页取消匹配')
    }
    await forgetLineOf(db, entryId)
  },
)

whenever(voucherUnposted, async (db, { entryId, reversesEntryId, now }) => {
  if (reversesEntryId) await releaseReversed(db, entryId, reversesEntryId, now)
  else await freeLinesOf(db, entryId, now)
})
