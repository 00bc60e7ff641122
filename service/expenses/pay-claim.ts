import { eq, inArray } from 'drizzle-orm'
import { longestDescription } from '#domain/bookkeeping/api.ts'
import type { ExpenseClaimItem } from '#domain/expenses/api.ts'
import { groupBy } from '#domain/groups.ts'
import { sumOf, toCents, toDecimal } from '#domain/money.ts'
import { beginningOf } from '#domain/text.ts'
import { accountToPayFrom } from '../banking/index.ts'
import { accountFor, checkVoucher, linkPapers, rememberInvoice, storeVoucher } from '../bookkeeping/index.ts'
import { companyDay } from '../core/company-day.ts'
import type { Db } from '../core/database.ts'
import { departmentFor } from '../dimensions/index.ts'
import { type ClaimRow, readItems } from './read-claims.ts'
import { expenseCategories, expenseClaims } from './tables.ts'
import type { Viewer } from './who-decides.ts'

export const paymentOrigin = 'expense_payment'

/**
 * Books what the company pays back, at once and with the claim's invoices. The payment is the voucher's origin and not
 * the claim, which may be paid again after a reversal.
 */
export async function payClaim(viewer: Viewer, claim: ClaimRow, paymentId: string): Promise<void> {
  const { db, user, member, now } = viewer
  const { workspaceId } = member
  const items = await readItems(viewer, claim.id)
  const papers = [...new Set(items.flatMap(({ attachment_urls: urls }) => urls))]
  const voucher = {
    date: await companyDay(db, now),
    description: beginningOf(`报销 ${claim.claimNumber}：${claim.title}`, longestDescription),
    lines: [
      ...(await expenseLines(db, claim, items)),
      { account_id: await accountToPayFrom(db), debit: '', credit: toDecimal(claim.totalAmount) },
    ],
    attachment_count: papers.length,
    attachment_urls: papers,
  }
  const content = await checkVoucher(db, voucher, now)
  const origin = { type: paymentOrigin, id: paymentId }
  const author = { workspaceId, userId: user.id }
  const entry = await storeVoucher(
    db,
    author,
    voucher,
    { ...content, source: 'auto_generated', origin, isPosted: true },
    now,
  )
  await linkPapers(db, { user, member }, entry)
  await db.update(expenseClaims).set({ journalEntryId: entry.id }).where(eq(expenseClaims.id, claim.id))
  // The invoice register then knows that they are booked, and paid.
  const numbers = new Map(
    items.flatMap(({ invoice_number: number, attachment_urls: [address] }) =>
      number && address ? [[address, number]] : [],
    ),
  )
  for (const [address, invoiceNumber] of numbers) {
    await rememberInvoice(db, { workspaceId, entryId: entry.id, address, invoiceNumber })
  }
}

/** A line for each category. */
async function expenseLines(db: Db, { department, title }: ClaimRow, items: readonly ExpenseClaimItem[]) {
  const byCategory = groupBy(items, ({ category_id }) => category_id)
  const categories = await db
    .select()
    .from(expenseCategories)
    .where(inArray(expenseCategories.id, [...byCategory.keys()]))
    .orderBy(expenseCategories.position)
  const department_id = department ? await departmentFor(db, department) : undefined
  const lines = []
  for (const { id, account, displayName } of categories) {
    const amount = sumOf((byCategory.get(id) ?? []).map((item) => toCents(item.amount)))
    lines.push({
      account_id: (await accountFor(db, account, displayName)).id,
      debit: toDecimal(amount),
      credit: '',
      description: beginningOf(`${displayName}：${title}`, longestDescription),
      ...(department_id && { department_id }),
    })
  }
  return lines
}
