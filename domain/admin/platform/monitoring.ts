/*
 * Declares two read-only endpoints for the console's monitoring: totals for the whole platform,
 * and a limited list of top tenants.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { PageSize } from '../../inputs.ts'

/** The platform in figures; entries are vouchers. */
export interface PlatformStats {
  total_users: number
  new_users_7d: number
  new_users_30d: number
  total_workspaces: number
  new_workspaces_7d: number
  total_entries: number
  new_entries_7d: number
  active_sessions: number
  banned_users: number
  suspended_workspaces: number
}

export interface TopTenantRow {
  id: string
  name: string
  legal_name: string | null
  member_count: number
  entry_count: number
  entries_7d: number
}

/**
 * The totals name no company and are open to any operator; the list of tenants names them and so
 * asks for 'tenants:read'.
 */
export const monitoringApi = {
  overview: endpoint('GET /api/admin/monitoring/overview', 'operator', {
    reply: reply<{ stats: PlatformStats }>(),
    isBackground: true,
  }),
  topTenants: endpoint('GET /api/admin/monitoring/top-tenants', 'tenants:read', {
    query: z.object({ limit: PageSize(50, 10) }),
    reply: reply<{ tenants: TopTenantRow[] }>(),
  }),
}
