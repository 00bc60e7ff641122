import { z } from 'zod'
import { endpoint, reply } from '../contract.ts'
import type { CapabilityProfile, JurisdictionProfile, OperatingProfile } from '../jurisdictions/index.ts'

export interface Workspace {
  id: string
  name: string
  legal_name: string | null
  entity_type: string
  company_type: string | null
  industry: string | null
  taxpayer_type: string | null
  accounting_standard: string | null
  unified_social_credit_code: string | null
  jurisdiction_profile: JurisdictionProfile
  operating_profile: OperatingProfile
  capability_profile: CapabilityProfile
  settings: Record<string, unknown>
  created_at: string
  updated_at: string
}

export interface Membership {
  workspace_id: string
  role: string
  permissions: string[]
  role_id: string | null
  role_display_name: string | null
  policy_version: number | null
  delegable_permissions: string[]
}

export const EntityTypes = ['enterprise', 'individual_business', 'freelancer'] as const

export const NewWorkspace = z.object({
  name: z.string('请填写工作区名称').trim().min(1, '请填写工作区名称').max(100, '工作区名称最多100个字符'),
  entity_type: z.enum(EntityTypes, '请选择经营主体').default('enterprise'),
  /** Fixes the currency of the books for good. */
  jurisdiction_profile: z.object({ jurisdiction: z.enum(['CN', 'HK', 'MO', 'US'], '请选择注册司法辖区') }),
})
export type NewWorkspace = z.input<typeof NewWorkspace>

export const workspaces = {
  list: endpoint('GET /api/workspaces', 'signed-in', { reply: reply<Workspace[]>() }),
  create: endpoint('POST /api/workspaces', 'signed-in', {
    body: NewWorkspace,
    reply: reply<{ workspace: Workspace & { _accountsInitialized: boolean } }>(),
  }),
}

export const memberships = {
  own: endpoint('GET /api/workspace-members/me', 'member', { reply: reply<Membership>() }),
}
