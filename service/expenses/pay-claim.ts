/*
 * Builds the voucher for a claim's payment, stores it as posted and ties it to the claim, its
 * papers and its invoices. The expense lines come first, and one credit of the claim's total on
 * the paying account closes them. The voucher is checked before it is stored, and whatever needs
 * its id follows after that. Invoices already known as purchases are linked to the entry; the
 * others are remembered by their attachment.
 */
import { eq } from 'drizzle-orm'
import { longestDescription } from '#domain/bookkeeping/api.ts'
import type { Day } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import { beginningOf } from '#domain/text.ts'
import { accountToPayFrom, knownPurchases, linkPurchases } from '../banking/index.ts'
import {
  accountFor,
  checkVoucher,
  holdNumbers,
  linkPapers,
  rememberInvoice,
  storeVoucher,
} from '../bookkeeping/index.ts'
import { companyDay } from '../core/companies/company-day.ts'
import { refuse } from '../core/refusal.ts'
import { expenseLines, linesByCategory } from './expense-lines.ts'
import { type ClaimRow, readItems } from './read-claims.ts'
import { expenseClaims } from './tables.ts'
import type { Viewer } from './who-decides.ts'

/**
 * Written as the origin type of each payment's voucher and matched again when a reversal looks for
 * the claim. With another value, vouchers already stored would no longer lead back to their
 * claims.
 */
export const paymentOrigin = 'expense_payment'

/**
 * Books what the company pays back, at once and with the claim's invoices. The payment is the voucher's origin and not
 * the claim, which may be paid again after a reversal.
 */
export async function payClaim(
  viewer: Viewer,
  claim: ClaimRow,
  { id: paymentId, day }: { id: string; day: Day | undefined },
): Promise<void> {
  const { db, user, member, now } = viewer
  const { workspaceId } = member
  const items = await readItems(viewer, claim.id)
  // A paper attached to several items counts once, so the voucher's number of attachments is that
  // of distinct addresses.
  const papers = [...new Set(items.flatMap(({ attachment_urls: urls }) => urls))]
  const today = await companyDay(db, now)
  // Today is the company's day and not the server's. It stands in when no day was chosen, and it
  // is also the latest day allowed.
  const date = day ?? today
  if (date > today) throw refuse(422, 'VALIDATION_ERROR', '付款日期不能晚于今天，请重新选择')
  const costs = await linesByCategory(db, claim, items)
  await holdNumbers(db, [date])
  // Items without an invoice number add nothing to the list, because flatMap dissolves the empty
  // array.
  const numbers = items.flatMap(({ invoice_number: number }) => number ?? [])
  const purchases = await knownPurchases(db, numbers)
  // Without tax nobody is asked where it stands.
  const hasTax = [...purchases.values()].some(({ deductible }) => deductible > 0n)
  const taxAccountId = hasTax ? (await accountFor(db, 'inputTax', '应交增值税')).id : ''
  const voucher = {
    date,
    description: beginningOf(`报销 ${claim.claimNumber}：${claim.title}`, longestDescription),
    lines: [
      ...expenseLines(items, { costs, purchases, taxAccountId }),
      { account_id: await accountToPayFrom(db), debit: '', credit: toDecimal(claim.totalAmount) },
    ],
    attachment_count: papers.length,
    attachment_urls: papers,
  }
  const content = await checkVoucher(db, voucher, now)
  const origin = { type: paymentOrigin, id: paymentId }
  // What is named after the spread wins over fields of the same name from the check, so the
  // voucher is posted at once whatever the check returned.
  const circumstances = { ...content, source: 'business', origin, isPosted: true } as const
  const written = await storeVoucher(db, { workspaceId, userId: user.id }, voucher, circumstances, now)
  await linkPapers(db, { user, member }, written)
  // A later reversal reopens the claim only while it still points to the reversed voucher, so this
  // link has to be set with each payment.
  await db.update(expenseClaims).set({ journalEntryId: written.id }).where(eq(expenseClaims.id, claim.id))

  const booked = { workspaceId, entryId: written.id }
  await linkPurchases(db, { ...booked, invoiceIds: [...purchases.values()].map(({ id }) => id), now })
  // Those that come into the register later are then known to be booked.
  const others = new Map(
    items.flatMap(({ invoice_number: number, attachment_urls: [address] }) =>
      number && address && !purchases.has(number) ? [[address, number]] : [],
    ),
  )
  // Only an item's first attachment stands for its invoice. The map holds one number for each
  // address, so if two items share that attachment, the later number is kept.
  for (const [address, invoiceNumber] of others) await rememberInvoice(db, { ...booked, address, invoiceNumber })
}
