/*
 * Declares the endpoints for companies, for help while their profile is typed and for one's own
 * membership, with the shapes of their replies. Changes to an existing company name a permission
 * within it and an `act`, while listing, creating and the previews only ask for a signed-in user.
 * The two confirmations of the tax location share one reply type, so a page can handle both
 * answers alike.
 */
import { z } from 'zod'
import type { CityMaintenanceTaxLocationType } from '../blockers.ts'
import { endpoint, longBody, reply, upload } from '../endpoint.ts'
import { NewWorkspace } from './new-workspace.ts'
import { WorkspaceChange } from './profile-patch.ts'
import type { ConfirmationStatus, PolicyLocationSource, Workspace } from './record.ts'

export type { Workspace } from './record.ts'

/**
 * The role's id, display name and policy version may each be null, so code that shows a membership
 * needs `role` to fall back on.
 */
export interface Membership {
  workspace_id: string
  role: string
  permissions: string[]
  role_id: string | null
  role_display_name: string | null
  policy_version: number | null
  /**
   * A list of its own beside `permissions`: holding a permission and being able to pass it on are
   * told apart.
   */
  delegable_permissions: string[]
}

/** What became of the bank account whose number was entered in the profile. */
export interface AutoBankAccount {
  /**
   * A reason may come along when no account was made, but the type doesn't promise one.
   */
  created: boolean
  skipped_reason?: string
}

/**
 * The location as a whole and the type for the city maintenance tax have separate statuses, so one
 * can be confirmed while the other isn't. Null has to be handled for each of them.
 */
export interface TaxLocationConfirmation {
  confirmation_status: ConfirmationStatus | null
  city_maintenance_tax_location_type: CityMaintenanceTaxLocationType | null
  city_maintenance_tax_location_type_status: ConfirmationStatus | null
}

/**
 * The whole shape comes back for an invalid code too, with `valid` as a field of it. The
 * jurisdiction label, its source and the data version are always there, while addresses and codes
 * may be null.
 */
export interface LocationPreview {
  valid: boolean
  uscc_normalized: string
  uscc_formatted_address: string | null
  policy_jurisdiction_code: string | null
  policy_jurisdiction_label: string
  policy_source: PolicyLocationSource
  administrative_division_code: string | null
  administrative_division_data_version: string
  tax_location_label: string | null
  city_maintenance_tax_location_type: CityMaintenanceTaxLocationType | null
  city_maintenance_tax_location_type_status: ConfirmationStatus | null
}

/**
 * `detected` and `confident` are separate answers, and the names may be null whatever they say, so
 * check a name before filling it in.
 */
export interface BankCardPreview {
  detected: boolean
  bank_name: string | null
  card_type_label: string | null
  confident: boolean
}

/** The company that keeps a code from another one; it is named only to its own members. */
export interface UsccConflictDetails {
  /**
   * Each field is optional, so a message about the conflict has to work without a name or an id.
   */
  workspaceId?: string
  workspaceName?: string
  ownedByMe?: boolean
}

/**
 * `create` can't ask for a permission within a company, as there is none yet. `update` allows a
 * larger body than the default, and its reply adds two optional fields to the company: what became
 * of the bank account, and whether a verification ended. `confirmTaxLocation` takes no body,
 * whereas the city maintenance tax needs the type chosen and may carry the label that was
 * confirmed.
 */
export const workspacesApi = {
  /** Bookkeeping firms are members of all their clients' companies. */
  list: endpoint('GET /api/workspaces', 'signed-in', {
    mostRows: 10_000,
    isBackground: true,
    reply: reply<Workspace[]>(),
  }),
  create: endpoint('POST /api/workspaces', 'signed-in', {
    act: ['create', 'workspace'],
    body: NewWorkspace,
    reply: reply<{ workspace: Workspace & { _accountsInitialized: boolean } }>(),
  }),
  update: endpoint('PATCH /api/workspaces/:workspace_id', 'workspace:editsettings', {
    act: ['update', 'workspace'],
    largestBody: longBody,
    body: WorkspaceChange,
    reply: reply<Workspace & { auto_bank_account?: AutoBankAccount; verification_ended?: boolean }>(),
  }),
  remove: endpoint('DELETE /api/workspaces/:workspace_id', 'workspace:delete', {
    act: ['delete', 'workspace'],
    reply: reply<{ success: true }>(),
  }),
  transferOwner: endpoint('POST /api/workspaces/:workspace_id/transfer-owner', 'workspace:owner_transfer', {
    act: ['update', 'workspace'],
    body: z.object({ target_user_id: z.uuid('请选择要转让的成员') }),
    reply: reply<{ success: true }>(),
  }),
  confirmTaxLocation: endpoint('POST /api/workspaces/:workspace_id/tax-location/confirm', 'workspace:editsettings', {
    act: ['approve', 'tax_location'],
    reply: reply<TaxLocationConfirmation>(),
  }),
  confirmCityMaintenanceTax: endpoint(
    'POST /api/workspaces/:workspace_id/tax-location/city-maintenance-tax/confirm',
    'workspace:editsettings',
    {
      act: ['approve', 'tax_location'],
      body: z.object({
        location_type: z.enum(['urban', 'county_town', 'other'], '请选择城建税纳税人所在地类型'),
        evidence: z.object({ confirmed_location_label: z.string().max(500).nullish() }).optional(),
      }),
      reply: reply<TaxLocationConfirmation>(),
    },
  ),
}

/** Help while typing; nothing of what is sent here is kept. */
export const previewsApi = {
  location: endpoint('POST /api/workspaces/location-preview', 'signed-in', {
    isLogged: false,
    body: z.object({
      unified_social_credit_code: z.string().max(100),
      registered_address: z.string().max(1000).nullish(),
      jurisdiction: z.string().max(10).nullish(),
    }),
    reply: reply<LocationPreview>(),
  }),
  bankCard: endpoint('POST /api/workspaces/bank-card-preview', 'signed-in', {
    isLogged: false,
    body: z.object({ bank_account: z.string().max(200) }),
    reply: reply<BankCardPreview>(),
  }),
  smartFill: endpoint('POST /api/workspaces/smart-fill', 'signed-in', {
    isLogged: false,
    body: upload,
    reply: reply<{ fields: Record<string, string | null> }>(),
  }),
}

/**
 * The path has no company id, unlike the company endpoints above, and the access level is `member`
 * instead of a named permission.
 */
export const membershipsApi = {
  own: endpoint('GET /api/workspace-members/me', 'member', { reply: reply<Membership>(), isBackground: true }),
}
