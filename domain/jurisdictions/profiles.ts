/*
 * Works out what a jurisdiction means for a workspace: its default profile, the fields still
 * missing, the codes that typed text stands for, and the features switched on. The completeness
 * checks take the jurisdiction from jurisdictionOf, ask the requires functions whether a field
 * matters, and let emptyOf turn the gaps into labels. The text readers search alias or keyword
 * tables and return null where nothing fits. Nothing here changes shared state, so the functions
 * can be called in any order.
 */
import { isJurisdictionCode, type JurisdictionCode, JurisdictionConfig, type LegalIdentifierType } from './config.ts'
import {
  type AccountingFramework,
  AccountingFrameworkAliases,
  LegalIdentifierTypeLabels,
  ProfileValueLabels,
} from './labels.ts'

export interface JurisdictionProfile {
  jurisdiction: JurisdictionCode
  functional_currency: string
  reporting_currency: string
  legal_identifier_type: LegalIdentifierType
  legal_identifier: string | null
  tax_identifier: string | null
  fiscal_year_end_month: number
  /**
   * Wider than AccountingFramework, so a stored code may be one that no table knows;
   * frameworkLabel then gives undefined.
   */
  accounting_framework: string | null
}

export interface OperatingProfile {
  trade_direction: 'export' | 'import' | 'both' | null
  channel_mode: 'marketplace' | 'direct_to_consumer' | 'mixed' | null
  platform_names: string[]
  customs_supervision_modes: string[]
  settlement_currencies: string[]
  fulfillment_jurisdictions: string[]
  uses_third_party_fulfillment: boolean
  registration_reference: string | null
}

export interface CapabilityProfile {
  /**
   * Only a literal true switches a feature on; absent, null or a truthy string leaves it off.
   */
  cross_border_enabled?: boolean
  inventory_enabled?: boolean
}

export interface WorkspaceCapabilities {
  jurisdiction: JurisdictionCode
  crossBorderEnabled: boolean
  hongKongLocalEnabled: boolean
  macauLocalEnabled: boolean
  inventoryEnabled: boolean
}

export type EntityType = 'enterprise' | 'individual_business' | 'freelancer'

/**
 * Order matters: the first entry becomes the default of a new profile. The lists also bound what
 * normalizeAccountingFramework accepts for a jurisdiction.
 */
const frameworksOf: Readonly<Record<JurisdictionCode, readonly AccountingFramework[]>> = {
  CN: ['cn_small_business', 'cn_enterprise'],
  HK: ['hk_sme_frf_frs', 'hkfrs'],
  MO: ['mo_simplified_financial_reporting_standards', 'mo_general_financial_reporting_standards_2024'],
  US: ['us_gaap'],
}

const standardsByFramework = new Map<string, 'small_business' | 'enterprise'>([
  ['cn_small_business', 'small_business'],
  ['cn_enterprise', 'enterprise'],
])

/** On the mainland a company's accounting standard and its reporting framework are one choice under two names. */
export const standardOfFramework = (framework: string | null | undefined) =>
  standardsByFramework.get(framework ?? '') ?? null

/**
 * Searches the mainland list through standardOfFramework, so both directions rest on one table:
 * small_business gives cn_small_business. Null, undefined or an unknown standard gives null,
 * because both mainland frameworks have a standard to compare with.
 */
export const frameworkOfStandard = (standard: string | null | undefined) =>
  frameworksOf.CN.find((framework) => standardOfFramework(framework) === standard) ?? null

/** The first keyword found wins, so the narrower ones stand first. */
const companyTypeKeywords: Readonly<Record<JurisdictionCode, readonly (readonly [keyword: string, type: string])[]>> = {
  CN: [
    ['股份', 'joint_stock'],
    ['个人独资', 'sole_proprietorship'],
    ['合伙', 'partnership'],
    ['有限', 'limited_liability'],
  ],
  HK: [
    ['独资', 'hk_sole_proprietorship'],
    ['合伙', 'hk_partnership'],
    ['私人股份', 'hk_private_limited'],
    ['公众股份', 'hk_public_limited'],
  ],
  MO: [
    ['一人有限', 'mo_single_member_quota_company'],
    ['股份有限', 'mo_public_limited'],
    ['个人企业主', 'mo_sole_proprietorship'],
    ['有限', 'mo_quota_company'],
  ],
  US: [
    ['limited liability company', 'us_llc'],
    ['llc', 'us_llc'],
    ['c corporation', 'us_c_corporation'],
    ['s corporation', 'us_s_corporation'],
    ['sole proprietorship', 'us_sole_proprietorship'],
    ['partnership', 'us_partnership'],
  ],
}

