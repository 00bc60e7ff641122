/*
 * Checks what may be changed of a workspace and turns what a form sends into the values to keep.
 * Small builders make the field schemas; those for choices, texts and days turn an empty string
 * into null. WorkspaceChange joins the plain fields with the nested profiles, makes every
 * top-level key optional and refuses unknown ones. The plain fields are checked against
 * ProfileField, so a field added to the list that builds a patch won't compile until it has a
 * schema here.
 */
import { z } from 'zod'
import { isDay } from '../dates.ts'
import { JurisdictionCodes } from '../jurisdictions/index.ts'
import { type Option, SettlementCurrencyOptions, valuesOf } from '../options.ts'
import {
  AccountingMethodOptions,
  AccountingStandardOptions,
  BookkeepingModes,
  CollectionMethodOptions,
  CostMethodOptions,
  CustomsSupervisionModeOptions,
  DepreciationMethodOptions,
  EnterpriseScaleOptions,
  EntityTypeOptions,
  FilingFrequencyOptions,
  LowValueAmortizationOptions,
  SalesChannelModeOptions,
  TaxpayerTypeOptions,
  ThresholdStatuses,
  TradeDirectionOptions,
} from './options.ts'
import type { ProfileField } from './profile-changes.ts'
import { GroupReportingRoles } from './reporting.ts'
import { WorkspaceSettingsChange } from './settings.ts'

/** Screens send "" for a choice that was taken back. */
const coded = <const Value extends string>(values: readonly [Value, ...Value[]]) =>
  z
    .enum(values, '请从列表中重新选择')
    .or(z.literal(''))
    .nullable()
    .transform((value): Value | null => (value === '' ? null : (value as Value | null)))

/**
 * Trimming comes before the length check, so outer spaces don't count. ' ab ' becomes 'ab', and a
 * string of spaces becomes null.
 */
const text = (what: string, length = 200) =>
  z
    .string(`请检查${what}`)
    .trim()
    .max(length, `${what}最多${length}个字符`)
    .nullable()
    .transform((value) => value || null)

/**
 * Both limits are inclusive, so 0 and 1e15 pass. Nothing is coerced: the string '12' is refused.
 */
const amount = (what: string) =>
  z.number(`${what}应为数字`).min(0, `${what}不能小于0`).max(1e15, `${what}过大`).nullable()

/**
 * The empty string is an alternative beside the day check, so a cleared date passes without being
 * a valid day and ends as null.
 */
const day = (what: string) =>
  z
    .string()
    .refine(isDay, `请选择有效的${what}`)
    .or(z.literal(''))
    .nullable()
    .transform((value) => value || null)

/**
 * Counts entries as sent; duplicates are neither refused nor removed.
 */
const list = <Item extends z.ZodType>(item: Item) => z.array(item).max(50, '最多选择50项')

/**
 * A single value outside the options refuses the list, while an empty list passes and so clears
 * the choice.
 */
const chosenFrom = (options: readonly Option[]) =>
  list(z.string().refine((value) => options.some((option) => option.value === value), '请从列表中重新选择'))

/**
 * Trimming runs first, so a trailing line break is dropped and the name passes, while one in the
 * middle is refused. A name of spaces only is empty by then and fails the minimum.
 */
export const WorkspaceName = z
  .string('请填写工作区名称')
  .trim()
  .min(1, '请填写工作区名称')
  .max(100, '工作区名称最多100个字符')
  .regex(/^\P{Cc}*$/u, '工作区名称不能包含换行等控制字符')

/**
 * Creation uses this as it stands and so needs a jurisdiction; a change uses its partial form,
 * where the currency or an identifier can be sent alone.
 */
export const JurisdictionProfileInput = z.object({
  jurisdiction: z.enum(JurisdictionCodes, '请选择注册司法辖区'),
  functional_currency: z.string().optional(),
  reporting_currency: z.string().optional(),
  legal_identifier_type: z.string().nullish(),
  legal_identifier: text('法律识别号码', 50).optional(),
  tax_identifier: text('税务识别号码', 50).optional(),
  fiscal_year_end_month: z.number().int().min(1).max(12).nullish(),
  accounting_framework: text('会计报告框架', 60).optional(),
})

/**
 * None of the eight keys is optional, though some take null, so creation has to send all of them
 * once it sends this profile; a change may send a few. Fulfilment codes are trimmed and put in
 * capitals: ' hk ' becomes 'HK'.
 */
