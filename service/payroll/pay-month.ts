import { accountingDay, addMonths, monthOf } from '#domain/dates.ts'
import { firstTaxedMonth } from '#domain/payroll/kinds.ts'
import { refuse } from '../core/refusal.ts'

export function checkTaxLaw(month: string): void {
  if (month >= firstTaxedMonth) return
  throw refuse(422, 'VALIDATION_ERROR', '只能录入2019年1月及以后的所得，请检查日期或月份')
}

/** People prepare the next month before it begins; anything later is a slip of the keys. */
export const mayBePaidIn = (month: string, now: Date): boolean => month <= monthOf(addMonths(accountingDay(now), 1))

export function checkMonthAhead(month: string, now: Date): void {
  if (mayBePaidIn(month, now)) return
  throw refuse(422, 'VALIDATION_ERROR', `${month} 还没有到，最多提前一个月办理，请检查日期或月份`)
}

/** In which somebody says that wages are paid. */
export function checkMonthPaid(month: string, now: Date): void {
  checkTaxLaw(month)
  checkMonthAhead(month, now)
}
