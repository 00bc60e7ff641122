/*
 * Declares the platform's endpoints for companies from two sides: as tenants, which can be listed,
 * opened, suspended, activated or deleted, and as workspaces, which can be listed or deleted. Both
 * kinds of row extend one private base, and the acts of both groups name 'workspace' as their
 * subject. A list query is parsed by a schema here and answered with a limited page of rows.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { type LimitedPage, limited } from '../../pagination.ts'

interface CompanyRow {
  id: string
  name: string
  owner_email: string | null
  taxpayer_type: string | null
  member_count: number
  /** Of its vouchers. */
  entry_count: number
  created_at: string
}

/** A company from the platform's side, with what tells whose it is and whether it is open. */
export interface AdminTenantRow extends CompanyRow {
  legal_name: string | null
  unified_social_credit_code: string | null
  tax_number: string | null
  is_suspended: boolean
}

/**
 * Extends the list row, so code that takes a row accepts this fuller record too.
 */
export interface AdminTenant extends AdminTenantRow {
  company_type: string | null
  enterprise_scale: string | null
  industry: string | null
  registered_address: string | null
  policy_jurisdiction_code: string | null
  owner_name: string | null
  account_count: number
  updated_at: string
}

/** The same company, by its books. */
export interface AdminWorkspaceRow extends CompanyRow {
  owner_name: string | null
  accounting_standard: string | null
}

const Filter = z.object({
  ...limited(),
  search: z.string().max(254, '搜索内容最多254个字符').optional(),
})
/**
 * Tenants alone can be filtered by status; without one, neither state is asked for. The workspace
 * list parses with the plain Filter, whose z.object drops a status that is sent along.
 */
const TenantFilter = Filter.extend({ status: z.enum(['active', 'suspended']).optional() })
export type CompanyFilter = z.output<typeof TenantFilter>

export interface ChangedCompany {
  id: string
}
/**
 * Adds the name, so a caller can still say which company went without having kept its row.
 */
export interface RemovedCompany extends ChangedCompany {
  name: string
}

export const tenantsApi = {
  list: endpoint('GET /api/admin/tenants', 'tenants:read', {
    query: TenantFilter,
    reply: reply<LimitedPage & { tenants: AdminTenantRow[] }>(),
  }),
  one: endpoint('GET /api/admin/tenants/:id', 'tenants:read', { reply: reply<{ tenant: AdminTenant }>() }),
  suspend: endpoint('POST /api/admin/tenants/:id/suspend', 'tenants:manage', {
    act: ['suspend', 'workspace'],
    reply: reply<ChangedCompany>(),
  }),
  activate: endpoint('POST /api/admin/tenants/:id/activate', 'tenants:manage', {
    act: ['activate', 'workspace'],
    reply: reply<ChangedCompany>(),
  }),
  /** Only without vouchers. */
  remove: endpoint('DELETE /api/admin/tenants/:id', 'tenants:manage', {
    act: ['delete', 'workspace'],
    reply: reply<RemovedCompany>(),
  }),
}

/**
 * Deletion asks for 'super' here, while tenantsApi.remove is open to 'tenants:manage'. Keep the
 * stricter access, since this one takes the books along.
 */
export const adminWorkspacesApi = {
  list: endpoint('GET /api/admin/workspaces', 'tenants:read', {
    query: Filter,
    reply: reply<LimitedPage & { workspaces: AdminWorkspaceRow[] }>(),
  }),
  /** With all its books. */
  remove: endpoint('DELETE /api/admin/workspaces/:id', 'super', {
    act: ['delete', 'workspace'],
    reply: reply<RemovedCompany>(),
  }),
}
