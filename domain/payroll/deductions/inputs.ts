/*
 * Holds the Zod schemas for two kinds of deduction records, for the forms and for the bodies of
 * requests. In each family one set of fields is shared: the Typed schema adds the rules that span
 * several fields, the New schema adds the employee, and the Changes schema makes the fields
 * optional.
 */
import { z } from 'zod'
import { Amount, ChosenId } from '../../bookkeeping/inputs.ts'
import { isDay } from '../../dates.ts'
import { Day, inOrder, typedNumber } from '../../inputs.ts'
import { isRecord } from '../../records.ts'
import { DeductionDetails } from './details.ts'
import { faultIn } from './rules.ts'
import { DeductionTypes, SpecialDeductionTypes } from './types.ts'

/* What the forms check before they send it. */

/** Emptied, it is open. */
const OpenEnd = z
  .string()
  .refine((day) => day === '' || isDay(day), '请选择有效的结束日期')
  .nullish()
  .transform((day) => day || null)

const fields = {
  deduction_type: z.enum(DeductionTypes, '请选择扣除类型'),
  monthly_amount: Amount,
  details: DeductionDetails,
  start_date: Day,
  end_date: OpenEnd,
}

export const TypedDeduction = z.object(fields).superRefine((deduction, context) => {
  // The fault brings its own path, so the message lands on the field that caused it, such as
  // details.city_tier.
  const fault = faultIn(deduction)
  if (fault) context.addIssue({ code: 'custom', ...fault })
})

/** The service says what is wrong with it once it knows the whole record. */
export const EmployeeTaxDeductionChanges = z.object(fields).partial()
/**
 * The details must follow the spread, or the required ones in fields would replace the default.
 */
export const NewEmployeeTaxDeduction = z.object({
  employee_id: ChosenId,
  ...fields,
  details: DeductionDetails.default({}),
})

/**
 * Up to twelve digits and at most two decimals, without sign or separators: 1200.5 passes, -5 and
 * 1.234 don't.
 */
const plainAmount = /^\d{1,12}(\.\d{1,2})?$/
/** "1,200" is how tables show amounts, and pasted from there it is right. */
const typedAmount = (message: string) => typedNumber(message).overwrite((text) => text.replace(/,(?=\d{3})/g, ''))
const aboveZero = '月度金额必须大于0，最多保留两位小数'
const notNegative = '年度限额必须为非负金额，最多保留两位小数'

/**
 * JSON.parse throws on malformed text, which counts as a plain no; what does parse still has to
 * satisfy isRecord.
 */
const isJson = (text: string): boolean => {
  try {
    return isRecord(JSON.parse(text))
  } catch {
    return false
  }
}

/**
 * The pattern lets 0.00 through, so the monthly amount is also compared with zero. The commas are
 * gone by the time it is tested.
 */
const SpecialDeductionFields = z.object({
  monthly_amount: typedAmount(aboveZero).refine((text) => plainAmount.test(text) && Number(text) > 0, aboveZero),
  annual_limit: typedAmount(notNegative)
    .refine((text) => text === '' || plainAmount.test(text), notNegative)
    .nullish()
    .transform((text) => text || null),
  start_date: z.string('请选择有效的开始日期').refine(isDay, '请选择有效的开始日期'),
  end_date: OpenEnd,
  remark: z
    .string()
    .trim()
    .max(500, '备注不能超过500字')
    .nullish()
    .transform((text) => text || null),
})

/**
 * The path puts the message on the end date rather than on the whole form.
 */
export const endsTooEarly = { path: ['end_date'], message: '结束日期不能早于开始日期' }

export const TypedSpecialDeduction = SpecialDeductionFields.extend({
  deduction_type: z.enum(SpecialDeductionTypes, '请选择扣除类型'),
}).refine(({ start_date, end_date }) => inOrder(start_date, end_date), endsTooEarly)

/** Details come as the text of a JSON object. */
const details = z.string().max(10_000).refine(isJson, '扣除明细格式不正确')

/**
 * safeExtend keeps the check that the dates are in order.
 */
export const NewSpecialDeduction = TypedSpecialDeduction.safeExtend({
  employee_id: ChosenId,
  details: details.default('{}'),
})
/**
 * Starts from the bare fields, so it takes no deduction_type and doesn't compare the dates. The
 * details have no default here, so leaving them out doesn't bring in '{}'.
 */
export const SpecialDeductionChanges = SpecialDeductionFields.extend({ details }).partial()
