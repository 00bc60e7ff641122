/*
 * Builds the table that describes the fields of a company form, keyed by their path in the
 * workspace record. `CompanyForm` calls `companyFacts` with the jurisdiction, the entity type and
 * the VAT texts, and shares the result with the fields inside it through its context. Labels,
 * examples and options come largely from the configuration of the jurisdiction. Where the record
 * holds something other than text, an entry carries a pair of functions that translate between the
 * stored value and the chosen option.
 */
import type { FieldPath } from 'react-hook-form'
import {
  entityIdentifierLabel,
  type JurisdictionCode,
  JurisdictionConfig,
  JurisdictionOptions,
} from '#domain/jurisdictions/index.ts'
import type { Option } from '#domain/options.ts'
import { typedUscc } from '#domain/registration/index.ts'
import {
  AccountingMethodOptions,
  AccountingStandardOptions,
  CollectionMethodOptions,
  CostMethodOptions,
  DepreciationMethodOptions,
  EnterpriseScaleOptions,
  EntityTypeOptions,
  entityNameLabel,
  FilingFrequencyOptions,
  LowValueAmortizationOptions,
  SalesChannelModeOptions,
  TaxpayerTypeOptions,
  TradeDirectionOptions,
} from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import type { FieldHelpContent } from './field-help.tsx'

/** How a field is called, what it takes, and how it is explained. */
export interface FactSpec {
  label: string
  /** `text` unless said otherwise; an optional choice can be taken back. */
  control?: 'text' | 'code' | 'long-text' | 'amount' | 'count' | 'day' | 'choice' | 'optional-choice'
  placeholder?: string
  help?: FieldHelpContent
  /**
   * What a choice offers. An entry may leave it out even for a choice, as
   * `policy_jurisdiction_code` does, so code that reads it has to cope with `undefined`.
   */
  options?: readonly Option[]
  /** Shown, but not stored, until something is chosen. */
  standard?: string
  /** How the record holds what is chosen, where that is no text. */
  stored?: { read: (value: never) => string; write: (chosen: string) => unknown }
  type?: 'email'
  /**
   * No entry of the table sets this; `BankAccount` takes it as a prop and passes it to its `Fact`.
   */
  inputMode?: 'numeric'
  /**
   * Counted in characters; the workspace name is the entry that sets it, to 100.
   */
  maxLength?: number
  /** What the field takes of a typed or pasted text. */
  format?: (text: string) => string
  /** What the record holds when the text is emptied. */
  emptied?: ''
}

/**
 * Everything the table depends on. `CompanyForm` rebuilds the table when one of these values
 * changes, so a new dependency has to be added here and to the list of its `useMemo`, or the
 * fields would keep stale texts.
 */
export interface Place {
  /**
   * Selects the configuration, and for 'US' also the English wording of some entries.
   */
  jurisdiction: JurisdictionCode
  /**
   * Affects just the labels of the legal name and the unified code. It may be null, as a form can
   * be open before a kind is chosen.
   */
  entityType: string | null
  /** What small companies pay: "征收率3%(优惠期1%)". */
  smallScaleLevy: string
  /**
   * Only the rates themselves: the help on taxpayer types puts the word 税率 directly before this
   * text, while `smallScaleLevy` has to bring its own wording.
   */
  generalRates: string
}

/**
 * The texts '1' to '12', since the value of an option is text; index 0 gives '1' and index 11
 * gives '12'. The month entry turns the chosen one back into a number.
 */
const months = Array.from({ length: 12 }, (_, index) => String(index + 1))

/**
 * Stands for a question that nobody has answered. The value 'unknown' lives in the form alone: the
 * `stored` functions turn it into null for the record, which keeps "not answered" apart from a
 * definite no.
 */
const open: Option = { value: 'unknown', label: '待确认' }
const no: Option = { value: 'no', label: '否' }
const yes: Option = { value: 'yes', label: '是' }

/**
 * Makes the entry for a question whose answer the record holds as true, false or null. Passing
 * other `options` changes the order in which they are offered and nothing else, since reading and
 * writing go by value and not by position.
 */
const answer = (label: string, options: readonly Option[] = [open, no, yes]): FactSpec => ({
  label,
  control: 'choice',
  options,
  stored: {
    // Null has to be tested first: it is falsy, so the second test alone would show an open
    // question as a no.
    read: (fact: boolean | null) => (fact === null ? 'unknown' : fact ? 'yes' : 'no'),
    // The reverse of `read`: 'unknown' gives null, 'yes' gives true and 'no' gives false, so a
    // fact that is read and written back unchanged stays the same.
    write: (chosen) => (chosen === 'unknown' ? null : chosen === 'yes'),
  },
})

