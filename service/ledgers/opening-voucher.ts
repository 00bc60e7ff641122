/*
 * Rebuilds the single opening voucher from the stored opening balances. The old one is taken away
 * first, whatever the balances are now, and a new one is written only if there are balances and
 * they add up to zero. The answer is debit minus credit over all accounts, so a caller sees zero
 * exactly when nothing is out of balance.
 */
import { eq } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { type Cents, sidesOf, sumOf } from '#domain/money.ts'
import { type Author, giveBackNumber, holdNumbers, takeNumber } from '../bookkeeping/index.ts'
import { voucherLines, vouchers } from '../bookkeeping/tables.ts'
import type { Db } from '../core/database/database.ts'
import { insertRows } from '../core/database/insert-rows.ts'
import { newId } from '../core/ids.ts'
import { openingBalances } from './tables.ts'

/** While the balances balance, a posted voucher shows them in the list; the ledgers count the balances themselves. */
export async function mirrorOpening(db: Db, { workspaceId, userId }: Author, day: Day, now: Date): Promise<Cents> {
  const rows = await db.select().from(openingBalances).orderBy(openingBalances.accountId)
  // Accounts with equal debit and credit, among them those with only figures for the year, would
  // give empty lines.
  const nets = rows.map(({ accountId, debit, credit }) => ({ accountId, net: debit - credit })).filter(({ net }) => net)
  const isOpening = eq(vouchers.voucherType, 'opening')
  const [old] = await db.select().from(vouchers).where(isOpening)
  // The old voucher may lie on another day than the new one, so the numbers of both are held
  // before either changes.
  await holdNumbers(db, old ? [old.entryDate, day] : [day])
  if (old) {
    await db.delete(vouchers).where(isOpening)
    await giveBackNumber(db, old.entryDate, old.entryNumber)
  }
  const difference = sumOf(nets.map(({ net }) => net))
  if (nets.length === 0 || difference !== 0n) return difference
  // With a difference of zero the debits equal the credits: nets of 500, -300 and -200 give 500
  // for both totals.
  const total = sumOf(nets.map(({ net }) => sidesOf(net).debit))
  // The rebuilt voucher keeps the id and creation time of the old one, though its number is taken
  // anew.
  const id = old?.id ?? newId(now.getTime())
  const entryNumber = await takeNumber(db, workspaceId, day)
  const by = { createdBy: userId, submittedBy: userId, approvedBy: userId, postedBy: userId }
  const at = { createdAt: old?.createdAt ?? now, submittedAt: now, approvedAt: now, postedAt: now, updatedAt: now }
  await db.insert(vouchers).values({
    workspaceId,
    id,
    entryNumber,
    entryDate: day,
    description: '期初余额',
    status: 'posted',
    sourceType: 'manual',
    voucherType: 'opening',
    attachmentCount: 0,
    totalDebit: total,
    totalCredit: total,
    ...by,
    ...at,
  })
  await insertRows(
    db,
    voucherLines,
    nets.map(({ accountId, net }, position) => ({
      workspaceId,
      entryId: id,
      lineOrder: position + 1,
      accountId,
      ...sidesOf(net),
      description: '期初余额',
    })),
  )
  return difference
}
