/*
 * Holds the choice lists of a company's profile, each pairing a value with its Chinese label,
 * along with label lookups, normalizers and starting values. Declaring a list with "as const
 * satisfies" checks its shape but keeps the literal values, from which the types here and the enum
 * schemas of the forms are derived. The normalizers turn unknown input into a listed value or
 * null, and taxpayerTypeOf combines two of them with the defaults for the kind of business.
 */
import { JurisdictionOptions, ProfileValueLabels } from '../jurisdictions/index.ts'
import { labelIn, type Option } from '../options.ts'

/**
 * A value added here also needs an entry in EntityTypeDefaults, which taxpayerTypeOf looks up by
 * it.
 */
export const EntityTypeOptions = [
  { value: 'enterprise', label: '企业', description: '有限公司、股份公司等注册企业' },
  { value: 'individual_business', label: '个体工商户', description: '有营业执照的个体经营者' },
  { value: 'freelancer', label: '超级个体', description: '自由职业者、无营业执照的独立创作者' },
] as const satisfies readonly Option[]
export const entityTypeLabel = labelIn(EntityTypeOptions, '待确认')
/**
 * Matches exactly, so 'Enterprise', '' and undefined all give null. The result has the literal
 * type, which makes it fit as a key of EntityTypeDefaults.
 */
export const normalizeEntityType = (value: unknown) =>
  EntityTypeOptions.find((option) => option.value === value)?.value ?? null

/** Of all jurisdictions together; each one's own list with shorter labels stands in its configuration. */
const CompanyTypeOptions: readonly Option[] = Object.entries(ProfileValueLabels.company_type ?? {}).map(
  ([value, label]) => ({ value, label }),
)
export const companyTypeLabel = labelIn(CompanyTypeOptions, '未设置')

/**
 * Only these two can be chosen: the schemas built from this list refuse 'individual', which
 * taxpayerTypeLabel below can still put into words.
 */
export const TaxpayerTypeOptions = [
  { value: 'small_scale', label: '小规模纳税人' },
  { value: 'general', label: '一般纳税人' },
] as const satisfies readonly Option[]
export type TaxpayerType = (typeof TaxpayerTypeOptions)[number]['value']

export const taxpayerTypeLabel = labelIn(
  [...TaxpayerTypeOptions, { value: 'individual', label: '个人（个税申报）' }],
  '',
)
/**
 * Gives null for 'individual' too, because it searches the list of choices and not the longer one
 * used for labels.
 */
export const normalizeTaxpayerType = (value: unknown): TaxpayerType | null =>
  TaxpayerTypeOptions.find((option) => option.value === value)?.value ?? null

export const EnterpriseScaleOptions = [
  { value: 'micro', label: '微型企业' },
  { value: 'small', label: '小型企业' },
  { value: 'medium', label: '中型企业' },
  { value: 'large', label: '大型企业' },
] as const satisfies readonly Option[]
export const enterpriseScaleLabel = labelIn(EnterpriseScaleOptions, '')

/**
 * The descriptions are hints for the reader; the schema checks the frequency by itself and doesn't
 * compare it with the taxpayer type.
 */
export const FilingFrequencyOptions = [
  { value: 'monthly', label: '按月申报', description: '一般纳税人通常按月申报' },
  { value: 'quarterly', label: '按季申报', description: '小规模纳税人通常按季申报' },
  { value: 'annual', label: '按年申报', description: '税务机关核定按年申报' },
] as const satisfies readonly Option[]

/**
 * MethodDefaultsByStandard is keyed by the same values, and its declaration doesn't check that
 * every standard has an entry, so the two have to be extended together.
 */
export const AccountingStandardOptions = [
  { value: 'small_business', label: '小企业会计准则' },
  { value: 'enterprise', label: '企业会计准则' },
] as const satisfies readonly Option[]
export type AccountingStandard = (typeof AccountingStandardOptions)[number]['value']

export const accountingStandardLabel = labelIn(AccountingStandardOptions, '未填写')

export const normalizeAccountingStandard = (value: unknown): AccountingStandard | null =>
  AccountingStandardOptions.find((option) => option.value === value)?.value ?? null

export const AccountingMethodOptions = [
  { value: 'accrual', label: '权责发生制' },
  { value: 'cash', label: '收付实现制' },
] as const satisfies readonly Option[]

/**
 * A plain tuple without labels, which z.enum takes directly.
 */
export const BookkeepingModes = ['simple', 'standard'] as const

