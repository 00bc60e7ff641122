import {
  defaultJurisdictionProfile,
  type EntityType,
  frameworkOfStandard,
  JurisdictionConfig,
  type JurisdictionProfile,
  jurisdictionOf,
  requiresCompanyType,
  requiresRegistrationNumber,
  standardOfFramework,
} from '#domain/jurisdictions/index.ts'
import { type NormalizedRegistration, usccPattern } from '#domain/registration/index.ts'
import {
  type AccountingStandard,
  normalizeAccountingStandard,
  normalizeTaxpayerType,
  type TaxpayerType,
} from '#domain/workspaces/options.ts'
import { buildWorkspacePatch } from '#domain/workspaces/profile-changes.ts'
import type { WorkspaceChange } from '#domain/workspaces/profile-patch.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

/** Fields that travel as they were typed, empty ones as null. */
const texts = [
  'industry',
  'business_scope',
  'registered_address',
  'legal_representative',
  'contact_phone',
  'contact_email',
  'invoice_bank_name',
  'invoice_bank_account',
  'invoice_address',
  'invoice_phone',
] as const
type TextField = (typeof texts)[number]

export interface SetupForm extends Record<TextField, string> {
  name: string
  legal_name: string
  unified_social_credit_code: string
  taxpayer_type: TaxpayerType | null
  company_type: string | null
  accounting_standard: AccountingStandard | null
  legal_identifier: string
  tax_identifier: string
  bookkeeping_mode: 'simple' | 'standard'
  profile: JurisdictionProfile
}

export function setupFormOf(workspace: Workspace): SetupForm {
  const jurisdiction = jurisdictionOf(workspace)
  const stored = workspace.jurisdiction_profile
  const profile = { ...defaultJurisdictionProfile(jurisdiction), ...stored }
  const storedText = Object.fromEntries(texts.map((field) => [field, workspace[field] ?? '']))
  return {
    ...(storedText as Record<TextField, string>),
    name: workspace.name,
    legal_name: workspace.legal_name ?? '',
    unified_social_credit_code:
      workspace.unified_social_credit_code || (jurisdiction === 'CN' && stored?.legal_identifier) || '',
    taxpayer_type: normalizeTaxpayerType(workspace.taxpayer_type),
    company_type: workspace.entity_type === 'enterprise' ? workspace.company_type : null,
    accounting_standard:
      standardOfFramework(profile.accounting_framework) ?? normalizeAccountingStandard(workspace.accounting_standard),
    legal_identifier: stored?.legal_identifier ?? '',
    tax_identifier: stored?.tax_identifier ?? '',
    bookkeeping_mode: workspace.bookkeeping_mode === 'simple' ? 'simple' : 'standard',
    profile,
  }
}

/** An empty code passes: the licence may still be on its way. */
export function isCodeFine({ profile, unified_social_credit_code: typed }: SetupForm): boolean {
  const code = typed.trim()
  return profile.jurisdiction !== 'CN' || code === '' || usccPattern.test(code)
}

export function isComplete(form: SetupForm, entityType: EntityType): boolean {
  const registrant = { jurisdiction: form.profile.jurisdiction, entityType }
  const isMainlandCompany = registrant.jurisdiction === 'CN' && entityType === 'enterprise'
  return (
    form.name.trim() !== '' &&
    isCodeFine(form) &&
    (!requiresRegistrationNumber(registrant) || form.unified_social_credit_code.trim() !== '') &&
    (!requiresCompanyType(registrant) || Boolean(form.company_type)) &&
    (!isMainlandCompany || (form.taxpayer_type !== null && form.accounting_standard !== null))
  )
}

export function buildSetupBody(form: SetupForm, entityType: EntityType): Partial<Workspace> {
  const isMainland = JurisdictionConfig[form.profile.jurisdiction].usesMainlandTaxSettings
  const isCompany = entityType === 'enterprise'
  return {
    name: form.name,
    legal_name: form.legal_name || null,
    company_type: (isCompany && form.company_type) || null,
    ...Object.fromEntries(texts.map((field) => [field, form[field] || null])),
    entity_type: entityType,
    bookkeeping_mode: entityType === 'freelancer' ? form.bookkeeping_mode : 'standard',
    ...(isMainland
      ? mainlandPart(form, entityType)
      : {
          jurisdiction_profile: {
            ...form.profile,
            legal_identifier: form.legal_identifier || null,
            tax_identifier: form.tax_identifier || null,
          },
        }),
  }
}

function mainlandPart(form: SetupForm, entityType: EntityType): Partial<Workspace> {
  const { profile } = form
  const code = form.unified_social_credit_code.trim() || null
  const standard = entityType === 'enterprise' ? form.accounting_standard : 'small_business'
  const taxpayers = {
    enterprise: form.taxpayer_type,
    individual_business: form.taxpayer_type ?? 'small_scale',
    freelancer: null,
  }
  return {
    unified_social_credit_code: code,
    taxpayer_type: taxpayers[entityType],
    accounting_standard: standard,
    jurisdiction_profile: {
      ...profile,
      legal_identifier: code,
      accounting_framework: frameworkOfStandard(standard),
    },
  }
}

/** Of all that the form says, what is new against the record from which it was filled. */
export const setupChanges = (filledFrom: Workspace, form: SetupForm, entityType: EntityType): WorkspaceChange =>
  buildWorkspacePatch(filledFrom, { ...filledFrom, ...buildSetupBody(form, entityType) })

/** Takes over what was read from a licence; the framework decides the standard. */
export function withSmartFill(form: SetupForm, fields: NormalizedRegistration): SetupForm {
  const { legal_identifier_type, accounting_framework, taxpayer_type, accounting_standard, ...plain } = fields
  const standard = standardOfFramework(accounting_framework) ?? normalizeAccountingStandard(accounting_standard)
  const identifiers = {
    ...(fields.legal_identifier && { legal_identifier: fields.legal_identifier }),
    ...(fields.tax_identifier && { tax_identifier: fields.tax_identifier }),
  }
  return {
    ...form,
    ...plain,
    ...(taxpayer_type && { taxpayer_type: normalizeTaxpayerType(taxpayer_type) }),
    ...(standard && { accounting_standard: standard }),
    profile: { ...form.profile, ...identifiers },
  }
}
