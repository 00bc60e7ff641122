/*
 * Answers events about vouchers and ledger accounts so that bank lines and invoices stay in step
 * with the books. A new voucher is checked against the bank line it starts from and linked to its
 * invoice, but the line is matched only when the voucher is posted. Unposting undoes that match. A
 * handler objects by throwing a refusal; otherwise it works through the database handle it is
 * given.
 */
import { eq } from 'drizzle-orm'
import { belongsInBooks } from '#domain/banking/invoices/invoice.ts'
import type { voucherChanged, voucherCreated, voucherPosted, voucherUnposted } from '../bookkeeping/index.ts'
import type { AnswerTo } from '../core/events.ts'
import { refuse } from '../core/refusal.ts'
import type { ledgerAccountLost } from './accounts/ledger-account.ts'
import { toInvoices } from './invoices/read-invoices.ts'
import {
  forgetLineOf,
  freeLinesOf,
  freeStrayLines,
  logMatch,
  matchLines,
  releaseReversed,
} from './matching/match-lines.ts'
import { namePartners } from './name-partners.ts'
import { bankTransactions, businessVatInvoices, invoiceVoucherLinks } from './tables.ts'

export const freeLostLines: AnswerTo<typeof ledgerAccountLost> = (db, { bankAccountId }) =>
  freeStrayLines(db, bankAccountId)

/** A voucher can start from a line of a bank statement and carry an invoice. */
export const linkVoucher: AnswerTo<typeof voucherCreated> = async (
  db,
  { workspaceId, entryId, invoiceId, isPosted, now, ...news },
) => {
  const { bankTransactionId, reversesEntryId } = news
  if (bankTransactionId) {
    // Nobody matches it with another one meanwhile.
    const ofLine = eq(bankTransactions.id, bankTransactionId)
    const [line] = await db.select().from(bankTransactions).where(ofLine).for('update')
    if (!line) throw refuse(422, 'BANK_TRANSACTION_MISSING', '银行流水不存在或已被删除，请返回对账页重新选择')
    // This only checks. The line stays unmatched until the voucher is posted, so matchVoucher has
    // to cope with a line that was taken in between.
    if (line.status !== 'unmatched') {
      throw refuse(409, 'BANK_TRANSACTION_BOOKED', '这笔银行流水已匹配或已忽略，请返回对账页查看')
    }
  }
  if (invoiceId) {
    // Nobody voids it meanwhile.
    const rows = await db.select().from(businessVatInvoices).where(eq(businessVatInvoices.id, invoiceId)).for('share')
    const [invoice] = await toInvoices(db, rows)
    if (!invoice) throw refuse(422, 'INVOICE_MISSING', '所选发票不存在或已被删除，请重新选择')
    if (!belongsInBooks(invoice)) throw refuse(422, 'INVOICE_NOT_NORMAL', '所选发票已冲红或作废，请重新选择')
    await db.insert(invoiceVoucherLinks).values({ workspaceId, invoiceId, entryId, createdAt: now })
  }
  // A reversal names whom its voucher names.
  if (!isPosted && !reversesEntryId) await namePartners(db, entryId, bankTransactionId)
}

export const nameChangedPartners: AnswerTo<typeof voucherChanged> = async (
  db,
  { entryId, bankTransactionId, reversesEntryId },
) => {
  if (!reversesEntryId) await namePartners(db, entryId, bankTransactionId)
}

/** An approved voucher can't be edited any more, so one that doesn't fit its line is posted all the same, without it. */
export const matchVoucher: AnswerTo<typeof voucherPosted> = async (
  db,
  { workspaceId, entryId, bankTransactionId: lineId, reversesEntryId, userId, now },
) => {
  // Stands before the early return, because a reversal without a bank line of its own still has to
  // release what the reversed voucher held.
  if (reversesEntryId) await releaseReversed(db, entryId, reversesEntryId, now)
  if (!lineId) return
  const matched = await matchLines(db, [{ lineId, entryId }], { author: { workspaceId, userId }, how: 'voucher' }, now)
  if (matched.has(lineId)) return logMatch(db, { lineId, entryId })
  const [line] = await db.select().from(bankTransactions).where(eq(bankTransactions.id, lineId))
  // Tells two failures apart. A line that already belongs to an entry stops the posting; one that
  // is gone, or has no entry and still didn't match, is merely forgotten and the voucher is posted
  // without it.
  if (line?.matchedJournalEntryId) {
    throw refuse(409, 'BANK_TRANSACTION_BOOKED', '对应的银行流水已与其他凭证匹配，请先在对账页取消匹配')
  }
  await forgetLineOf(db, entryId)
}

export const freeVoucher: AnswerTo<typeof voucherUnposted> = async (db, { entryId, reversesEntryId, now }) => {
  // A reversal gets the same call here as when it was posted; only other vouchers free lines of
  // their own.
  if (reversesEntryId) await releaseReversed(db, entryId, reversesEntryId, now)
  else await freeLinesOf(db, entryId, now)
}
