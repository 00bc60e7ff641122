import { and, desc, eq, isNull } from 'drizzle-orm'
import { type Cents, smaller } from '#domain/money.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { iitPayments } from '../tables.ts'
import type { Filing } from './filed-income.ts'

/**
 * What was paid too much for other months counts for this one from now on. The payments themselves move, so that one
 * whose voucher is reversed is missing wherever it has counted.
 */
export async function setOff(db: Db, { id: filingId, unpaid }: Filing, filings: readonly Filing[], now: Date) {
  let open = unpaid
  for (const overpaid of filings.filter((other) => other.unpaid < 0n).toReversed()) {
    let excess = smaller(-overpaid.unpaid, open)
    open -= excess
    const payments = await db
      .select()
      .from(iitPayments)
      .where(and(eq(iitPayments.filingId, overpaid.id), isNull(iitPayments.takenBackAt)))
      .orderBy(desc(iitPayments.day), desc(iitPayments.id))
    for (const payment of payments) {
      const part = smaller(payment.amount, excess)
      if (part === 0n) break
      excess -= part
      await movePart(db, payment, { filingId, part }, now)
    }
  }
}

type Payment = typeof iitPayments.$inferSelect

async function movePart(db: Db, payment: Payment, { filingId, part }: { filingId: string; part: Cents }, now: Date) {
  const its = eq(iitPayments.id, payment.id)
  if (part === payment.amount) {
    await db.update(iitPayments).set({ filingId }).where(its)
    return
  }
  await db
    .update(iitPayments)
    .set({ amount: payment.amount - part })
    .where(its)
  await db.insert(iitPayments).values({ ...payment, id: newId(now.getTime()), filingId, amount: part })
}
