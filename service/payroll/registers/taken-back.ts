/*
 * Works drafts out anew after booked income has been taken back, as the answer to that event. It
 * picks the drafts of the same kind and period and leaves the figures to workOut.
 */
import { and, eq, inArray, isNull } from 'drizzle-orm'
import { incomeRegisters } from '#domain/payroll/registers/registers.ts'
import type { AnswerTo } from '../../core/events.ts'
import type { incomeTakenBack } from '../filings/index.ts'
import { withheldIncome } from '../tables.ts'
import { workOut } from './work-out.ts'

/** What was booked counts no longer, and drafts may rest on it. */
export const workOutDrafts: AnswerTo<typeof incomeTakenBack> = async (db, { kind, period, employeeIds, now }) => {
  const register = incomeRegisters.find((one) => one.kind === kind)
  // Only where a register goes by the year do a draft's figures rest on other entries.
  if (!register?.isByYear) return
  const drafts = await db
    .select()
    .from(withheldIncome)
    .where(
      and(
        eq(withheldIncome.kind, register.kind),
        eq(withheldIncome.period, period),
        eq(withheldIncome.status, 'draft'),
        // Others of the staff aren't locked.
        employeeIds.length > 0 ? inArray(withheldIncome.employeeId, employeeIds) : isNull(withheldIncome.employeeId),
      ),
    )
  await workOut(db, register, drafts, now)
}