/** What a new form starts with for each kind of business. */
export const EntityTypeDefaults = {
  enterprise: { accounting_standard: 'small_business', company_type: null, taxpayer_type: null },
  individual_business: { accounting_standard: 'small_business', company_type: null, taxpayer_type: 'small_scale' },
  freelancer: { accounting_standard: 'small_business', company_type: null, taxpayer_type: null },
} as const

/** A freelancer pays no value added tax as a taxpayer of either kind; others have chosen, or begin as usual. */
export function taxpayerTypeOf(entityType?: string | null, chosen?: string | null): TaxpayerType | null {
  // An unknown or missing kind becomes null here and then contributes no default, but doesn't stop
  // a valid choice from counting.
  const known = normalizeEntityType(entityType)
  // Has to come before the choice is read: 'freelancer' with 'general' gives null, not 'general'.
  if (known === 'freelancer') return null
  // A listed choice wins over the default. 'individual_business' without a choice gives
  // 'small_scale', 'enterprise' without one gives null, and an unknown kind with 'general' gives
  // 'general'.
  return normalizeTaxpayerType(chosen) ?? (known && EntityTypeDefaults[known].taxpayer_type)
}

/**
 * Everything but 'individual_business' gets the company wording, including a freelancer and a
 * missing kind.
 */
export const entityNameLabel = (entityType?: string | null): string =>
  entityType === 'individual_business' ? '经营者姓名' : '企业全称'

export const CollectionMethodOptions = [
  { value: 'audit_based', label: '查账征收' },
  { value: 'deemed', label: '核定征收' },
  { value: 'fixed_periodic', label: '定期定额' },
] as const satisfies readonly Option[]

/**
 * Goes into the change schema through coded, which needs a tuple with at least one value; "as
 * const" provides that.
 */
export const ThresholdStatuses = ['safe', 'approaching', 'exceeded', 'converted'] as const

export const DepreciationMethodOptions = [
  { value: 'straight_line', label: '平均年限法', description: '按使用年限平均分摊，小企业默认' },
  { value: 'units_of_production', label: '工作量法', description: '按实际工作量分摊' },
  { value: 'double_declining', label: '双倍余额递减法', description: '加速折旧，前期多后期少' },
  { value: 'sum_of_years', label: '年数总和法', description: '加速折旧，按年数权重分摊' },
] as const satisfies readonly Option[]

export const CostMethodOptions = [
  { value: 'actual_cost', label: '实际成本法' },
  { value: 'estimated_cost', label: '估计成本法' },
  { value: 'standard_cost', label: '标准成本法' },
] as const satisfies readonly Option[]

export const LowValueAmortizationOptions = [
  { value: 'one_time', label: '一次摊销', description: '领用时一次性计入成本，最简单' },
  { value: 'installment', label: '分次摊销', description: '按使用次数分期摊销' },
  { value: 'five_five', label: '五五摊销', description: '领用时摊销 50%，报废时摊销剩余 50%' },
] as const satisfies readonly Option[]

/** The methods that a newly chosen standard brings where none is chosen yet. */
export const MethodDefaultsByStandard = {
  small_business: {
    depreciation_method: 'straight_line',
    cost_accounting_method: 'actual_cost',
    low_value_consumables_method: 'one_time',
  },
  enterprise: {
    depreciation_method: 'straight_line',
    cost_accounting_method: 'actual_cost',
    low_value_consumables_method: 'five_five',
  },
} as const

/**
 * Trade in both directions is a value of its own, so the profile holds one string and not a list.
 */
export const TradeDirectionOptions = [
  { value: 'export', label: '出口' },
  { value: 'import', label: '进口' },
  { value: 'both', label: '进出口双向' },
] as const satisfies readonly Option[]

export const SalesChannelModeOptions = [
  { value: 'marketplace', label: '第三方平台' },
  { value: 'direct_to_consumer', label: '独立站／直接面向消费者' },
  { value: 'mixed', label: '平台与独立站混合' },
] as const satisfies readonly Option[]

/**
 * The codes are strings and are compared strictly, so the number 9610 wouldn't match '9610'.
 */
export const CustomsSupervisionModeOptions = [
  { value: '9610', label: '9610 · 跨境贸易电子商务' },
  { value: '9710', label: '9710 · B2B 直接出口' },
  { value: '9810', label: '9810 · 出口海外仓' },
  { value: '1210', label: '1210 · 保税跨境贸易电子商务' },
  { value: 'OTHER', label: '其他／待专业确认' },
] as const satisfies readonly Option[]

export const jurisdictionDisplayLabel = labelIn(JurisdictionOptions, '中国内地')
