import { and, asc, eq } from 'drizzle-orm'
import { frameworkOfStandard, JurisdictionConfig, type JurisdictionProfile } from '#domain/jurisdictions/index.ts'
import { regionLabel } from '#domain/regions/index.ts'
import type { TaxLocationRecord, Workspace } from '#domain/workspaces/record.ts'
import { assessReporting, unknownReportingFacts } from '#domain/workspaces/reporting.ts'
import { workspaceMembers } from '../core/access/tables.ts'
import type { Db } from '../core/database/database.ts'
import { workspaces } from '../core/tables.ts'

export type WorkspaceRow = typeof workspaces.$inferSelect

/** The first to be joined comes first: the client takes it when nothing else decides. */
export async function listWorkspaces(db: Db, userId: string): Promise<Workspace[]> {
  const rows = await db
    .select({ workspace: workspaces })
    .from(workspaceMembers)
    .innerJoin(workspaces, eq(workspaces.id, workspaceMembers.workspaceId))
    .where(and(eq(workspaceMembers.userId, userId), eq(workspaceMembers.isActive, true)))
    .orderBy(asc(workspaceMembers.joinedAt), asc(workspaces.id))
  return rows.map(({ workspace }) => toWorkspace(workspace))
}

export const isMainland = ({ jurisdictionProfile }: Pick<WorkspaceRow, 'jurisdictionProfile'>): boolean =>
  JurisdictionConfig[jurisdictionProfile.jurisdiction].usesMainlandTaxSettings

/** On the mainland these three are kept once, in their own columns, and only told twice. */
const profileOf = (row: WorkspaceRow): JurisdictionProfile =>
  isMainland(row)
    ? {
        ...row.jurisdictionProfile,
        legal_identifier: row.unifiedSocialCreditCode,
        tax_identifier: row.taxRegistrationNumber,
        accounting_framework: frameworkOfStandard(row.accountingStandard),
      }
    : row.jurisdictionProfile

function locationOf({ taxLocation, jurisdictionProfile }: WorkspaceRow): TaxLocationRecord {
  const policyCode = taxLocation?.policy_jurisdiction_code ?? null
  return {
    policy_jurisdiction_code: policyCode,
    policy_location_label: regionLabel(policyCode ?? jurisdictionProfile.jurisdiction),
    policy_location_source: taxLocation?.policy_location_source ?? 'jurisdiction_profile',
    tax_location_administrative_division_code: taxLocation?.tax_location_administrative_division_code ?? null,
    tax_location_label: taxLocation?.tax_location_label ?? null,
    tax_location_confirmation_status: taxLocation?.tax_location_confirmation_status ?? null,
    tax_location_confidence: taxLocation?.tax_location_confidence ?? null,
    tax_location_data_version: taxLocation?.tax_location_data_version ?? null,
    tax_location_effective_from: taxLocation?.tax_location_effective_from ?? null,
    city_maintenance_tax_location_type: taxLocation?.city_maintenance_tax_location_type ?? null,
    city_maintenance_tax_location_type_status: taxLocation?.city_maintenance_tax_location_type_status ?? null,
  }
}

export const toWorkspace = (row: WorkspaceRow): Workspace => ({
  ...locationOf(row),
  id: row.id,
  name: row.name,
  is_suspended: row.suspendedAt !== null,
  entity_type: row.entityType,
  legal_name: row.legalName,
  company_type: row.companyType,
  industry: row.industry,
  taxpayer_type: row.taxpayerType,
  unified_social_credit_code: row.unifiedSocialCreditCode,
  tax_number: row.unifiedSocialCreditCode,
  legal_representative: row.legalRepresentative,
  registered_address: row.registeredAddress,
  business_scope: row.businessScope,
  tax_registration_number: row.taxRegistrationNumber,
  established_date: row.establishedDate,
  registration_authority: row.registrationAuthority,
  registered_capital: row.registeredCapital,
  business_status: row.businessStatus,
  holding_type: row.holdingType,
  accounting_standard: row.accountingStandard,
  default_currency: row.jurisdictionProfile.functional_currency,
  default_vat_rate: row.defaultVatRate,
  depreciation_method: row.depreciationMethod,
  cost_accounting_method: row.costAccountingMethod,
  low_value_consumables_method: row.lowValueConsumablesMethod,
  accounting_start_date: row.accountingStartDate,
  accounting_method: row.accountingMethod,
  tax_filing_period: row.taxFilingPeriod,
  tax_authority: row.taxAuthority,
  tax_collection_method: row.taxCollectionMethod,
  enterprise_scale: row.enterpriseScale,
  employee_count: row.employeeCount,
  total_assets: row.totalAssets,
  annual_revenue_12m: row.annualRevenue12m,
  annual_revenue_threshold_status: row.annualRevenueThresholdStatus,
  invoice_bank_name: row.invoiceBankName,
  invoice_bank_account: row.invoiceBankAccount,
  invoice_address: row.invoiceAddress,
  invoice_phone: row.invoicePhone,
  contact_person: row.contactPerson,
  contact_phone: row.contactPhone,
  contact_email: row.contactEmail,
  bookkeeping_mode: row.bookkeepingMode,
  ai_features_enabled: row.aiFeaturesEnabled,
  embedding_enabled: row.embeddingEnabled,
  jurisdiction_profile: profileOf(row),
  operating_profile: row.operatingProfile,
  capability_profile: row.capabilityProfile,
  reporting_profile: assessReporting(row.jurisdictionProfile.jurisdiction, {
    facts: row.reportingFacts ?? unknownReportingFacts,
    enterpriseScale: row.enterpriseScale,
    employeeCount: row.employeeCount,
    totalAssets: row.totalAssets,
    annualRevenue: row.annualRevenue12m,
  }),
  settings: row.settings,
  created_at: row.createdAt.toISOString(),
  updated_at: row.updatedAt.toISOString(),
})