export const OperatingProfileInput = z.object({
  trade_direction: coded(valuesOf(TradeDirectionOptions)),
  channel_mode: coded(valuesOf(SalesChannelModeOptions)),
  platform_names: list(z.string().trim().min(1).max(100)),
  customs_supervision_modes: chosenFrom(CustomsSupervisionModeOptions),
  settlement_currencies: chosenFrom(SettlementCurrencyOptions),
  fulfillment_jurisdictions: list(z.string().trim().toUpperCase().min(1).max(20)),
  uses_third_party_fulfillment: z.boolean(),
  registration_reference: text('业务备案／参考编号'),
})

/**
 * Null is an answer that can be sent, and differs from leaving the key out: null takes an earlier
 * answer back, omission keeps it.
 */
const fact = z.boolean().nullable()

/**
 * Name, entity_type, default_currency and bookkeeping_mode don't accept null, so they can be
 * replaced but not cleared. The VAT rate is a fraction: 0.13 passes, and 13 is refused with a
 * hint. Each schema says how a sent value is checked; that a field may be missing comes from
 * partial() further down.
 */
const plainFields = {
  name: WorkspaceName,
  entity_type: z.enum(valuesOf(EntityTypeOptions), '请选择经营主体'),
  legal_name: text('企业全称'),
  company_type: text('公司类型', 60),
  industry: text('行业'),
  taxpayer_type: coded(valuesOf(TaxpayerTypeOptions)),
  unified_social_credit_code: text('统一社会信用代码', 40),
  legal_representative: text('法定代表人'),
  registered_address: text('注册地址', 500),
  policy_jurisdiction_code: text('政策所在地', 40),
  business_scope: text('经营范围', 5000),
  tax_registration_number: text('税务登记号', 50),
  established_date: day('成立日期'),
  registration_authority: text('登记机关'),
  registered_capital: amount('注册资本'),
  business_status: text('经营状态', 40),
  holding_type: text('控股情况', 40),
  accounting_standard: coded(valuesOf(AccountingStandardOptions)),
  default_currency: z.string(),
  default_vat_rate: z.number().min(0, '税率不能小于0').max(1, '税率请按小数填写，例如 0.13').nullable(),
  depreciation_method: coded(valuesOf(DepreciationMethodOptions)),
  cost_accounting_method: coded(valuesOf(CostMethodOptions)),
  low_value_consumables_method: coded(valuesOf(LowValueAmortizationOptions)),
  accounting_start_date: day('建账日期'),
  accounting_method: coded(valuesOf(AccountingMethodOptions)),
  tax_filing_period: coded(valuesOf(FilingFrequencyOptions)),
  tax_authority: text('主管税务机关'),
  tax_collection_method: coded(valuesOf(CollectionMethodOptions)),
  enterprise_scale: coded(valuesOf(EnterpriseScaleOptions)),
  employee_count: z
    .number('从业人数应为整数')
    .int('从业人数应为整数')
    .min(0, '从业人数不能小于0')
    .max(1e8, '从业人数过大')
    .nullable(),
  total_assets: amount('资产总额'),
  annual_revenue_12m: amount('最近年度收入'),
  annual_revenue_threshold_status: coded(ThresholdStatuses),
  invoice_bank_name: text('开户银行'),
  invoice_bank_account: text('银行账号', 60),
  invoice_address: text('开票地址', 500),
  invoice_phone: text('开票电话', 60),
  contact_person: text('联系人'),
  contact_phone: text('联系电话', 60),
  contact_email: text('联系邮箱'),
  bookkeeping_mode: z.enum(BookkeepingModes),
} satisfies Record<ProfileField, z.ZodType>

/** What may be changed of a company; whatever isn't sent stays as it is. */
export const WorkspaceChange = z
  .strictObject({
    ...plainFields,
    tax_number: text('纳税人识别号', 40),
    ai_features_enabled: z.boolean(),
    embedding_enabled: z.boolean(),
    jurisdiction_profile: JurisdictionProfileInput.partial(),
    operating_profile: OperatingProfileInput.partial(),
    reporting_profile: z
      .object({
        is_publicly_accountable: fact,
        is_regulated_financial_entity: fact,
        group_reporting_role: coded(GroupReportingRoles),
        organized_accounting_required: fact,
        has_mandatory_full_reporting_obligation: fact,
      })
      .partial(),
    capability_profile: z.strictObject({
      cross_border_enabled: z.boolean().optional(),
      inventory_enabled: z.boolean().optional(),
    }),
    settings: WorkspaceSettingsChange,
    /** The same fields as their writer read them; the change is refused where somebody has changed them since. */
    seen: z.record(z.string(), z.unknown()),
  })
  .partial()
/**
 * What a caller may send, before the transforms: taxpayer_type may still be ''.
 */
export type WorkspaceChange = z.input<typeof WorkspaceChange>
/**
 * What parsing returns: the same '' has become null, so code behind the check needn't handle both.
 */
export type CheckedWorkspaceChange = z.output<typeof WorkspaceChange>
