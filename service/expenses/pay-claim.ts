import { eq, inArray } from 'drizzle-orm'
import { longestDescription } from '#domain/bookkeeping/api.ts'
import type { ExpenseClaimItem } from '#domain/expenses/api.ts'
import { type Cents, toCents, toDecimal } from '#domain/money.ts'
import { beginningOf } from '#domain/text.ts'
import { accountToPayFrom, knownPurchases } from '../banking/index.ts'
import {
  accountFor,
  checkVoucher,
  linkPapers,
  rememberInvoice,
  storeVoucher,
  type Voucher,
} from '../bookkeeping/index.ts'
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

type Line = Omit<Voucher['lines'][number], 'debit' | 'credit'>

/**
 * A line for each category. Of an invoice that stands in the register, the tax is parted where it lowers the company's
 * own; where its cost is booked already, the debt is paid instead.
 */
async function expenseLines(db: Db, { department, title }: ClaimRow, items: readonly ExpenseClaimItem[]) {
  const categories = await db
    .select()
    .from(expenseCategories)
    .where(inArray(expenseCategories.id, [...new Set(items.map(({ category_id }) => category_id))]))
  const accounts = new Map<string, Line>()
  const tags = department ? { department_id: await departmentFor(db, department) } : {}
  for (const { id, account, displayName } of categories) {
    const description = beginningOf(`${displayName}：${title}`, longestDescription)
    accounts.set(id, { account_id: (await accountFor(db, account, displayName)).id, description, ...tags })
  }
  const purchases = await knownPurchases(
    db,
    items.flatMap(({ invoice_number: number }) => number ?? []),
  )
  const sums = new Map<string, { line: Line; amount: Cents }>()
  const add = (line: Line | undefined, amount: Cents) => {
    if (!line || amount === 0n) return
    const key = JSON.stringify(line)
    sums.set(key, { line, amount: (sums.get(key)?.amount ?? 0n) + amount })
  }
  for (const { category_id, invoice_number: number, amount: text } of items) {
    const amount = toCents(text)
    const { debt, total, deductible } = purchases.get(number ?? '') ?? {}
    if (debt) {
      const description = `发票 ${number}`
      add({ account_id: debt.accountId, description, ...(debt.partnerId && { partner_id: debt.partnerId }) }, amount)
      continue
    }
    const tax = total === amount ? (deductible ?? 0n) : 0n
    add(accounts.get(category_id), amount - tax)
    if (tax) add({ account_id: (await accountFor(db, 'taxes')).id, description: '进项税额' }, tax)
  }
  return [...sums.values()].map(({ line, amount }) => ({ ...line, debit: toDecimal(amount), credit: '' }))
}
