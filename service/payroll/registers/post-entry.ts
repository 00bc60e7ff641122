import { type Day, monthOf, yearOf } from '#domain/dates.ts'
import { formatAmount, parseAmount } from '#domain/money.ts'
import type { IncomeContract } from '#domain/payroll/registers/api.ts'
import { type IncomeRegister, namedFigures } from '#domain/payroll/registers/register.ts'
import { lastSeparateBonus } from '#domain/payroll/registers/taxes.ts'
import { type Author, authorOf } from '../../bookkeeping/index.ts'
import { statusChange } from '../../core/audit/audit.ts'
import { clashesWith, type Db } from '../../core/database/database.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { openYearAhead } from '../../period/index.ts'
import { postIncome } from '../filings/index.ts'
import { checkMonthPaid } from '../pay-month.ts'
import { withheldIncome } from '../tables.ts'
import { keepWithheld, withheldByPaying } from '../tax-year/index.ts'
import { holdYears, isDraft, noDraft, readRow, subjectOf } from './changes.ts'
import { figuresOf, type IncomeRow, toEntry } from './entries.ts'
import { voucherLinesOf } from './voucher-lines.ts'
import { workOut } from './work-out.ts'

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

/** A bonus that joins the wages withholds by those that have been paid, and not by drafts. */
async function payWithWages(db: Db, { id, employeeId, period, details }: IncomeRow, now: Date): Promise<void> {
  if (!employeeId || details.tax_method !== 'combined') return
  await keepWithheld(db, [...(await withheldByPaying(db, [employeeId], { ids: [id], month: period }))], now)
}

/** What keeps a right entry from being booked. */
function obstacleTo({ kind, period, day, details }: IncomeRow): string | undefined {
  if (kind === 'equity_incentive' && !day) return '请先填写行权日期，再过账'
  if (kind === 'annual_bonus' && !day) return '请填写发放日期'
  if (kind === 'annual_bonus' && details.tax_method === 'separate' && period > lastSeparateBonus)
    return '单独计税只适用于2027年底前发放的年终奖，请删除后选择合并计税'
  return undefined
}

export const postEntry =
  (register: IncomeRegister) =>
  async ({ db, user, member, params, body, now, record }: CallOf<IncomeContract['post']>) => {
    const day = register.kind === 'annual_bonus' ? body.payment_date : undefined
    if (day) {
      checkMonthPaid(monthOf(day), now)
      await openYearAhead(db, member.workspaceId, [day], now)
    }
    const found = await readRow(db, register, params.id)
    const staff = await holdYears(db, register, [found.employeeId])
    const dated = day ? await payOn(db, found, day, now) : found
    const obstacle = obstacleTo(dated)
    if (obstacle) throw refuse(422, 'VALIDATION_ERROR', obstacle)
    await workOut(db, register, [found, dated], now)
    await payWithWages(db, dated, now)
    // Held, so that nobody changes an amount while its voucher is written.
    const [row] = await db.select().from(withheldIncome).where(isDraft(dated.id)).for('update')
    if (!row) throw noDraft()
    checkShown(body.income_tax, register, row)
    await book(db, authorOf({ user, member }), register, row, staff.get(row.employeeId ?? '')?.department, now)
    // Later drafts, and earlier ones that were left out, now follow what has been withheld.
    await workOut(db, register, [row], now)
    const posted = await readRow(db, register, row.id)
    record({
      action: 'post',
      ...subjectOf(register, row),
      entityDescription: `${register.texts.entry}记录 ${row.period}`,
      ...statusChange(row.status, posted.status),
    })
    return toEntry(db, register, posted)
  }

/** Nobody pays out another sum than the one they have confirmed. */
function checkShown(shown: string | undefined, register: IncomeRegister, row: IncomeRow): void {
  if (shown === undefined || parseAmount(shown) === row.incomeTax) return
  const [tax, net] = [row.incomeTax, row.netPayment].map((amount) => formatAmount(amount))
  const message = `按已过账的所得和发放月份计算，代扣个税为 ${tax}，实发 ${net}，请核对后再次确认`
  throw refuse(409, 'INCOME_TAX_CHANGED', message, { figures: namedFigures(register, figuresOf(row)) })
}

/** More people read vouchers than may know who on the staff was paid what. */
const descriptionOf = ({ texts, rights }: IncomeRegister, { payeeName, period }: IncomeRow): string =>
  [texts.entry, ...(rights === 'classified' && payeeName ? [payeeName] : []), period].join(' ')

async function book(
  db: Db,
  author: Author,
  register: IncomeRegister,
  row: IncomeRow,
  department: string | null | undefined,
  now: Date,
): Promise<void> {
  const { id, kind, period, day } = row
  if (kind === 'pension_deduction') {
    await db.update(withheldIncome).set({ status: 'posted', updatedAt: now }).where(isDraft(id))
    return
  }
  const lines = voucherLinesOf[kind](row, department)
  // Without a voucher, nothing could ever take it back.
  if (lines.every(({ amount }) => amount === 0n))
    throw refuse(422, 'VALIDATION_ERROR', '没有应纳税所得，不需要过账；请检查价格，或删除本条')
  const description = descriptionOf(register, row)
  try {
    await postIncome(db, author, { kind, period, records: [id], description, lines, day }, now)
  } catch (error) {
    if (!clashesWith(error, 'withheld_income_separate_bonus')) throw error
    throw refuse(409, 'BONUS_SEPARATE_ONCE', `该员工${yearOf(period)}年已有单独计税的年终奖，请删除本条后选择合并计税`)
  }
}
