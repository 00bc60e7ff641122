import { isRecord, recordOf } from '../records.ts'
import { isSame } from '../seen.ts'
import type { WorkspaceChange } from './profile-patch.ts'
import type { Workspace } from './record.ts'

/** The plain fields of a company's profile, in the order in which a change names them. */
const profileFields = [
  'name',
  'entity_type',
  'legal_name',
  'company_type',
  'industry',
  'taxpayer_type',
  'unified_social_credit_code',
  'legal_representative',
  'registered_address',
  'policy_jurisdiction_code',
  'business_scope',
  'tax_registration_number',
  'established_date',
  'registration_authority',
  'registered_capital',
  'business_status',
  'holding_type',
  'accounting_standard',
  'default_currency',
  'default_vat_rate',
  'depreciation_method',
  'cost_accounting_method',
  'low_value_consumables_method',
  'accounting_start_date',
  'accounting_method',
  'tax_filing_period',
  'tax_authority',
  'tax_collection_method',
  'enterprise_scale',
  'employee_count',
  'total_assets',
  'annual_revenue_12m',
  'annual_revenue_threshold_status',
  'invoice_bank_name',
  'invoice_bank_account',
  'invoice_address',
  'invoice_phone',
  'contact_person',
  'contact_phone',
  'contact_email',
  'bookkeeping_mode',
] as const satisfies readonly (keyof Workspace)[]
export type ProfileField = (typeof profileFields)[number]

/** Parts of the record that hold several facts of their own. */
const parts = ['jurisdiction_profile', 'operating_profile', 'reporting_profile', 'settings'] as const

function changedFacts(stored: object | null = {}, edited: object | null = {}): [string, unknown][] {
  const before = new Map<string, unknown>(Object.entries(stored ?? {}))
  return Object.entries(edited ?? {}).filter(([fact, value]) => !isSame(value, before.get(fact)))
}

/** Only what the editor changed, so that a colleague's work on other fields stands, also inside the parts. */
export function buildWorkspacePatch(stored: Workspace, edited: Workspace): WorkspaceChange {
  const patch: Record<string, unknown> = {}
  for (const field of profileFields) {
    if (edited[field] === stored[field]) continue
    patch[field] = edited[field]
    if (field === 'unified_social_credit_code') patch.tax_number = edited[field]
  }
  for (const part of parts) {
    const facts = changedFacts(stored[part], edited[part])
    if (facts.length > 0) patch[part] = Object.fromEntries(facts)
  }
  return patch
}

/** What others have since made of the fields that a change is about, unless it wants the same. */
export const madeByOthers = (present: object, seen: object, wanted: object): unknown[] =>
  Object.entries(seen).flatMap(([name, value]) => {
    const [now, next] = [recordOf(present)[name], recordOf(wanted)[name]]
    if (isRecord(value)) return madeByOthers(recordOf(now), value, recordOf(next))
    return !isSame(now, value) && !isSame(now, next) ? [now] : []
  })
