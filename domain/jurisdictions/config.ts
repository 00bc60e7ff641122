/**
 * Describes how the four jurisdictions differ in wording, choices and supported features.
 * Everything starts from this list of codes: the code type is derived from it, the configuration
 * must have an entry for each code, and the option list and the guard at the end run through it. A
 * code added here fails to compile until its entry is written, while the options and the guard
 * follow by themselves. The order of the codes is the order of the options.
 */
export const JurisdictionCodes = ['CN', 'HK', 'MO', 'US'] as const
/**
 * The union 'CN' | 'HK' | 'MO' | 'US', taken from the list so that the two can't drift apart.
 */
export type JurisdictionCode = (typeof JurisdictionCodes)[number]

/**
 * One kind for each jurisdiction, in the order of the codes: CN has the first, US the last.
 */
export type LegalIdentifierType =
  | 'unified_social_credit_code'
  | 'business_registration_number'
  | 'commercial_registration_number'
  | 'employer_identification_number'

/**
 * A value has its meaning only within its own jurisdiction and list: the status 'registered' reads
 * 仍注册 for HK but 存续 for MO. Look a label up in the entry that the value belongs to.
 */
export interface Option {
  /**
   * A plain string, so the compiler doesn't notice a mistyped or renamed value.
   */
  value: string
  label: string
}

/**
 * No field is optional, so a new one has to be filled in for all four jurisdictions before the
 * configuration compiles.
 */
export interface JurisdictionConfigEntry {
  label: string
  /**
   * The three-letter ISO 4217 code, such as HKD, not a symbol or a name.
   */
  functionalCurrency: string
  /**
   * True for CN alone, as are the four flags at the end, but a switch of its own.
   */
  usesMainlandTaxSettings: boolean
  /**
   * The stable kind for code to compare; people read the label below, whose wording can change
   * freely.
   */
  legalIdentifierType: LegalIdentifierType
  legalIdentifierLabel: string
  /**
   * Stands beside the legal identifier. For US both labels can mean the same number, since an EIN
   * is a federal tax identification number.
   */
  taxIdentifierLabel: string
  /**
   * Counted from 1, unlike the months of a JavaScript Date: 3 is March for HK, and 12 is December
   * for the other three.
   */
  defaultFiscalYearEndMonth: number
  /**
   * Not each entry names a framework: HK and MO also offer 'professional_confirmation_required',
   * which leaves the choice to an accountant. US has a single entry, so there may be nothing to
   * choose between.
   */
  accountingFrameworkOptions: readonly Option[]
  /**
   * Outside CN the values begin with the jurisdiction, so a partnership is 'partnership' for CN
   * but 'hk_partnership' for HK and 'us_partnership' for US.
   */
  companyTypeOptions: readonly Option[]
  /**
   * The role itself differs, not just its translation: HK asks for a director or authorised
   * representative, MO for a member of the administrative body or a legal representative.
   */
  legalRepresentativeLabel: string
  legalRepresentativePlaceholder: string
  registeredAddressLabel: string
  registeredAddressPlaceholder: string
  registrationAuthorityLabel: string
  registrationAuthorityPlaceholder: string
  /**
   * Tells the unit, which isn't the same everywhere. CN counts in ten thousands of yuan, the
   * others in single units of their currency: a capital of 500,000 is entered as 50 for CN but as
   * 500000 for HK. A change of unit here would give stored figures another meaning.
   */
  registeredCapitalLabel: string
  /**
   * Explains the same unit in a sentence, so it has to change together with the label.
   */
  registeredCapitalHelp: string
  /**
   * The lists overlap only in part: 'open' exists for CN alone, and 'liquidating' for all but US.
   * A status kept from one jurisdiction may find no label in another.
   */
  businessStatusOptions: readonly Option[]
  ownershipLabel: string
  /**
   * 'foreign' is in all four lists but has different neighbours: HK and MO list 'mainland' apart
   * from it, and CN lists 'hk_mo_tw' apart from it.
   */
  ownershipOptions: readonly Option[]
  /**
   * An example of the expected form: bare digits for CN, a leading country code for the other
   * three.
   */
  contactPhonePlaceholder: string
  contactPhoneHelp: string
  /**
   * For CN the section is about VAT invoices; elsewhere it covers banking and payment details in
   * general.
   */
  billingSectionTitle: string
  billingSectionDescription: string
  bankNamePlaceholder: string
  billingAddressLabel: string
  billingPhoneLabel: string
  /**
   * This flag and the three after it are true for CN and false for the others. Each stands for one
   * feature, so it can be switched without touching the rest.
   */
  supportsMainlandAnnualReport: boolean
  supportsMainlandVatThreshold: boolean
  supportsMainlandPayrollTax: boolean
  supportsMainlandTaxCalendar: boolean
}

