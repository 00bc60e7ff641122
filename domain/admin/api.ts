/*
 * Declares the endpoint that tells a signed-in operator whether they are a super-administrator and
 * which codes they hold.
 */
import { endpoint, reply } from '../endpoint.ts'
import type { ConsoleCode } from './codes.ts'

export interface AdminPermissions {
  is_super_admin: boolean
  permissions: ConsoleCode[]
}

export const adminAccessApi = {
  own: endpoint('GET /api/admin/me/permissions', 'operator', { reply: reply<AdminPermissions>() }),
}
