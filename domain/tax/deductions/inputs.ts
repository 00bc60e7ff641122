/*
 * Checks new tax losses and research expenses before they are sent, turning form values into the
 * bodies that the create endpoints take.
 */
import { z } from 'zod'
import { Amount, notNegative } from '../../bookkeeping/inputs.ts'
import { Year } from '../../inputs.ts'
import { parseAmount } from '../../money.ts'
import { eachCost } from './research.ts'

/* What the forms check before they send it. */

export const NewTaxLoss = z.object({
  loss_year: Year('请填写亏损年度，如 2025'),
  original_amount: Amount.refine((text) => (parseAmount(text) ?? 0n) > 0n, '亏损金额必须大于 0'),
  expiry_year: Year('请选择到期年度'),
  notes: z.string().trim().max(500, '备注最多500个字符').nullish(),
})

const Cost = notNegative('金额').default('')

/**
 * Kept as text for z.enum; coercing first lets the number 0.75 match '0.75'.
 */
const SuperDeductionRates = ['1', '0.75'] as const

/**
 * A missing quarter becomes null, but blank text coerces to 0 and fails min(1).
 */
export const NewResearchExpense = z.object({
  fiscal_year: Year('请填写会计年度，如 2026'),
  /** None for the whole year. */
  quarter: z.coerce.number('请选择季度').int().min(1, '请选择季度').max(4, '请选择季度').nullable().default(null),
  ...eachCost(() => Cost),
  super_deduction_rate: z.coerce.string().pipe(z.enum(SuperDeductionRates, '请选择加计扣除比例')),
})
