import { z } from 'zod'
import { Amount } from '../bookkeeping/inputs.ts'
import { parseAmount } from '../money.ts'

export const OpeningAmount = z
  .union([z.string(), z.number()], '金额格式不正确')
  .transform(String)
  .pipe(Amount)
  .transform((text) => parseAmount(text) ?? 0n)

/** All lines of the statement; those that aren't sent are nothing. */
export const OldCashFlows = z.object({
  lines: z.array(z.object({ line_no: z.number().int(), amount: OpeningAmount })).max(100),
})