/**
 * Every fact that people can say of their company, by its place in the record. The forms only arrange them, and say what
 * they call or mark otherwise.
 */
export function companyFacts({ jurisdiction, entityType, smallScaleLevy, generalRates }: Place) {
  // Needs a valid code, as the next line takes the entry apart. `CompanyForm` sees to that by
  // falling back to 'CN' when the watched value is no jurisdiction code.
  const config = JurisdictionConfig[jurisdiction]
  // The currency goes into the labels and help of total assets and yearly revenue, so those
  // amounts are named in the money of the jurisdiction. `isMainland` picks the example for the
  // registered capital: '10.00' or '100000.00'.
  const { functionalCurrency: currency, usesMainlandTaxSettings: isMainland } = config
  // English is for 'US' alone; each other jurisdiction, Hong Kong and Macau included, gets the
  // Chinese text. Entries that don't go through this function or the configuration read the same
  // everywhere.
  const text = (chinese: string, english: string) => (jurisdiction === 'US' ? english : chinese)
  // The names of these numbers differ by jurisdiction, so the example is built from the label: 填写
  // followed by the label in Chinese, and the bare label in English.
  const identifier = (label: string): FactSpec => ({ label, placeholder: text(`填写${label}`, label) })
  // A key with a dot is a path into a nested profile, in the form that react-hook-form expects,
  // and must match the record exactly. The fiscal month shows how `stored` works: a 3 in the
  // record is read as '3' and written back through `Number` as 3, while null is shown as the
  // default month of the jurisdiction. `accounting_method` and `tax_filing_period` name a
  // `standard` instead, which is displayed but not part of the record until someone chooses.
  return {
    name: { label: '工作区名称', placeholder: '我的公司', maxLength: 100, emptied: '' },
    entity_type: {
      label: '经营主体',
      control: 'choice',
      options: EntityTypeOptions,
      placeholder: '请选择经营主体（必填）',
    },
    legal_name: { label: entityNameLabel(entityType), placeholder: 'XX有限责任公司' },
    company_type: {
      label: '公司类型',
      control: 'choice',
      options: config.companyTypeOptions,
      placeholder: '选择公司类型',
    },
    unified_social_credit_code: {
      label: entityIdentifierLabel(entityType),
      control: 'code',
      placeholder: '91110000000000000A (18位代码)',
      format: typedUscc,
      help: {
        title: '什么是统一社会信用代码?',
        description:
          '2015年三证合一改革后,营业执照号、组织机构代码和税务登记号合并为18位统一代码,同时作为纳税人识别号使用。',
        example: '91110000000000000A',
        list: [
          '第1位: 登记管理部门代码',
          '第2位: 机构类别代码',
          '第3-8位: 登记管理机关行政区划码',
          '第9-17位: 主体标识码',
          '第18位: 校验码',
        ],
        link: { text: '了解更多', url: 'https://www.gsxt.gov.cn/' },
      },
    },
    legal_representative: {
      label: config.legalRepresentativeLabel,
      placeholder: config.legalRepresentativePlaceholder,
    },
    registered_address: { label: config.registeredAddressLabel, placeholder: config.registeredAddressPlaceholder },
    policy_jurisdiction_code: {
      label: '政策所在地',
      control: 'optional-choice',
      placeholder: '根据注册地址自动识别',
      help: {
        title: '政策所在地如何使用？',
        description:
          '系统会自动加载全国及该省市范围内的权威政策，并把所在地带入 AI 合规问答。默认从注册地址或统一社会信用代码识别，也可以手动纠正。',
      },
    },
    registration_authority: {
      label: config.registrationAuthorityLabel,
      placeholder: config.registrationAuthorityPlaceholder,
    },
    registered_capital: {
      label: config.registeredCapitalLabel,
      control: 'amount',
      placeholder: isMainland ? '10.00' : '100000.00',
      help: { title: config.registeredCapitalLabel, description: config.registeredCapitalHelp },
    },
    established_date: { label: '成立日期', control: 'day' },
    business_status: { label: '经营状态', control: 'optional-choice', options: config.businessStatusOptions },
    holding_type: {
      label: config.ownershipLabel,
      control: 'optional-choice',
      options: config.ownershipOptions,
      help: {
        title: config.ownershipLabel,
        description: '按主体登记资料或主要资金来源选择；无法准确归类时选择“其他”。',
      },
    },
    industry: {
      label: '行业',
      placeholder: '例如:软件开发',
      help: {
        title: '行业',
        description: '用于企业所得税年报抬头、AI 问答上下文和税务资质证据留痕。',
        list: [
          '不参与增值税、附加税、企业所得税的税率选择；税率由纳税人类型、税务所在地和所在地类型决定。',
          '园区、目录类税收优惠的行业适配，按「税务资质」中单独申报的事实认定。',
        ],
      },
    },
    business_scope: { label: '经营范围', control: 'long-text', placeholder: '技术开发、技术咨询、技术服务...' },
    taxpayer_type: {
      label: '纳税人类型',
      control: 'choice',
      options: TaxpayerTypeOptions,
      placeholder: '选择纳税人类型',
      help: {
        title: '如何选择纳税人类型?',
        description: '纳税人类型决定了增值税申报频率和税率计算方式,请根据企业年销售额和实际情况选择。',
        list: [
          `小规模纳税人: 年销售额≤500万元,季度申报,${smallScaleLevy}`,
          `一般纳税人: 年销售额>500万元,月度申报,税率${generalRates}`,
        ],
        link: { text: '了解纳税人类型认定标准', url: 'https://www.chinatax.gov.cn/' },
      },
    },
    enterprise_scale: {
      label: '企业规模',
      control: 'choice',
      options: EnterpriseScaleOptions,
      placeholder: '选择企业规模',
      help: {
        title: '企业规模',
        description: '根据从业人数、资产总额、营业收入等指标综合判定。小微企业享受更多税收优惠。',
        list: [
          '微型企业: 从业人数≤10人或资产总额≤100万',
          '小型企业: 从业人数≤300人且资产总额≤5000万',
          '中型企业: 介于小型和大型之间',
          '大型企业: 超过中型企业标准',
          '留空会导致会计框架适用性判定无法完成（小企业会计准则 / 企业会计准则）。',
        ],
        link: { text: '查看企业规模划分标准', url: 'https://www.stats.gov.cn/' },
      },
    },
    employee_count: {
      label: '从业人数',
      control: 'count',
      placeholder: '例如: 50',
      help: { title: '从业人数', description: '企业期末从业人员数量，用于判定企业规模。' },
    },
    total_assets: {
      label: `资产总额（${currency}）`,
      control: 'amount',
      placeholder: '例如: 500',
      help: { title: '资产总额', description: `企业资产总额，单位为 ${currency}，用于判定适用资格。` },
    },
    annual_revenue_12m: {
      label: `最近年度收入（${currency}）`,
      control: 'amount',
      placeholder: '填写最近年度收入',
      help: {
        title: '最近年度收入',
        description: `按工作区注册地口径填写最近完整年度收入，单位为 ${currency}。`,
      },
    },
    tax_collection_method: {
      label: '征收方式',
      control: 'choice',
      options: CollectionMethodOptions,
      placeholder: '选择征收方式',
      help: {
        title: '个体户征收方式',
        description: '税务局根据经营情况核定的征收方式，影响记账要求和税务申报方式。',
        list: [
          '查账征收: 按实际收入计税，需完整记账',
          '核定征收: 税务局核定应纳税额，简化记账',
          '定期定额: 固定税额，无需完整账簿',
        ],
      },
    },
    contact_person: { label: '联系人' },
    contact_phone: { label: '联系电话', placeholder: config.contactPhonePlaceholder },
    contact_email: { label: '联系邮箱', type: 'email', placeholder: '请输入联系邮箱' },
    invoice_bank_name: { label: '开户银行', placeholder: config.bankNamePlaceholder },
    invoice_bank_account: { label: '银行账号', placeholder: '银行基本户账号' },
    invoice_address: { label: config.billingAddressLabel, placeholder: '与注册地址相同可留空' },
    invoice_phone: { label: config.billingPhoneLabel, placeholder: '与联系电话相同可留空' },
    accounting_start_date: {
      label: '建账日期',
      control: 'day',
      help: {
        title: '什么是建账日期?',
        description: '系统开始记账的起始日期。通常为公司成立日期或开始使用本系统的日期。',
      },
    },
    accounting_method: {
      label: '记账方法',
      control: 'choice',
      options: AccountingMethodOptions,
      standard: 'accrual',
      help: {
        title: '记账方法说明',
        description: '权责发生制和收付实现制是两种不同的收入确认方式。',
        list: [
          '权责发生制: 按权利义务发生时确认收入费用（企业必须使用）',
          '收付实现制: 按实际收付款时确认（仅行政事业单位可用）',
        ],
      },
    },
    accounting_standard: {
      label: '会计准则',
      control: 'choice',
      options: AccountingStandardOptions,
      help: {
        title: '如何选择会计准则?',
        description: '中国企业会计准则分为两套体系，适用范围由企业规模和性质决定（与纳税人类型无关）。',
        list: [
          '小企业会计准则: 符合《中小企业划型标准规定》的小型企业可选择执行（标准因行业而异，如零售业：从业人员≤50人，营业收入≤500万元）',
          '企业会计准则: 上市公司、金融机构、大中型企业必须执行，准则更复杂但信息披露更详细',
        ],
        link: standardsComparison,
      },
    },
    tax_filing_period: {
      label: '纳税申报周期',
      control: 'choice',
      options: FilingFrequencyOptions,
      standard: 'quarterly',
      help: {
        title: '如何选择申报周期?',
        description: '增值税申报周期取决于纳税人类型和税务机关核定。',
        list: FilingFrequencyOptions.map(({ label, description }) => `${label}: ${description}`),
      },
    },
    tax_authority: { label: '主管税务机关', placeholder: '如：北京市朝阳区税务局' },
    depreciation_method: {
      label: '折旧方法',
      control: 'choice',
      options: DepreciationMethodOptions,
      placeholder: '选择折旧方法',
      help: {
        title: '如何选择折旧方法?',
        description: '折旧方法决定了固定资产价值在使用年限内的分摊方式。',
        list: [
          '平均年限法: 最常用,每年折旧额相同',
          '工作量法: 按实际使用量计提折旧',
          '双倍余额递减法: 加速折旧,前期折旧多',
          '年数总和法: 加速折旧的另一种方式',
        ],
      },
    },
    cost_accounting_method: {
      label: '成本核算方法',
      control: 'choice',
      options: CostMethodOptions,
      placeholder: '选择成本核算方法',
    },
    low_value_consumables_method: {
      label: '低值易耗品处理方法',
      control: 'choice',
      options: LowValueAmortizationOptions,
      placeholder: '选择处理方法',
    },
    'jurisdiction_profile.jurisdiction': {
      label: text('注册司法辖区', 'Registration jurisdiction'),
      control: 'choice',
      options: JurisdictionOptions,
    },
    'jurisdiction_profile.functional_currency': { label: text('功能本位币', 'Functional currency') },
    'jurisdiction_profile.legal_identifier': identifier(config.legalIdentifierLabel),
    'jurisdiction_profile.tax_identifier': identifier(config.taxIdentifierLabel),
    'jurisdiction_profile.fiscal_year_end_month': {
      label: text('财政年度结束月份', 'Fiscal year-end month'),
      control: 'choice',
      options: months.map((month) => ({ value: month, label: text(`${month} 月`, `Month ${month}`) })),
      stored: { read: (month: number | null) => String(month ?? config.defaultFiscalYearEndMonth), write: Number },
    },
    'jurisdiction_profile.accounting_framework': {
      label: text('会计报告框架', 'Accounting framework'),
      control: 'optional-choice',
      options: config.accountingFrameworkOptions,
      placeholder: text('待专业确认', 'Select later'),
    },
    'operating_profile.trade_direction': {
      label: '贸易方向',
      control: 'optional-choice',
      options: TradeDirectionOptions,
    },
    'operating_profile.channel_mode': {
      label: '销售渠道',
      control: 'optional-choice',
      options: SalesChannelModeOptions,
    },
    'operating_profile.registration_reference': {
      label: '业务备案／参考编号',
      placeholder: '选填，不填写账号或密钥',
    },
    'reporting_profile.is_publicly_accountable': answer('是否属于公众责任主体'),
    'reporting_profile.is_regulated_financial_entity': answer('是否属于受规管金融或保险主体'),
    'reporting_profile.organized_accounting_required': answer('是否依法须设置有组织会计', [open, yes, no]),
    'reporting_profile.has_mandatory_full_reporting_obligation': answer('是否属于依法强制采用完整准则的主体'),
    'reporting_profile.group_reporting_role': {
      label: '企业集团报告角色',
      control: 'choice',
      options: [
        open,
        { value: 'none', label: '不属于企业集团母／子公司' },
        { value: 'parent', label: '母公司' },
        { value: 'subsidiary', label: '子公司' },
      ],
      stored: {
        // A choice needs a text for its value, so a role that is still null is shown as the option
        // 待确认.
        read: (role: string | null) => role ?? 'unknown',
        // 'none' is an answer and is stored as it is: the company belongs to no group. 'unknown'
        // becomes null, which leaves the question open.
        write: (chosen) => (chosen === 'unknown' ? null : chosen),
      },
    },
  } satisfies { [Name in FieldPath<Workspace>]?: FactSpec }
}
/**
 * Taken from the table itself, so a new entry becomes a valid name without a second list. This
 * relies on `satisfies` above: it checks each key against the paths of the record but keeps the
 * exact set of keys, where a declared return type would widen the names to all paths.
 */
export type FactName = keyof ReturnType<typeof companyFacts>

/**
 * Stands below the function that uses it, which works because the function body runs after the
 * module has loaded. A call to `companyFacts` at module level above this line would throw, as a
 * `const` can't be read before its declaration has run.
 */
export const standardsComparison = { text: '查看准则对比', url: 'https://kjs.mof.gov.cn/' }
