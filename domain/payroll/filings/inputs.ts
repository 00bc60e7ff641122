import { z } from 'zod'
import { Day, optionalText } from '../../inputs.ts'
import { parseAmount } from '../../money.ts'

export const PayTax = z.object({
  payment_date: Day,
  /** As it was shown: nobody books another sum than the one they have seen. */
  amount: z.string().refine((text) => (parseAmount(text) ?? -1n) >= 0n, '请刷新后重新确认应缴金额'),
})

export const MarkFiled = z.object({
  /** Today where nobody names another day. */
  filed_at: Day.optional(),
  remark: optionalText('备注', 500).optional(),
})