export function defaultJurisdictionProfile(jurisdiction: JurisdictionCode): JurisdictionProfile {
  const { functionalCurrency, legalIdentifierType, defaultFiscalYearEndMonth } = JurisdictionConfig[jurisdiction]
  return {
    jurisdiction,
    functional_currency: functionalCurrency,
    reporting_currency: functionalCurrency,
    legal_identifier_type: legalIdentifierType,
    legal_identifier: null,
    tax_identifier: null,
    fiscal_year_end_month: defaultFiscalYearEndMonth,
    accounting_framework: frameworksOf[jurisdiction][0] ?? null,
  }
}

/**
 * A function and not a constant, so each caller gets arrays of its own and can fill them without
 * changing another's profile.
 */
export const emptyOperatingProfile = (): OperatingProfile => ({
  trade_direction: null,
  channel_mode: null,
  platform_names: [],
  customs_supervision_modes: [],
  settlement_currencies: [],
  fulfillment_jurisdictions: [],
  uses_third_party_fulfillment: false,
  registration_reference: null,
})

interface Registrant {
  jurisdiction?: string | null
  entityType?: string | null
}

/**
 * A missing jurisdiction counts as the mainland, and a missing entity type still needs the number;
 * only a freelancer is let off.
 */
export const requiresRegistrationNumber = ({ jurisdiction, entityType }: Registrant): boolean =>
  (jurisdiction ?? 'CN') === 'CN' && entityType !== 'freelancer'

/**
 * Unlike the registration number, this needs the entity type to be known: with none chosen, no
 * company type is asked for. Macau isn't asked either.
 */
export const requiresCompanyType = ({ jurisdiction, entityType }: Registrant): boolean =>
  (jurisdiction === 'HK' || jurisdiction === 'US') && entityType === 'enterprise'

/**
 * Changes the label alone: for both kinds of entity the number is read from
 * unified_social_credit_code.
 */
export const entityIdentifierLabel = (entityType?: string | null): string =>
  entityType === 'individual_business' ? '营业执照号' : '统一社会信用代码'

/** The fields of a workspace's record that say whether its profile is complete. */
export interface ProfiledWorkspace {
  entity_type?: string | null
  company_type?: string | null
  unified_social_credit_code?: string | null
  taxpayer_type?: string | null
  accounting_standard?: string | null
  jurisdiction_profile?: Partial<JurisdictionProfile> | null
}

export const jurisdictionOf = ({ jurisdiction_profile: profile }: ProfiledWorkspace): JurisdictionCode =>
  profile?.jurisdiction ?? 'CN'

/** For questions about the mainland's tax calendar: without an id they aren't asked. */
export const mainlandWorkspaceId = (workspace?: (ProfiledWorkspace & { id: string }) | null): string | undefined =>
  workspace && jurisdictionOf(workspace) === 'CN' ? workspace.id : undefined

type Wanted = readonly [isRequired: boolean, value: unknown, label: string]

/**
 * Null, undefined and the empty string all count as missing. The filter keeps the order of the
 * rows, so that order is what the user sees.
 */
const emptyOf = (wanted: readonly Wanted[]): string[] =>
  wanted.filter(([isRequired, value]) => isRequired && !value).map(([, , label]) => label)

/** Labels of the empty fields without which nobody sets up a company, in the order of the form. */
export function missingSetupFields(workspace: ProfiledWorkspace): string[] {
  const entityType = workspace.entity_type ?? null
  const registrant = { jurisdiction: jurisdictionOf(workspace), entityType }
  const isTaxed = registrant.jurisdiction === 'CN' && entityType !== 'freelancer'
  // For an individual_business on the mainland with only its taxpayer type and standard filled in,
  // the first row has a value, the second isn't required, and the third yields 营业执照号.
  return emptyOf([
    [true, entityType, '经营主体'],
    [requiresCompanyType(registrant), workspace.company_type, '公司类型'],
    [requiresRegistrationNumber(registrant), workspace.unified_social_credit_code, entityIdentifierLabel(entityType)],
    [isTaxed, workspace.taxpayer_type, '纳税人类型'],
    [isTaxed, workspace.accounting_standard, '会计准则'],
  ])
}

