/*
 * Gives the shape of a company as it is kept and as the screens read it. TaxLocationRecord holds
 * the place for policy and tax; StoredTaxLocation leaves out its derived label and adds the
 * confirmations, while Workspace adds the rest of the profile. Many coded fields are plain
 * strings, so their readers narrow them with the normalizers of options.ts.
 */
import type { CityMaintenanceTaxLocationType } from '../blockers.ts'
import type { CapabilityProfile, JurisdictionProfile, OperatingProfile } from '../jurisdictions/index.ts'
import type { ReportingProfile } from './reporting.ts'

/**
 * Held separately for the tax location and for the city maintenance tax type, so one can be
 * confirmed while the other is still inferred.
 */
export type ConfirmationStatus = 'inferred' | 'confirmed'
export type PolicyLocationSource = 'uscc' | 'registered_address' | 'manual' | 'jurisdiction_profile'

/** Where the company pays its taxes, as worked out from its credit code or address and confirmed by its people. */
export interface TaxLocationRecord {
  /**
   * The only member of this record that WorkspaceChange accepts; it refuses the others as unknown
   * keys.
   */
  policy_jurisdiction_code: string | null
  policy_location_label: string | null
  policy_location_source: PolicyLocationSource
  tax_location_administrative_division_code: string | null
  tax_location_label: string | null
  tax_location_confirmation_status: ConfirmationStatus | null
  tax_location_confidence: 'high' | 'medium' | null
  tax_location_data_version: string | null
  tax_location_effective_from: string | null
  city_maintenance_tax_location_type: CityMaintenanceTaxLocationType | null
  city_maintenance_tax_location_type_status: ConfirmationStatus | null
}

interface Confirmation {
  by: string
  at: string
  evidence?: Record<string, unknown>
}

/** As it is kept: the label of a policy's place follows from its code. */
export interface StoredTaxLocation extends Omit<TaxLocationRecord, 'policy_location_label'> {
  /**
   * Both entries are optional, and so is the whole object, so a reader has to allow for a place
   * that nobody has confirmed.
   */
  confirmations?: { place?: Confirmation; city_maintenance_tax?: Confirmation }
}

/** A company as all screens know it. */
export interface Workspace extends TaxLocationRecord {
  id: string
  name: string
  /** Closed by the platform, to all its members. */
  is_suspended?: boolean
  /**
   * The type admits values outside EntityTypeOptions; normalizeEntityType turns those into null.
   */
  entity_type: string | null
  legal_name: string | null
  company_type: string | null
  industry: string | null
  taxpayer_type: string | null
  unified_social_credit_code: string | null
  /**
   * Not among the compared profile fields: buildWorkspacePatch sets it to the new
   * unified_social_credit_code whenever that one changes.
   */
  tax_number: string | null
  legal_representative: string | null
  registered_address: string | null
  business_scope: string | null
  tax_registration_number: string | null
  established_date: string | null
  registration_authority: string | null
  registered_capital: number | null
  business_status: string | null
  holding_type: string | null
  accounting_standard: string | null
  default_currency: string
  /**
   * A fraction from 0 to 1 in any change, so 13 percent is 0.13.
   */
  default_vat_rate: number | null
  depreciation_method: string | null
  cost_accounting_method: string | null
  low_value_consumables_method: string | null
  accounting_start_date: string | null
  accounting_method: string | null
  tax_filing_period: string | null
  tax_authority: string | null
  tax_collection_method: string | null
  enterprise_scale: string | null
  employee_count: number | null
  total_assets: number | null
  annual_revenue_12m: number | null
  annual_revenue_threshold_status: string | null
  invoice_bank_name: string | null
  invoice_bank_account: string | null
  invoice_address: string | null
  invoice_phone: string | null
  contact_person: string | null
  contact_phone: string | null
  contact_email: string | null
  /**
   * Null may be read here, but a change can only set 'simple' or 'standard'.
   */
  bookkeeping_mode: string | null
  ai_features_enabled: boolean
  embedding_enabled: boolean
  jurisdiction_profile: JurisdictionProfile
  operating_profile: OperatingProfile
  /**
   * buildWorkspacePatch compares neither this nor the two AI switches, so a change to them has to
   * be sent by other means than that patch.
   */
  capability_profile: CapabilityProfile
  reporting_profile: ReportingProfile
  /**
   * Untyped on reading; a patch compares it key by key at the top level and sends only the keys
   * that differ.
   */
  settings: Record<string, unknown>
  created_at: string
  updated_at: string
}
