import { z } from 'zod'
import { Amount, ChosenId } from '../../bookkeeping/inputs.ts'
import { Day, requiredText, typedNumber } from '../../inputs.ts'
import { parseAmount } from '../../money.ts'
import { valuesOf } from '../../options.ts'
import { EvidenceTypes, PartyPlaces, TransactionDirections } from './labels.ts'

/* What the forms check before they send it. */

/** An empty field of a form is none. */
const optional = <Schema extends z.ZodType>(schema: Schema) =>
  z
    .literal('')
    .transform(() => undefined)
    .or(schema)
    .optional()
const optionalText = (what: string, longest = 200) =>
  optional(z.string().trim().max(longest, `${what}最多${longest}个字符`))

/** "RMB" or a slip of the keys would stay, and two statements of one balance would never meet. Offshore yuan has no official code. */
const isCurrency = (code: string) => code === 'CNH' || Intl.supportedValuesOf('currency').includes(code)

const Currency = z
  .string('请填写币种')
  .trim()
  .toUpperCase()
  .refine(isCurrency, '请填写三位币种代码，例如港元 HKD、人民币 CNY')

const Percentage = typedNumber().refine(
  (text) => /^\d{1,3}(\.\d{1,4})?$/.test(text) && Number(text) <= 100,
  '持股比例为 0 到 100 的数字，最多四位小数',
)

export const NewRelatedParty = z.object({
  legal_name: requiredText('法定名称'),
  registration_identifier: optionalText('登记识别码', 100),
  jurisdiction_code: z.enum(valuesOf(PartyPlaces), '请选择司法辖区'),
  relationship_type: requiredText('关联关系', 100),
  ownership_percentage: optional(Percentage),
  effective_from: optional(Day),
})

export const NewControlledTransaction = z.object({
  related_party_id: ChosenId,
  transaction_category: requiredText('交易类别', 100),
  direction: z.enum(valuesOf(TransactionDirections), '请选择方向'),
  accounting_period: Day,
  transaction_currency: Currency,
  transaction_amount: Amount.refine((text) => (parseAmount(text) ?? 0n) > 0n, '请填写大于 0 的金额'),
  pricing_method: optionalText('定价方法'),
  pricing_basis: z.object({
    professional_review_note: z
      .string()
      .trim()
      .max(1000, '专业复核说明最多1000个字符')
      .transform((note) => note || '待专业复核'),
  }),
})

export const AcceptedInvitation = z.object({ related_party_id: ChosenId.optional() })

/** For an inviter that isn't among the parties yet. */
export const notListed = 'not_listed'
export const InvitationForm = z.object({
  token: requiredText('一次性令牌'),
  related_party_id: z.string().min(1, '请选择关联方'),
})

export const NewBalanceStatement = z.object({
  /** The number that both companies have for their link. */
  invitation_id: z.string('请填写关联邀请编号').trim().pipe(z.uuid('请填写完整的关联邀请编号')),
  statement_period: Day,
  currency: Currency,
  closing_amount: Amount.refine((text) => parseAmount(text) !== undefined, '请填写期末余额').refine(
    (text) => (parseAmount(text) ?? 0n) >= 0n,
    '期末余额按绝对额填写，不带负号',
  ),
  /** Programs write the same fingerprint in large or small letters. */
  statement_fingerprint: z
    .string('请填写摘要指纹')
    .trim()
    .toLowerCase()
    .min(16, '摘要指纹至少16位')
    .max(200, '摘要指纹最多200位'),
})

export const NewEvidence = z.object({
  source_type: z.enum(valuesOf(EvidenceTypes), '请选择证据类型'),
  /** The record's id, or what people know it by: the number of a voucher or invoice, the address of a file. */
  source_id: requiredText('记录编号', 2000),
  retention_until: Day,
})
