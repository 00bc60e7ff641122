import { and, eq, isNotNull, notInArray } from 'drizzle-orm'
import type { Db } from '../core/database/database.ts'
import { expenseClaims, expenseItems } from './tables.ts'

/** The numbers of the invoices that people have paid themselves and still wait to be paid back for. */
export async function claimedInvoices(db: Db): Promise<string[]> {
  const rows = await db
    .selectDistinct({ number: expenseItems.invoiceNumber })
    .from(expenseItems)
    .innerJoin(expenseClaims, eq(expenseClaims.id, expenseItems.claimId))
    .where(
      and(
        isNotNull(expenseItems.invoiceNumber),
        notInArray(expenseClaims.status, ['rejected', 'cancelled', 'reimbursed']),
      ),
    )
  return rows.flatMap(({ number }) => number ?? [])
}
