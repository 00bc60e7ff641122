/*
 * Turns stored workspace rows into the records that clients receive, and lists the workspaces in
 * which a user has an active membership. Each joined row goes through one mapping, which merges
 * the tax location, two groups of plainly copied columns and a few values worked out on the spot.
 * The mainland test decides whether the identifiers in the jurisdiction profile come from the
 * profile itself or from the row's own columns. Nothing here writes to the database, so the
 * mapping can be applied to a row from a select, an insert or an update alike.
 */
import { and, asc, eq } from 'drizzle-orm'
import { frameworkOfStandard, JurisdictionConfig, type JurisdictionProfile } from '#domain/jurisdictions/index.ts'
import { regionLabel } from '#domain/regions/index.ts'
import type { TaxLocationRecord, Workspace } from '#domain/workspaces/record.ts'
import { assessReporting, unknownReportingFacts } from '#domain/workspaces/reporting.ts'
import { workspaceMembers } from '../core/access/tables.ts'
import type { Db } from '../core/database/database.ts'
import { fields } from '../core/fields.ts'
import { workspaces } from '../core/tables.ts'

export type WorkspaceRow = typeof workspaces.$inferSelect

/** The first to be joined comes first: the client takes it when nothing else decides. */
export async function listWorkspaces(db: Db, userId: string): Promise<Workspace[]> {
  // Inactive memberships are left out, though their rows exist. The workspace id settles ties
  // between equal joining times, so the order stays the same from one call to the next.
  const rows = await db
    .select({ workspace: workspaces })
    .from(workspaceMembers)
    .innerJoin(workspaces, eq(workspaces.id, workspaceMembers.workspaceId))
    .where(and(eq(workspaceMembers.userId, userId), eq(workspaceMembers.isActive, true)))
    .orderBy(asc(workspaceMembers.joinedAt), asc(workspaces.id))
  return rows.map(({ workspace }) => toWorkspace(workspace))
}

/**
 * Asks for the jurisdiction profile alone, so a caller that has selected just that column can use
 * it too.
 */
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

/**
 * A row without a stored location still yields a complete record: the source reads
 * 'jurisdiction_profile', the label is that of the profile's jurisdiction, and the remaining
 * fields are null.
 */
function locationOf({ taxLocation, jurisdictionProfile }: WorkspaceRow): TaxLocationRecord {
  // Null means that no region's own policies apply. The label then falls back to the jurisdiction
  // while the code stays null, so a client can tell the two cases apart.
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

/** Kept as people enter them. */
export const plainFields = fields(
  'name entity_type legal_name company_type industry legal_representative registered_address business_scope',
  'established_date registration_authority registered_capital business_status holding_type default_vat_rate',
  'depreciation_method cost_accounting_method low_value_consumables_method accounting_start_date accounting_method',
  'tax_filing_period tax_authority tax_collection_method enterprise_scale employee_count total_assets',
  'annual_revenue_12m annual_revenue_threshold_status invoice_bank_name invoice_bank_account invoice_address',
  'invoice_phone contact_person contact_phone contact_email bookkeeping_mode ai_features_enabled embedding_enabled',
)

/**
 * Copied in the same way as plainFields but not exported with them, so users of that list don't
 * get the id, the timestamps or the identifiers.
 */
const otherFields = fields(
  'id taxpayer_type unified_social_credit_code tax_registration_number accounting_standard operating_profile',
  'capability_profile settings created_at updated_at',
)

/**
 * Keys written later win over earlier ones, so the computed values at the end must stay below the
 * three spreads. The unified code goes out twice, once under its own name and once as tax_number.
 * Suspension is judged by the presence of suspendedAt alone, not by comparing it with the clock.
 */
export const toWorkspace = (row: WorkspaceRow): Workspace => ({
  ...locationOf(row),
  ...otherFields.toPayload(row),
  ...plainFields.toPayload(row),
  is_suspended: row.suspendedAt !== null,
  tax_number: row.unifiedSocialCreditCode,
  default_currency: row.jurisdictionProfile.functional_currency,
  jurisdiction_profile: profileOf(row),
  reporting_profile: assessReporting(row.jurisdictionProfile.jurisdiction, {
    facts: row.reportingFacts ?? unknownReportingFacts,
    enterpriseScale: row.enterpriseScale,
    employeeCount: row.employeeCount,
    totalAssets: row.totalAssets,
    annualRevenue: row.annualRevenue12m,
  }),
})
