import { and, eq } from 'drizzle-orm'
import { type Day, monthOf } from '#domain/dates.ts'
import type { IncomeContract } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import { lastSeparateBonus } from '#domain/payroll/registers/taxes.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import { clashesWith, type Db } from '../../core/database.ts'
import { refuse } from '../../core/refusal.ts'
import type { CallOf } from '../../core/serve.ts'
import { postIncome } from '../filings/index.ts'
import { withheldIncome } from '../tables.ts'
import { entityOf, holdYears, noDraft, readRow } from './changes.ts'
import { type IncomeRow, toEntry } from './entries.ts'
import { voucherLinesOf } from './voucher-lines.ts'
import { workOut } from './work-out.ts'

const isDraft = (id: string) => and(eq(withheldIncome.id, id), eq(withheldIncome.status, 'draft'))

/** A bonus belongs to the tax year of its payment, which is known only now. */
async function payOn(db: Db, row: IncomeRow, day: Day, now: Date): Promise<IncomeRow> {
  const [paid] = await db
    .update(withheldIncome)
    .set({ day, period: monthOf(day), updatedAt: now })
    .where(isDraft(row.id))
    .returning()
  if (!paid) throw noDraft()
  return paid
}

function checkBonus({ kind, period, details }: IncomeRow): void {
  if (kind !== 'annual_bonus' || details.tax_method !== 'separate' || period <= lastSeparateBonus) return
  throw refuse(422, 'VALIDATION_ERROR', '单独计税只适用于2027年底前发放的年终奖，请删除后选择合并计税')
}

export const postEntry =
  (register: IncomeRegister) =>
  async ({ db, user, member, params, body, now, record }: CallOf<IncomeContract['post']>) => {
    const found = await readRow(db, register, params.id)
    const staff = await holdYears(db, register, [found.employeeId])
    const day = register.kind === 'annual_bonus' ? body.payment_date : undefined
    const dated = day ? await payOn(db, found, day, now) : found
    checkBonus(dated)
    await workOut(db, register, [found, dated], now)
    const row = await readRow(db, register, dated.id)
    if (row.status !== 'draft') throw noDraft()
    const employee = staff.get(row.employeeId ?? '')
    await refusingSecondBonus(row, () =>
      postIncome(
        db,
        authorOf({ user, member }),
        {
          kind: row.kind,
          period: row.period,
          records: [row.id],
          description: descriptionOf(register, row),
          lines: voucherLinesOf[row.kind]?.(row, employee?.department) ?? [],
          day: row.day,
        },
        now,
      ),
    )
    // Later drafts, and earlier ones that were left out, now follow what has been withheld.
    await workOut(db, register, [row], now)
    record({
      action: 'post',
      entityType: entityOf(register),
      entityId: row.id,
      entityDescription: `${register.texts.entry}记录 ${row.period}`,
    })
    return toEntry(db, register, await readRow(db, register, row.id))
  }

/** More people read vouchers than may know who on the staff was paid what. */
const descriptionOf = ({ texts, rights }: IncomeRegister, { payeeName, period }: IncomeRow): string =>
  [texts.entry, ...(rights === 'classified' && payeeName ? [payeeName] : []), period].join(' ')

async function refusingSecondBonus(row: IncomeRow, post: () => Promise<unknown>): Promise<void> {
  try {
    await post()
  } catch (error) {
    if (!clashesWith(error, 'withheld_income_separate_bonus')) throw error
    const year = row.period.slice(0, 4)
    throw refuse(409, 'BONUS_SEPARATE_ONCE', `该员工${year}年已有单独计税的年终奖，请删除本条后选择合并计税`)
  }
}
