/*
 * Takes entries out of the sums of a register: a draft is voided or deleted, a posted pension
 * contribution is cancelled. Both handlers read the row, hold the person's years and then write
 * under a condition on the status, so the write itself decides whether the step is still allowed.
 * The row it returns goes to workOut, which figures the person's other drafts anew, and then into
 * the audit record.
 */
import { and, eq, inArray } from 'drizzle-orm'
import type { IncomeContract, laborFeeStepsApi } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import type { Db } from '../../core/database/database.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { withheldIncome } from '../tables.ts'
import { holdYears, isDraft, noDraft, readRow, subjectOf } from './changes.ts'
import { toEntry } from './entries.ts'
import { workOut } from './work-out.ts'

/** Sets a draft aside; it no longer counts, and can only be deleted. */
export const voidEntry =
  (register: IncomeRegister) =>
  async ({ db, params, now, record }: CallOf<typeof laborFeeStepsApi.void>) => {
    const before = await readRow(db, register, params.id)
    await holdYears(db, register, [before.employeeId])
    const [row] = await db
      .update(withheldIncome)
      .set({ status: 'void', updatedAt: now })
      .where(isDraft(before.id))
      .returning()
    // No row came back because the entry was no draft when the update ran.
    if (!row) throw noDraft()
    // The row is void by now and readYears passes over it; it only names the person and year to
    // work out.
    await workOut(db, register, [row], now)
    record({
      action: 'cancel',
      ...subjectOf(register, row),
    })
    return toEntry(db, register, row)
  }

/** A contribution that counts has no voucher to reverse, so it is taken back by itself and stays to be seen. */
const takeBack = (db: Db, id: string, now: Date) =>
  db
    .update(withheldIncome)
    .set({ status: 'cancelled', updatedAt: now })
    .where(and(eq(withheldIncome.id, id), eq(withheldIncome.status, 'posted')))
    .returning()

export const removeEntry =
  (register: IncomeRegister) =>
  async ({ db, params, now, record }: CallOf<IncomeContract['remove']>) => {
    const before = await readRow(db, register, params.id)
    await holdYears(db, register, [before.employeeId])
    // Rests on the status read before the hold. Had a draft been posted in between, the delete
    // below would match no row and be refused.
    const isTakenBack = register.kind === 'pension_deduction' && before.status === 'posted'
    const [row] = isTakenBack
      ? await takeBack(db, before.id, now)
      : await db
          .delete(withheldIncome)
          .where(and(eq(withheldIncome.id, before.id), inArray(withheldIncome.status, ['draft', 'void'])))
          .returning()
    if (!row) throw noDraft()
    await workOut(db, register, [row], now)
    record({
      action: isTakenBack ? 'cancel' : 'delete',
      ...subjectOf(register, row),
      oldValues: { ...(await toEntry(db, register, row)) },
    })
    return { success: true as const }
  }
