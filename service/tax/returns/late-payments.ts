import { and, between, eq, gt, inArray, notExists, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { type Cents, sumOf } from '#domain/money.ts'
import { daysOf, periodsOf } from '#domain/tax/returns/periods.ts'
import { voucherLines, vouchers } from '../../bookkeeping/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { readBooks } from '../../ledgers/index.ts'
import { amountIn, confirmedReturns } from '../confirmed-returns.ts'
import { partOf, taxAccounts } from './input-tax.ts'
import type { ReturnDays } from './preparation.ts'

/**
 * What was booked as paid in advance for a period, though it is exactly what a return before it had left to pay. Both are
 * paid to the same authority in the same month, so the accounts are easily mixed up.
 */
export async function paidForEarlierPeriods(db: Db, days: ReturnDays): Promise<Cents> {
  const accounts = partOf(await taxAccounts(db, await readBooks(db, [days]), days), 'prepaidVat')
  const earlier = [days.year - 1, days.year]
    .flatMap((year) => [...periodsOf('vat_general', year), ...periodsOf('vat_small_scale', year)])
    .filter((period) => daysOf(period).end < days.start)
  const due = new Set((await confirmedReturns(db, earlier)).map(({ formData }) => amountIn(formData, 'tax_due')))
  const reversal = alias(vouchers, 'reversal')
  const payments = await db
    .select({ amount: voucherLines.debit })
    .from(voucherLines)
    .innerJoin(vouchers, eq(vouchers.id, voucherLines.entryId))
    .where(
      and(
        inArray(
          voucherLines.accountId,
          accounts.map(({ id }) => id),
        ),
        gt(voucherLines.debit, 0n),
        eq(vouchers.status, 'posted'),
        between(vouchers.entryDate, days.start, days.end),
        notExists(
          db
            .select({ one: sql`1` })
            .from(reversal)
            .where(and(eq(reversal.reversesEntryId, vouchers.id), eq(reversal.status, 'posted'))),
        ),
      ),
    )
  return sumOf(payments.map(({ amount }) => amount).filter((amount) => due.has(amount)))
}
