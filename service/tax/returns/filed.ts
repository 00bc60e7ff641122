/*
 * Moves returns between confirmed and filed when a calendar task is ticked or unticked, and
 * refuses to recount an invoice whose day lies in a filed VAT return. The status column links the
 * two: the first handler writes it and the second reads it, so taking back the tick opens the
 * period again.
 */
import { and, desc, eq, inArray, or } from 'drizzle-orm'
import { returnsOf } from '#domain/tax/calendar/due.ts'
import { returnTypes } from '#domain/tax/returns/kinds.ts'
import { daysOf } from '#domain/tax/returns/periods.ts'
import type { invoiceRecounted } from '../../banking/index.ts'
import type { AnswerTo } from '../../core/events.ts'
import { refuse } from '../../core/refusal.ts'
import type { filingTicked } from '../calendar/tasks.ts'
import { isOfPeriod } from '../confirmed-returns.ts'
import { taxFilingForms } from '../tables.ts'

/**
 * Whoever ticks a filing off has made it, so the period's confirmed return has gone to the authority. Of several, the
 * last one is what was filed.
 */
export const markReturnFiled: AnswerTo<typeof filingTicked> = async (db, { rule, period, isDone }) => {
  const returns = returnsOf(rule, period)
  // With no returns, `or()` yields nothing and `and()` drops it, so the updates below would reach
  // returns of every period.
  if (returns.length === 0) return
  const { id, status, confirmedAt } = taxFilingForms
  const isIn = (state: 'confirmed' | 'filed') => and(or(...returns.map(isOfPeriod)), eq(status, state))
  if (!isDone) {
    // Taking back the tick reopens every filed return of these periods, not just the last.
    await db.update(taxFilingForms).set({ status: 'confirmed' }).where(isIn('filed'))
    return
  }
  const [last] = await db
    .select({ id })
    .from(taxFilingForms)
    .where(isIn('confirmed'))
    .orderBy(desc(confirmedAt), desc(id))
    .limit(1)
  // Where no return is confirmed, such as when there is only a draft, the tick changes nothing
  // here.
  if (last) await db.update(taxFilingForms).set({ status: 'filed' }).where(eq(id, last.id))
}

const vatReturns = returnTypes.filter((type) => type.startsWith('vat_'))

/** The authority has got the figures of its period. */
export const keepFiledReturn: AnswerTo<typeof invoiceRecounted> = async (db, { day, what }) => {
  const { formType, status } = taxFilingForms
  const filed = await db
    .select({ form_type: formType, fiscal_year: taxFilingForms.fiscalYear, period_number: taxFilingForms.periodNumber })
    .from(taxFilingForms)
    .where(and(inArray(formType, vatReturns), eq(status, 'filed')))
  // Both ends belong to the period: a return from 2024-03-01 to 2024-03-31 still covers an invoice
  // of 2024-03-31.
  const covering = filed.map(daysOf).find(({ start, end }) => start <= day && day <= end)
  if (!covering) return
  const { start, end } = covering
  const advice = '请在更正申报前，先到“税务日历”取消该期的完成标记'
  throw refuse(409, 'TAX_RETURN_FILED', `${start} 至 ${end} 的增值税已申报，不能再${what}；${advice}`)
}
