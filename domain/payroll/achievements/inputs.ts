/*
 * Holds the choices for a filing's type and tax treatment, and the schema that turns a typed form
 * into a filing. The object checks each field's shape, the transform then clears what the chosen
 * type or treatment doesn't use, and the refinement judges the amounts and months that remain.
 * That order matters: checked before the clearing, a leftover in a hidden field could block the
 * form.
 */
import { z } from 'zod'
import { Amount } from '../../bookkeeping/inputs.ts'
import { Day, optionalText } from '../../inputs.ts'
import { parseAmount } from '../../money.ts'
import { type Option, valuesOf } from '../../options.ts'

export const AchievementTypes = [
  {
    value: 'investment_deferral',
    label: '技术成果投资入股递延纳税',
    description: '技术成果作价入股可选择递延至转让股权时纳税',
  },
  {
    value: 'cash_reward',
    label: '科技成果转化现金奖励',
    description: '现金奖励按"工资薪金所得"或"劳务报酬所得"计税',
  },
  {
    value: 'exemption',
    label: '科技成果转化暂不征收',
    description: '符合条件的技术成果转化收入可暂不征收个人所得税',
  },
] as const satisfies Option[]
export type AchievementType = (typeof AchievementTypes)[number]['value']

export const TaxTreatments = [
  { value: 'deferred', label: '递延纳税' },
  { value: 'exempt', label: '免税' },
  { value: 'taxable', label: '应税' },
] as const satisfies Option[]
export type TaxTreatment = (typeof TaxTreatments)[number]['value']

const whoAndWhat = '请填写员工和成果名称'

/**
 * Null, undefined, an empty string and the number 0 become null, but the text "0" stays. Numbers
 * turn into text, so 12 and "12" are read alike.
 */
const Emptied = z
  .union([z.string(), z.number()])
  .nullish()
  .transform((typed) => (typed ? String(typed).trim() : null))

const maxMonths = 600

/** What was typed for another regime or treatment, whose fields are out of sight by now, is neither checked nor kept. */
export const NewTechAchievementFiling = z
  .object({
    employee_id: z.uuid(whoAndWhat),
    achievement_type: z.enum(valuesOf(AchievementTypes), '请选择备案类型'),
    achievement_name: z.string(whoAndWhat).trim().min(1, whoAndWhat).max(200, '成果名称最多200个字符'),
    filing_date: Day,
    valuation_amount: Emptied,
    cash_reward_amount: Emptied,
    deferral_period: Emptied,
    tax_treatment: z.enum(valuesOf(TaxTreatments), '请选择税务处理'),
    remark: optionalText('备注', 500).default(null),
  })
  .transform((filing) => ({
    ...filing,
    valuation_amount: filing.achievement_type === 'investment_deferral' ? filing.valuation_amount : null,
    cash_reward_amount: filing.achievement_type === 'cash_reward' ? filing.cash_reward_amount : null,
    deferral_period:
      filing.tax_treatment === 'deferred' && filing.deferral_period ? Number(filing.deferral_period) : null,
  }))
  .superRefine((filing, context) => {
    const complain = (field: keyof typeof filing, message: string) =>
      context.addIssue({ code: 'custom', path: [field], message })
    // Reports at most one problem per field: an amount that doesn't parse, or one that isn't above
    // zero.
    const checkAmount = (field: 'valuation_amount' | 'cash_reward_amount', missing: string) => {
      const amount = Amount.safeParse(filing[field] ?? '')
      if (!amount.success) complain(field, amount.error.issues[0]?.message ?? missing)
      else if ((parseAmount(amount.data) ?? 0n) <= 0n) complain(field, missing)
    }
    if (filing.achievement_type === 'investment_deferral')
      checkAmount('valuation_amount', '投资入股类型需要填写评估金额')
    if (filing.achievement_type === 'cash_reward') checkAmount('cash_reward_amount', '现金奖励类型需要填写奖励金额')
    // No period passes as 1, so it stays optional even for a deferred treatment. Text that is no
    // number has become NaN by now, which isInteger refuses just as it does 1.5.
    const months = filing.deferral_period ?? 1
    if (!Number.isInteger(months) || months < 1 || months > maxMonths)
      complain('deferral_period', `递延期限应为1至${maxMonths}的整数月`)
  })
