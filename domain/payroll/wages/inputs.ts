import { z } from 'zod'
import { Amount, ChosenId, notNegative } from '../../bookkeeping/inputs.ts'
import { Month, optionalText } from '../../inputs.ts'
import { parseAmount } from '../../money.ts'
import { firstTaxedMonth } from '../kinds.ts'

export const WageMonth = Month.refine(
  (month) => month >= firstTaxedMonth,
  '只能录入2019年1月及以后的工资，请重新选择月份',
)

/** What somebody is paid in a month; an emptied amount is none. */
export const WageEntry = z.object({
  employee_id: ChosenId,
  gross_salary: Amount.refine((typed) => typed !== '' && (parseAmount(typed) ?? 1n) > 0n, '应发工资必须大于 0'),
  social_insurance: notNegative('社保').default(''),
  housing_fund: notNegative('公积金').default(''),
  other_deduction: notNegative('其他扣除').default(''),
  /** Without it, what is known of the person's family and home counts. */
  special_deduction: notNegative('专项附加扣除').optional(),
  remark: optionalText('备注', 500).optional(),
})
export type WageEntry = z.input<typeof WageEntry>
