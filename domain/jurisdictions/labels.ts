/**
 * Holds the Chinese wording for the codes in a workspace's profile, and the aliases that lead a
 * typed framework name back to its code. Text becomes a code through the aliases in
 * normalizeAccountingFramework, and codes become text through the value tables in
 * profileFieldValueLabel. The framework labels are also nested in ProfileValueLabels, so a change
 * of wording here reaches both. Latin aliases have to be in lower case to match whatever capitals
 * were typed, since the lookup lowers the text first.
 */
export const AccountingFrameworkLabels = {
  cn_small_business: '小企业会计准则',
  cn_enterprise: '企业会计准则',
  hk_sme_frf_frs: '香港中小企财务报告框架及准则',
  hkfrs: '香港财务报告准则',
  mo_simplified_financial_reporting_standards: '澳门简化财务报告准则',
  mo_general_financial_reporting_standards_2024: '澳门财务报告准则',
  us_gaap: '美国公认会计原则',
} as const
/**
 * Derived from the keys above, so an alias that points to an unknown code doesn't compile. A new
 * framework also has to be entered in frameworksOf in profiles.ts, or normalizeAccountingFramework
 * answers null for it whenever a jurisdiction is given.
 */
export type AccountingFramework = keyof typeof AccountingFrameworkLabels

/** What people and documents call a framework, older spellings included. */
export const AccountingFrameworkAliases: Readonly<Record<string, AccountingFramework>> = {
  hkfrs_private_entities: 'hk_sme_frf_frs',
  香港中小企财务报告准则: 'hk_sme_frf_frs',
  中小企财务报告框架及准则: 'hk_sme_frf_frs',
  hk_sme_frf_frs: 'hk_sme_frf_frs',
  hkfrs: 'hkfrs',
  香港财务报告准则: 'hkfrs',
  mo_financial_reporting_standards: 'mo_general_financial_reporting_standards_2024',
  澳门财务报告准则: 'mo_general_financial_reporting_standards_2024',
  mo_general_financial_reporting_standards_2024: 'mo_general_financial_reporting_standards_2024',
  澳门简化财务报告准则: 'mo_simplified_financial_reporting_standards',
  mo_simplified_financial_reporting_standards: 'mo_simplified_financial_reporting_standards',
  us_gaap: 'us_gaap',
  美国公认会计原则: 'us_gaap',
  cn_small_business: 'cn_small_business',
  small_business: 'cn_small_business',
  小企业会计准则: 'cn_small_business',
  cn_enterprise: 'cn_enterprise',
  enterprise: 'cn_enterprise',
  企业会计准则: 'cn_enterprise',
}

/** Fields of a workspace's profile that a licence or certificate can fill. */
export const WorkspaceProfileFieldLabels = {
  name: '工作区名称',
  legal_name: '企业全称',
  detected_jurisdiction: '证件识别法域（仅供核对）',
  legal_identifier_type: '法律识别证件类型',
  legal_identifier: '法律识别号码',
  tax_identifier: '税务识别号码',
  unified_social_credit_code: '统一社会信用代码',
  legal_representative: '法定代表人',
  registered_address: '注册地址',
  contact_phone: '联系电话',
  contact_email: '联系邮箱',
  industry: '所属行业',
  business_scope: '经营范围',
  invoice_bank_name: '开户银行',
  invoice_bank_account: '银行账号',
  invoice_address: '开票地址',
  invoice_phone: '开票电话',
  taxpayer_type: '纳税人类型',
  company_type: '公司类型',
  accounting_standard: '会计准则',
  accounting_framework: '会计框架',
} as const

/**
 * Kept out of ProfileValueLabels because an unknown code is treated differently:
 * profileFieldValueLabel shows the general 法律识别证件 here, where other fields show the value itself.
 * The type promises a string for every key, so look codes up through a check for own keys.
 */
export const LegalIdentifierTypeLabels: Readonly<Record<string, string>> = {
  unified_social_credit_code: '统一社会信用代码',
  business_registration_number: '商业登记号码',
  commercial_registration_number: '商业登记编号',
  employer_identification_number: '雇主识别号码（EIN）',
}

/** How coded values of the profile read; a company type names its jurisdiction here. */
export const ProfileValueLabels: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  taxpayer_type: {
    small_scale: '小规模纳税人',
    general: '一般纳税人',
    individual: '个人/个体工商户',
  },
  company_type: {
    limited_liability: '有限责任公司',
    sole_proprietorship: '个人独资企业',
    partnership: '合伙企业',
    joint_stock: '股份有限公司',
    hk_private_limited: '香港私人股份有限公司',
    hk_public_limited: '香港公众股份有限公司',
    hk_sole_proprietorship: '香港独资业务',
    hk_partnership: '香港合伙业务',
    mo_quota_company: '澳门有限公司',
    mo_single_member_quota_company: '澳门一人有限公司',
    mo_public_limited: '澳门股份有限公司',
    mo_sole_proprietorship: '澳门个人企业主',
    us_llc: '美国有限责任公司（LLC）',
    us_c_corporation: '美国 C Corporation',
    us_s_corporation: '美国 S Corporation',
    us_partnership: '美国合伙企业',
    us_sole_proprietorship: '美国独资企业',
  },
  accounting_standard: {
    small_business: '小企业会计准则',
    enterprise: '企业会计准则',
  },
  detected_jurisdiction: {
    CN: '中国内地',
    HK: '中国香港',
    MO: '中国澳门',
    US: '美国',
  },
  accounting_framework: AccountingFrameworkLabels,
}
