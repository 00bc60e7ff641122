/*
 * Finds the suppliers for whom a person must still choose a cost account, and turns the choices
 * into a lookup for booking. Purchases are narrowed to those that can be booked, have no voucher
 * and have no earlier cost account, then grouped by the plain form of the seller's name. The
 * answers come back under that name, so both functions must reduce it in the same way.
 */
import { and, eq, gt, inArray } from 'drizzle-orm'
import type { NewSupplier, SupplierAccounts } from '#domain/banking/invoices/api.ts'
import { belongsInBooks } from '#domain/banking/invoices/invoice.ts'
import { groupBy } from '#domain/groups.ts'
import { sumOf, toDecimal } from '#domain/money.ts'
import { plainName } from '#domain/text.ts'
import { expenseNamed } from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database/database.ts'
import { isId } from '../../core/ids.ts'
import { businessVatInvoices as invoices } from '../tables.ts'
import { type LastAccountOf, lastAccounts } from './last-accounts.ts'
import { toInvoices } from './read-invoices.ts'

/** What a supplier's name and an invoice's remarks say of what was bought. */
export const boughtFrom = ({ sellerName, remarks }: { sellerName: string; remarks: string | null }): string =>
  [sellerName, remarks].join(' ')

/** Whose invoices are to be booked without anybody ever having said as what. */
export async function newSuppliers(db: Db, ids: readonly string[]): Promise<NewSupplier[]> {
  // Red invoices have negative totals and stay out.
  const isPurchase = and(eq(invoices.direction, 'input'), gt(invoices.amountInclTax, 0n))
  // Malformed ids are dropped before they reach the query. Sorting by date makes the oldest
  // invoice the first of its group below.
  const rows = await db
    .select()
    .from(invoices)
    .where(and(inArray(invoices.id, ids.filter(isId)), isPurchase))
    .orderBy(invoices.issueDate, invoices.id)
  const last = await lastAccounts(db, rows)
  const bookable = new Set(
    (await toInvoices(db, rows)).flatMap((one) => (belongsInBooks(one) && !one.has_entry ? one.id : [])),
  )
  // A known cost account is enough to leave an invoice out; a missing payables account doesn't
  // matter here.
  const unknown = rows.filter((row) => bookable.has(row.id) && !last(row, 'costs'))
  const suppliers: NewSupplier[] = []
  for (const own of groupBy(unknown, ({ sellerName }) => plainName(sellerName)).values()) {
    const [first] = own
    if (!first) continue
    // The name and the suggested account come from the oldest invoice alone, the count and the sum
    // from the whole group. Without a suggestion the account is null.
    suppliers.push({
      seller_name: first.sellerName,
      invoices: own.length,
      amount: toDecimal(sumOf(own.map(({ amountInclTax }) => amountInclTax))),
      account_id: (await expenseNamed(db, boughtFrom(first)))?.id ?? null,
    })
  }
  return suppliers
}

/** What somebody has just told comes before what was done last. */
export function asTold(accounts: SupplierAccounts, last: LastAccountOf): LastAccountOf {
  // If two entries reduce to the same plain name, the later one counts.
  const told = new Map(accounts.map(({ seller_name, account_id }) => [plainName(seller_name), account_id]))
  // Answers apply to costs only. Other kinds, and suppliers without an answer, fall through to the
  // last account used.
  return (invoice, kind) => (kind === 'costs' && told.get(plainName(invoice.sellerName))) || last(invoice, kind)
}
