/*
 * Sets bank lines aside as ignored and brings them back, one at a time or a whole import together.
 * Both ways update just the lines that hold the opposite status, so a matched line is left alone,
 * and both record the change in the audit log.
 */
import { and, eq } from 'drizzle-orm'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { refuse } from '../../core/refusal.ts'
import { bankTransactions } from '../tables.ts'
import { lineOf, toBankLine } from './read-lines.ts'

/** An ignored line counts nowhere, until somebody takes that back. */
type Wanted = 'ignored' | 'unmatched'

/**
 * The one status that a line may come from. Two lines of the log use it too, as the value before.
 */
const before = (wanted: Wanted): Wanted => (wanted === 'ignored' ? 'unmatched' : 'ignored')

export async function ignoreLine(db: Db, lineId: string, wanted: Wanted, now: Date): Promise<BankTransaction> {
  const { id } = await lineOf(db, lineId)
  // The status is tested within the update itself, so a line that gets matched in the meantime
  // isn't overwritten.
  const [changed] = await db
    .update(bankTransactions)
    .set({ status: wanted, updatedAt: now })
    .where(and(eq(bankTransactions.id, id), eq(bankTransactions.status, before(wanted))))
    .returning()
  // Nothing was updated, so the line is read again. If it already has the wanted status, a
  // repeated request succeeds without a second log entry; otherwise it is refused.
  if (!changed) {
    const present = await lineOf(db, id)
    if (present.status === wanted) return toBankLine(present)
    throw refuse(409, 'BANK_TRANSACTION_BOOKED', '这笔银行流水已匹配凭证，请先取消匹配')
  }
  await logAct(db, {
    action: 'update',
    entityType: 'bank_transaction',
    entityId: id,
    oldValues: { status: before(wanted) },
    newValues: { status: wanted },
  })
  return toBankLine(changed)
}

/** One import has brought all its lines at the same moment. */
export async function ignoreImport(
  db: Db,
  lineId: string,
  wanted: Wanted,
  now: Date,
): Promise<{ changed: number; matched: number }> {
  const { id, bankAccountId, createdAt, updatedAt } = await lineOf(db, lineId)
  const { status } = bankTransactions
  // An import has no id of its own. Its lines share the account and the exact creation time, which
  // the import has to keep the same for all its rows.
  const isOfImport = and(eq(bankTransactions.bankAccountId, bankAccountId), eq(bankTransactions.createdAt, createdAt))
  // Ignoring an import gives its lines one common updatedAt. Taking that back goes by this time,
  // so a line that was ignored at another moment stays ignored. Drizzle's and() skips the
  // undefined of the other direction.
  const wasIgnoredWithIt = wanted === 'unmatched' ? eq(bankTransactions.updatedAt, updatedAt) : undefined
  const changed = await db
    .update(bankTransactions)
    .set({ status: wanted, updatedAt: now })
    .where(and(isOfImport, wasIgnoredWithIt, eq(status, before(wanted))))
  const affectedRows = changed.rowCount ?? 0
  await logAct(db, {
    action: 'update',
    entityType: 'bank_transaction',
    entityId: id,
    affectedRows,
    oldValues: { status: before(wanted) },
    newValues: { status: wanted },
  })
  // Tells how many lines of the import stayed as they were because they are matched.
  return { changed: affectedRows, matched: await db.$count(bankTransactions, and(isOfImport, eq(status, 'matched'))) }
}