/** Everything in which the four jurisdictions differ on the screens, in the order in which they are offered. */
export const JurisdictionConfig: Readonly<Record<JurisdictionCode, JurisdictionConfigEntry>> = {
  CN: {
    label: '中国内地',
    functionalCurrency: 'CNY',
    usesMainlandTaxSettings: true,
    legalIdentifierType: 'unified_social_credit_code',
    legalIdentifierLabel: '统一社会信用代码',
    taxIdentifierLabel: '纳税人识别号',
    defaultFiscalYearEndMonth: 12,
    accountingFrameworkOptions: [
      { value: 'cn_small_business', label: '小企业会计准则' },
      { value: 'cn_enterprise', label: '企业会计准则' },
    ],
    companyTypeOptions: [
      { value: 'limited_liability', label: '有限责任公司' },
      { value: 'sole_proprietorship', label: '个人独资企业' },
      { value: 'partnership', label: '合伙企业' },
      { value: 'joint_stock', label: '股份有限公司' },
    ],
    legalRepresentativeLabel: '法定代表人',
    legalRepresentativePlaceholder: '填写营业执照登记的法定代表人',
    registeredAddressLabel: '登记住所',
    registeredAddressPlaceholder: '填写营业执照登记住所',
    registrationAuthorityLabel: '登记机关',
    registrationAuthorityPlaceholder: '例如：所在地市场监督管理局',
    registeredCapitalLabel: '注册资本（万元人民币）',
    registeredCapitalHelp: '兼容现有内地工作区口径，按万元人民币填写。',
    businessStatusOptions: [
      { value: 'open', label: '存续／开业' },
      { value: 'suspended', label: '停业' },
      { value: 'liquidating', label: '清算中' },
      { value: 'revoked', label: '吊销' },
      { value: 'cancelled', label: '注销' },
    ],
    ownershipLabel: '控股情况',
    ownershipOptions: [
      { value: 'private', label: '私人控股' },
      { value: 'state', label: '国有控股' },
      { value: 'collective', label: '集体控股' },
      { value: 'hk_mo_tw', label: '港澳台商控股' },
      { value: 'foreign', label: '外商控股' },
      { value: 'other', label: '其他' },
    ],
    contactPhonePlaceholder: '13800138000',
    contactPhoneHelp: '填写中国内地手机号，或包含国家／地区区号的联系电话。',
    billingSectionTitle: '增值税开票信息',
    billingSectionDescription: '用于维护增值税发票所需的企业银行、地址和电话资料。',
    bankNamePlaceholder: '例如：中国工商银行北京朝阳支行',
    billingAddressLabel: '开票地址',
    billingPhoneLabel: '开票电话',
    supportsMainlandAnnualReport: true,
    supportsMainlandVatThreshold: true,
    supportsMainlandPayrollTax: true,
    supportsMainlandTaxCalendar: true,
  },
  HK: {
    label: '中国香港',
    functionalCurrency: 'HKD',
    usesMainlandTaxSettings: false,
    legalIdentifierType: 'business_registration_number',
    legalIdentifierLabel: '商业登记号码',
    taxIdentifierLabel: '税务档案号码',
    defaultFiscalYearEndMonth: 3,
    accountingFrameworkOptions: [
      { value: 'hk_sme_frf_frs', label: '中小企财务报告框架及准则' },
      { value: 'hkfrs_private_entities', label: '香港中小企财务报告准则（兼容旧设置）' },
      { value: 'hkfrs', label: '香港财务报告准则' },
      { value: 'professional_confirmation_required', label: '由专业会计师确认' },
    ],
    companyTypeOptions: [
      { value: 'hk_private_limited', label: '私人股份有限公司' },
      { value: 'hk_public_limited', label: '公众股份有限公司' },
      { value: 'hk_sole_proprietorship', label: '独资业务' },
      { value: 'hk_partnership', label: '合伙业务' },
    ],
    legalRepresentativeLabel: '董事／获授权代表',
    legalRepresentativePlaceholder: '填写董事或获授权代表姓名',
    registeredAddressLabel: '注册办事处地址',
    registeredAddressPlaceholder: '填写香港注册办事处地址',
    registrationAuthorityLabel: '公司注册处／商业登记署',
    registrationAuthorityPlaceholder: '按公司或商业登记文件填写',
    registeredCapitalLabel: '股本（HKD）',
    registeredCapitalHelp: '按香港公司资料所载股本金额填写；不设为万元口径。',
    businessStatusOptions: [
      { value: 'registered', label: '仍注册' },
      { value: 'dormant', label: '不活动' },
      { value: 'liquidating', label: '清盘中' },
      { value: 'struck_off', label: '已被除名' },
      { value: 'dissolved', label: '已解散' },
    ],
    ownershipLabel: '所有权／资金来源',
    ownershipOptions: [
      { value: 'local', label: '香港本地' },
      { value: 'mainland', label: '中国内地' },
      { value: 'foreign', label: '其他境外' },
      { value: 'mixed', label: '混合来源' },
      { value: 'other', label: '其他' },
    ],
    contactPhonePlaceholder: '+852 2123 4567',
    contactPhoneHelp: '支持香港 8 位电话号码及带 +852 的国际格式。',
    billingSectionTitle: '银行与收付款资料',
    billingSectionDescription: '用于维护日常收付款、账单和商业文件所需的银行与联系资料。',
    bankNamePlaceholder: '例如：香港本地银行及分行名称',
    billingAddressLabel: '账单／开户地址',
    billingPhoneLabel: '账单联系电话',
    supportsMainlandAnnualReport: false,
    supportsMainlandVatThreshold: false,
    supportsMainlandPayrollTax: false,
    supportsMainlandTaxCalendar: false,
  },
  MO: {
    label: '中国澳门',
    functionalCurrency: 'MOP',
    usesMainlandTaxSettings: false,
    legalIdentifierType: 'commercial_registration_number',
    legalIdentifierLabel: '商业登记编号',
    taxIdentifierLabel: '纳税人编号',
    defaultFiscalYearEndMonth: 12,
    accountingFrameworkOptions: [
      { value: 'mo_simplified_financial_reporting_standards', label: '澳门简化财务报告准则' },
      { value: 'mo_financial_reporting_standards', label: '澳门财务报告准则（当前 MVP 不支持）' },
      { value: 'professional_confirmation_required', label: '由专业会计师确认' },
    ],
    companyTypeOptions: [
      { value: 'mo_quota_company', label: '有限公司' },
      { value: 'mo_single_member_quota_company', label: '一人有限公司' },
      { value: 'mo_public_limited', label: '股份有限公司' },
      { value: 'mo_sole_proprietorship', label: '个人企业主' },
    ],
    legalRepresentativeLabel: '行政管理机关成员／法定代表',
    legalRepresentativePlaceholder: '填写行政管理机关成员或法定代表姓名',
    registeredAddressLabel: '住所',
    registeredAddressPlaceholder: '填写澳门商业登记所载住所',
    registrationAuthorityLabel: '商业及动产登记局',
    registrationAuthorityPlaceholder: '按商业登记证明或书面报告填写',
    registeredCapitalLabel: '资本额（MOP）',
    registeredCapitalHelp: '按澳门商业登记所载资本额填写；不设为万元口径。',
    businessStatusOptions: [
      { value: 'registered', label: '存续' },
      { value: 'dormant', label: '暂停营业' },
      { value: 'liquidating', label: '清算中' },
      { value: 'dissolved', label: '已解散' },
      { value: 'extinct', label: '因完成清算而消灭' },
    ],
    ownershipLabel: '所有权／资金来源',
    ownershipOptions: [
      { value: 'local', label: '澳门本地' },
      { value: 'mainland', label: '中国内地' },
      { value: 'foreign', label: '其他境外' },
      { value: 'mixed', label: '混合来源' },
      { value: 'other', label: '其他' },
    ],
    contactPhonePlaceholder: '+853 2822 3333',
    contactPhoneHelp: '支持澳门 8 位电话号码及带 +853 的国际格式。',
    billingSectionTitle: '银行与收付款资料',
    billingSectionDescription: '用于维护日常收付款、账单和商业文件所需的银行与联系资料。',
    bankNamePlaceholder: '例如：澳门本地银行及分行名称',
    billingAddressLabel: '账单／开户地址',
    billingPhoneLabel: '账单联系电话',
    supportsMainlandAnnualReport: false,
    supportsMainlandVatThreshold: false,
    supportsMainlandPayrollTax: false,
    supportsMainlandTaxCalendar: false,
  },
  US: {
    label: 'United States',
    functionalCurrency: 'USD',
    usesMainlandTaxSettings: false,
    legalIdentifierType: 'employer_identification_number',
    legalIdentifierLabel: 'Employer Identification Number (EIN)',
    taxIdentifierLabel: 'Federal tax identification number',
    defaultFiscalYearEndMonth: 12,
    accountingFrameworkOptions: [{ value: 'us_gaap', label: 'US GAAP (MVP)' }],
    companyTypeOptions: [
      { value: 'us_llc', label: 'Limited Liability Company (LLC)' },
      { value: 'us_c_corporation', label: 'C Corporation' },
      { value: 'us_s_corporation', label: 'S Corporation' },
      { value: 'us_partnership', label: 'Partnership' },
      { value: 'us_sole_proprietorship', label: 'Sole Proprietorship' },
    ],
    legalRepresentativeLabel: 'Authorized representative',
    legalRepresentativePlaceholder: 'Enter the authorized representative',
    registeredAddressLabel: 'Registered business address',
    registeredAddressPlaceholder: 'Enter the registered business address',
    registrationAuthorityLabel: 'State registration authority',
    registrationAuthorityPlaceholder: 'For example: Wyoming Secretary of State',
    registeredCapitalLabel: 'Capital contribution (USD)',
    registeredCapitalHelp: 'Enter the capital contribution in US dollars, if applicable.',
    businessStatusOptions: [
      { value: 'active', label: 'Active' },
      { value: 'dissolved', label: 'Dissolved' },
      { value: 'withdrawn', label: 'Withdrawn' },
    ],
    ownershipLabel: 'Ownership / funding source',
    ownershipOptions: [
      { value: 'foreign', label: 'Foreign-owned' },
      { value: 'us_local', label: 'US domestic' },
      { value: 'mixed', label: 'Mixed ownership' },
      { value: 'other', label: 'Other' },
    ],
    contactPhonePlaceholder: '+1 307 555 0100',
    contactPhoneHelp: 'Use a US phone number or international format with country code.',
    billingSectionTitle: 'Billing and payment details',
    billingSectionDescription: 'Maintain the bank, billing address, and contact details used for your US workspace.',
    bankNamePlaceholder: 'Enter your bank name and branch, if applicable',
    billingAddressLabel: 'Billing address',
    billingPhoneLabel: 'Billing phone',
    supportsMainlandAnnualReport: false,
    supportsMainlandVatThreshold: false,
    supportsMainlandPayrollTax: false,
    supportsMainlandTaxCalendar: false,
  },
}

/**
 * Runs through the codes rather than the keys of the configuration, which keeps the order of the
 * list and the narrow type of each value. The first is { value: 'CN', label: '中国内地' }. It is built
 * once as the module loads, so it has to stay below the configuration that it reads.
 */
export const JurisdictionOptions = JurisdictionCodes.map((value) => ({ value, label: JurisdictionConfig[value].label }))

/**
 * Takes a value of any type and narrows it on success. The comparison is strict, so 'cn', null and
 * undefined all give false. With includes, the compiler would accept only an argument already
 * known to be a code, hence some.
 */
export const isJurisdictionCode = (code: unknown): code is JurisdictionCode =>
  JurisdictionCodes.some((known) => known === code)
