import {
  defaultJurisdictionProfile,
  type EntityType,
  emptyOperatingProfile,
  frameworkOfStandard,
  type JurisdictionCode,
  JurisdictionConfig,
  type JurisdictionProfile,
  type OperatingProfile,
  standardOfFramework,
} from '#domain/jurisdictions/index.ts'
import type { NewWorkspace } from '#domain/workspaces/new-workspace.ts'
import { EntityTypeDefaults, type TaxpayerType } from '#domain/workspaces/options.ts'

/** What the creation dialog holds. */
export interface WorkspaceDraft {
  name: string
  legalName: string
  entityType: EntityType
  companyType: string
  industry: string
  taxpayerType: TaxpayerType
  crossBorder: boolean
  jurisdictionProfile: JurisdictionProfile
  operatingProfile: OperatingProfile
}

export const newDraft = (jurisdiction: JurisdictionCode): WorkspaceDraft => ({
  name: '',
  legalName: '',
  entityType: 'enterprise',
  companyType: jurisdiction === 'US' ? 'us_llc' : 'limited_liability',
  industry: '',
  taxpayerType: 'small_scale',
  crossBorder: false,
  jurisdictionProfile: defaultJurisdictionProfile(jurisdiction),
  operatingProfile: emptyOperatingProfile(),
})

const firstCompanyType = (jurisdiction: JurisdictionCode): string =>
  JurisdictionConfig[jurisdiction].companyTypeOptions[0]?.value ?? ''

export function withJurisdictionProfile(draft: WorkspaceDraft, profile: JurisdictionProfile): WorkspaceDraft {
  const { jurisdiction } = profile
  if (jurisdiction === draft.jurisdictionProfile.jurisdiction) return { ...draft, jurisdictionProfile: profile }
  return {
    ...draft,
    jurisdictionProfile: { ...profile, accounting_framework: null },
    companyType: firstCompanyType(jurisdiction),
    crossBorder: jurisdiction === 'CN' && draft.crossBorder,
  }
}

export function withEntityType(draft: WorkspaceDraft, entityType: EntityType): WorkspaceDraft {
  const { jurisdictionProfile: profile } = draft
  const defaults: { accounting_standard: string; taxpayer_type: TaxpayerType | null } = EntityTypeDefaults[entityType]
  const isMainland = JurisdictionConfig[profile.jurisdiction].usesMainlandTaxSettings
  return {
    ...draft,
    entityType,
    companyType: entityType === 'enterprise' ? firstCompanyType(profile.jurisdiction) : '',
    taxpayerType: defaults.taxpayer_type ?? 'small_scale',
    jurisdictionProfile: isMainland
      ? { ...profile, accounting_framework: frameworkOfStandard(defaults.accounting_standard) }
      : profile,
  }
}

/** Leaves out what is empty or what the jurisdiction doesn't know. */
export function bodyOf(draft: WorkspaceDraft): NewWorkspace {
  const { entityType, jurisdictionProfile: profile } = draft
  const isMainland = JurisdictionConfig[profile.jurisdiction].usesMainlandTaxSettings
  const framework = profile.accounting_framework
  return {
    name: draft.name.trim(),
    entity_type: entityType,
    legal_name: draft.legalName.trim() || undefined,
    company_type: (entityType === 'enterprise' && draft.companyType) || undefined,
    industry: draft.industry.trim() || undefined,
    ...(isMainland && {
      taxpayer_type: entityType === 'freelancer' ? undefined : draft.taxpayerType,
      accounting_standard: standardOfFramework(framework) ?? 'small_business',
      capability_profile: { cross_border_enabled: draft.crossBorder },
    }),
    jurisdiction_profile: {
      ...profile,
      legal_identifier: profile.legal_identifier ?? undefined,
      tax_identifier: profile.tax_identifier ?? undefined,
      accounting_framework: framework ?? undefined,
    },
    operating_profile: draft.operatingProfile,
  }
}
