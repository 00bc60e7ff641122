import { endpoint, reply } from '../endpoint.ts'

export interface AdminPermissions {
  is_super_admin: boolean
  permissions: string[]
}

export const adminAccessApi = {
  own: endpoint('GET /api/admin/me/permissions', 'operator', { reply: reply<AdminPermissions>() }),
}
