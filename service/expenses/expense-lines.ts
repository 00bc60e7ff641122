import { inArray } from 'drizzle-orm'
import { longestDescription } from '#domain/bookkeeping/api.ts'
import type { ExpenseClaimItem } from '#domain/expenses/api.ts'
import { type Cents, toCents, toDecimal } from '#domain/money.ts'
import { beginningOf } from '#domain/text.ts'
import type { KnownPurchase } from '../banking/index.ts'
import { accountFor, type Voucher } from '../bookkeeping/index.ts'
import type { Db } from '../core/database/database.ts'
import { departmentFor } from '../dimensions/index.ts'
import type { ClaimRow } from './read-claims.ts'
import { expenseCategories } from './tables.ts'

type Line = Omit<Voucher['lines'][number], 'debit' | 'credit'>

/** Where the expenses of each category are booked. */
export async function linesByCategory(
  db: Db,
  { department, title }: ClaimRow,
  items: readonly ExpenseClaimItem[],
): Promise<Map<string, Line>> {
  const wanted = [...new Set(items.map(({ category_id }) => category_id))]
  const categories = await db.select().from(expenseCategories).where(inArray(expenseCategories.id, wanted))
  const tags = department ? { department_id: await departmentFor(db, department) } : {}
  const lines = new Map<string, Line>()
  for (const { id, account, displayName } of categories) {
    const description = beginningOf(`${displayName}：${title}`, longestDescription)
    lines.set(id, { account_id: (await accountFor(db, account, displayName)).id, description, ...tags })
  }
  return lines
}

interface Books {
  costs: ReadonlyMap<string, Line>
  purchases: ReadonlyMap<string, KnownPurchase>
  taxAccountId: string
}

/**
 * A line for each category. Of an invoice that stands in the register, the tax is parted where it lowers the company's
 * own; where its cost is booked already, the debt is paid instead.
 */
export function expenseLines(items: readonly ExpenseClaimItem[], { costs, purchases, taxAccountId }: Books) {
  const sums = new Map<string, { line: Line; amount: Cents }>()
  const add = (line: Line | undefined, amount: Cents) => {
    if (!line || amount === 0n) return
    const key = JSON.stringify(line)
    sums.set(key, { line, amount: (sums.get(key)?.amount ?? 0n) + amount })
  }
  for (const { category_id, invoice_number: number, amount: text } of items) {
    const amount = toCents(text)
    const { debt, total, deductible = 0n } = purchases.get(number ?? '') ?? {}
    if (debt) {
      const partner = debt.partnerId ? { partner_id: debt.partnerId } : {}
      add({ account_id: debt.accountId, description: `发票 ${number}`, ...partner }, amount)
      continue
    }
    // Of an invoice that was paid in part, nobody knows which.
    const tax = total === amount ? deductible : 0n
    add(costs.get(category_id), amount - tax)
    add({ account_id: taxAccountId, description: '进项税额' }, tax)
  }
  return [...sums.values()].map(({ line, amount }) => ({ ...line, debit: toDecimal(amount), credit: '' }))
}
