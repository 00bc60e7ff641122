/*
 * Makes the draft of a new workspace, derives the fields that must change along with its
 * jurisdiction or entity type, and finally turns it into the body of the creation request.
 * `movedTo` and `turnedInto` change nothing themselves: they return partial drafts that the caller
 * spreads over the old one. `turnedInto` takes the jurisdiction from the draft it is given, so a
 * move has to be merged before the kind of business is changed.
 */
import {
  defaultJurisdictionProfile,
  type EntityType,
  emptyOperatingProfile,
  frameworkOfStandard,
  type JurisdictionCode,
  JurisdictionConfig,
  type JurisdictionProfile,
  standardOfFramework,
} from '#domain/jurisdictions/index.ts'
import type { NewWorkspace } from '#domain/workspaces/new-workspace.ts'
import { EntityTypeDefaults, taxpayerTypeOf } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

/** The part of a company's record that the creation dialog holds. */
export type WorkspaceDraft = Pick<
  Workspace,
  | 'name'
  | 'legal_name'
  | 'company_type'
  | 'industry'
  | 'taxpayer_type'
  | 'jurisdiction_profile'
  | 'operating_profile'
  | 'capability_profile'
> & { entity_type: EntityType }

/**
 * The order of `companyTypeOptions` matters, because its first entry is the preselected type. A
 * jurisdiction with an empty list gives null.
 */
const firstCompanyType = (jurisdiction: JurisdictionCode): string | null =>
  JurisdictionConfig[jurisdiction].companyTypeOptions[0]?.value ?? null

/** In Hong Kong and Macau a professional settles the framework later. */
function profileIn(jurisdiction: JurisdictionCode): JurisdictionProfile {
  const profile = defaultJurisdictionProfile(jurisdiction)
  // The spread makes a copy, so the default profile itself isn't changed. Other jurisdictions
  // begin with the framework of their default, whereas `movedTo` clears it for each jurisdiction.
  return jurisdiction === 'HK' || jurisdiction === 'MO' ? { ...profile, accounting_framework: null } : profile
}

export const newDraft = (jurisdiction: JurisdictionCode): WorkspaceDraft => ({
  name: '',
  legal_name: null,
  entity_type: 'enterprise',
  company_type: firstCompanyType(jurisdiction),
  industry: null,
  taxpayer_type: 'small_scale',
  jurisdiction_profile: profileIn(jurisdiction),
  operating_profile: emptyOperatingProfile(),
  capability_profile: { cross_border_enabled: false },
})

/** What follows from another jurisdiction. */
export const movedTo = (jurisdiction: JurisdictionCode, draft: WorkspaceDraft): Partial<WorkspaceDraft> => ({
  jurisdiction_profile: { ...defaultJurisdictionProfile(jurisdiction), accounting_framework: null },
  company_type: firstCompanyType(jurisdiction),
  ...(jurisdiction !== 'CN' && { capability_profile: { ...draft.capability_profile, cross_border_enabled: false } }),
})

/** What follows from another kind of business. */
export function turnedInto(entityType: EntityType, { jurisdiction_profile: profile }: WorkspaceDraft) {
  const { accounting_standard: standard, taxpayer_type } = EntityTypeDefaults[entityType]
  // A jurisdiction without these tax settings keeps its profile as it is: spreading `false` below
  // adds no key, so the merge leaves the old `jurisdiction_profile` in place.
  const isMainland = JurisdictionConfig[profile.jurisdiction].usesMainlandTaxSettings
  // Any kind but an enterprise loses its company type, and one turned back into an enterprise gets
  // the first option again, not its earlier choice.
  return {
    company_type: entityType === 'enterprise' ? firstCompanyType(profile.jurisdiction) : null,
    taxpayer_type: taxpayer_type ?? 'small_scale',
    ...(isMainland && { jurisdiction_profile: { ...profile, accounting_framework: frameworkOfStandard(standard) } }),
  } satisfies Partial<WorkspaceDraft>
}

/** Leaves out what is empty or what the jurisdiction doesn't know. */
export function bodyOf(draft: WorkspaceDraft): NewWorkspace {
  const { entity_type, jurisdiction_profile: profile, capability_profile } = draft
  const isMainland = JurisdictionConfig[profile.jurisdiction].usesMainlandTaxSettings
  // Empty values become `undefined`, which JSON leaves out. A `legal_name` of two spaces is
  // trimmed to an empty text, which `||` turns into `undefined`; `name` has no such step and stays
  // a text even when blank. A mainland draft whose framework yields no standard, as after a move,
  // is sent with 'small_business'.
  return {
    name: draft.name.trim(),
    entity_type,
    legal_name: draft.legal_name?.trim() || undefined,
    company_type: (entity_type === 'enterprise' && draft.company_type) || undefined,
    industry: draft.industry?.trim() || undefined,
    ...(isMainland && {
      taxpayer_type: taxpayerTypeOf(entity_type, draft.taxpayer_type) ?? undefined,
      accounting_standard: standardOfFramework(profile.accounting_framework) ?? 'small_business',
      capability_profile,
    }),
    jurisdiction_profile: {
      ...profile,
      legal_identifier: profile.legal_identifier ?? undefined,
      tax_identifier: profile.tax_identifier ?? undefined,
      accounting_framework: profile.accounting_framework ?? undefined,
    },
    operating_profile: draft.operating_profile,
  }
}
