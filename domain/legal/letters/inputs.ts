import { z } from 'zod'
import { notNegative } from '../../bookkeeping/inputs.ts'
import { Day } from '../../inputs.ts'
import { parseAmount } from '../../money.ts'
import { hasVisibleSigns, oneLine } from '../../text.ts'
import { DeliveryMethods } from './kinds.ts'

/* What the wizard for demand letters sends. */

const needed = (what: string, longest = 200) =>
  z
    .string(`请填写${what}`)
    .max(longest, `${what}最多${longest}个字符`)
    .refine(hasVisibleSigns, `请填写${what}`)
    .transform(oneLine)
const text = (what: string, longest = 200) =>
  z.string().max(longest, `${what}最多${longest}个字符`).default('').transform(oneLine)
/** Amounts are text; plain numbers of other programs count as well. */
const asText = (value: unknown) => (typeof value === 'number' ? String(value) : value)
const amount = (what: string) => z.preprocess(asText, notNegative(what)).transform((typed) => parseAmount(typed))
const DayOrNone = z
  .literal('')
  .transform(() => undefined)
  .or(Day)
  .optional()

export const DemandLetterForm = z.object({
  debtor_name: needed('债务方名称'),
  debtor_legal_rep: text('法定代表人', 100),
  debtor_address: text('债务方地址', 500),
  principal: amount('欠款本金').refine((cents) => cents, '请填写欠款本金'),
  debt_reason: needed('欠款原因'),
  contract_number: text('合同编号', 100),
  invoice_number: text('发票编号', 200),
  /** When payment was due; of a debt in instalments also the last of these days. */
  due_date: DayOrNone,
  last_due_date: DayOrNone,
  interest_start_date: DayOrNone,
  /** A share for each year: "0.0365". */
  interest_rate: z
    .preprocess(asText, z.string().regex(/^(\d{1,3}(\.\d{1,12})?)?$/, '年利率应为数字'))
    .optional()
    .transform((rate) => rate || undefined),
  /** Typed, or as the preview froze it; without it the rate tells. */
  interest: amount('利息金额').optional(),
  letter_number: z.union([z.literal(1), z.literal(2), z.literal(3)], '请选择催款函序号').default(1),
  payment_due_date: DayOrNone,
  creditor_bank: text('收款开户行'),
  creditor_account: text('收款账号', 100),
  creditor_account_name: text('收款户名'),
  delivery_method: z.enum(DeliveryMethods, '请选择送达方式').default('ems'),
})
export type DemandLetterForm = z.output<typeof DemandLetterForm>

export const NewDemandLetter = DemandLetterForm.extend({
  /** Of the letter that was previewed; it is kept once, however often it is downloaded. */
  draft_id: z.uuid().optional(),
  generated_content: z.string('请先生成预览').trim().min(1, '请先生成预览').max(20_000, '催款函过长，请重新生成'),
})
export type NewDemandLetter = z.output<typeof NewDemandLetter>