/** The same, with what companies outside the mainland may add later. */
export function missingWorkspaceProfileFields(workspace: ProfiledWorkspace): string[] {
  // The profile may be null or partial, and its gaps then count as empty fields. A Hong Kong
  // enterprise with nothing else filled in gets 公司类型 from the setup fields, then its identifier
  // and 会计报告框架.
  const { legal_identifier, accounting_framework } = workspace.jurisdiction_profile ?? {}
  const jurisdiction = jurisdictionOf(workspace)
  const isAbroad = jurisdiction !== 'CN'
  return [
    ...missingSetupFields(workspace),
    ...emptyOf([
      [isAbroad, legal_identifier, JurisdictionConfig[jurisdiction].legalIdentifierLabel],
      [isAbroad, accounting_framework, '会计报告框架'],
    ]),
  ]
}

/** As the jurisdiction's own list names it. */
export const frameworkLabel = (jurisdiction: JurisdictionCode, framework: string | null): string | undefined =>
  JurisdictionConfig[jurisdiction].accountingFrameworkOptions.find(({ value }) => value === framework)?.label

/** What people typed may name a property that every object has. */
const entryOf = <T>(table: Readonly<Record<string, T>>, key: string): T | undefined =>
  Object.hasOwn(table, key) ? table[key] : undefined

/**
 * Both lookups can miss: a field without a table, such as industry, and a code not in its table
 * each fall back to the value as given.
 */
export function profileFieldValueLabel(field: string, value: string): string {
  if (field === 'legal_identifier_type') return entryOf(LegalIdentifierTypeLabels, value) ?? '法律识别证件'
  return entryOf(entryOf(ProfileValueLabels, field) ?? {}, value) ?? value
}

export function normalizeAccountingFramework(
  text: string,
  jurisdiction?: JurisdictionCode,
): AccountingFramework | null {
  const spelling = text.trim()
  const framework =
    entryOf(AccountingFrameworkAliases, spelling.toLowerCase()) ?? entryOf(AccountingFrameworkAliases, spelling)
  if (!framework) return null
  // A known framework of another jurisdiction is refused: us_gaap for CN gives null. Without a
  // jurisdiction any known framework passes.
  return !jurisdiction || frameworksOf[jurisdiction].includes(framework) ? framework : null
}

/** Reads a company type out of a code, a licence's wording or a company's name. */
export const normalizeCompanyType = (
  text: string | null | undefined,
  jurisdiction: JurisdictionCode = 'CN',
): string | null => companyTypeIn((text ?? '').normalize('NFKC').trim(), jurisdiction)

/** The same for wording that is taken as it stands. */
export function companyTypeIn(wording: string, jurisdiction: JurisdictionCode): string | null {
  // An exact code is returned before keywords are tried. Otherwise the text is lowered and the
  // jurisdiction's keywords are tested in order: 某某一人有限公司 in MO meets 一人有限 before the broader 有限
  // and gives mo_single_member_quota_company. Text without a keyword gives null.
  const known = JurisdictionConfig[jurisdiction].companyTypeOptions.map(({ value }) => value)
  if (known.includes(wording)) return wording
  const lowered = wording.toLowerCase()
  return companyTypeKeywords[jurisdiction].find(([keyword]) => lowered.includes(keyword))?.[1] ?? null
}

export function resolveWorkspaceCapabilities(code: unknown, profile?: CapabilityProfile | null): WorkspaceCapabilities {
  // An unknown code is treated as CN, yet cross-border business below tests the raw code, so the
  // fallback can't switch it on. Inventory depends on the profile alone: XX with both flags true
  // keeps inventory and loses cross-border.
  const jurisdiction = isJurisdictionCode(code) ? code : 'CN'
  return {
    jurisdiction,
    crossBorderEnabled: code === 'CN' && profile?.cross_border_enabled === true,
    hongKongLocalEnabled: jurisdiction === 'HK',
    macauLocalEnabled: jurisdiction === 'MO',
    inventoryEnabled: profile?.inventory_enabled === true,
  }
}
