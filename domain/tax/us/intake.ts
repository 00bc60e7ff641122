/*
 * Checks what is told of a company for a US tax year, with messages in Chinese. Entity type, state
 * and federal classification each take only the value in `UsSupportedProfile`, so other kinds of
 * company are refused here. The exported types are derived from the schemas and change with them.
 */
import { z } from 'zod'
import { Day, requiredText } from '../../inputs.ts'
import { type EinStatus, UsSupportedProfile } from '../../registration/us-filing.ts'

/**
 * `satisfies` refuses a status that `EinStatus` doesn't have, but it doesn't notice one that is
 * missing here. A status added there must be added here too.
 */
const EinStatuses = ['issued', 'applied', 'not_applied', 'unknown'] as const satisfies readonly EinStatus[]

/**
 * The amount has no sign, and zero is allowed; `direction` alone tells which way it went.
 */
export const UsRelatedPartyTransaction = z.object({
  date: Day,
  counterparty: requiredText('交易对方'),
  category: z.enum(
    ['capital_contribution', 'loan', 'payment', 'expense', 'revenue', 'other'],
    '交易类别不在可选范围内',
  ),
  direction: z.enum(['inbound', 'outbound'], '交易方向为 inbound 或 outbound'),
  amount_usd: z.number('请填写美元金额').min(0, '美元金额不能小于 0'),
  description: z.string().trim().max(500, '说明最多500个字符').optional(),
})
export type UsRelatedPartyTransaction = z.output<typeof UsRelatedPartyTransaction>

export const MOST_TRANSACTIONS = 500

/** The first facts about the one kind of company that a filing package can be prepared for. */
export const UsIntakeSchema = z.object({
  legal_name: requiredText('法定名称'),
  owner_country: z
    .string('请填写所有人国家代码')
    .trim()
    .regex(/^[a-z]{2}$/i, '国家代码为两位字母，例如 CN')
    .toUpperCase(),
  entity_type: z.literal(UsSupportedProfile.entity_type, '目前仅支持外资单一成员 LLC'),
  state: z.literal(UsSupportedProfile.state, '目前仅支持怀俄明州的公司'),
  federal_tax_classification: z.literal(
    UsSupportedProfile.federal_tax_classification,
    '目前仅支持联邦税视同独立的实体',
  ),
  tax_year: z.number('请填写税务年度').int().min(2020, '税务年度为 2020 至 2099').max(2099, '税务年度为 2020 至 2099'),
  formation_date: Day.nullish(),
  ein_status: z.enum(EinStatuses, '请选择 EIN 状态'),
  has_us_source_income: z.boolean('请说明是否有美国来源收入'),
  has_related_party_transactions: z.boolean('请说明是否有关联方交易'),
  related_party_transactions: z
    .array(UsRelatedPartyTransaction)
    .max(MOST_TRANSACTIONS, `关联方交易最多 ${MOST_TRANSACTIONS} 笔`)
    .default([]),
})
export type UsIntake = z.output<typeof UsIntakeSchema>
