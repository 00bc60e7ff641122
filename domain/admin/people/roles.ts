/*
 * Declares how console roles are listed, written and given to people, all behind 'roles:manage'.
 * RoleDetails checks what may change later, and NewRole adds the identifier that is set once at
 * creation. A role's permissions come from ConsoleCodes, so a code unknown there is refused on
 * every write.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { optionalText, requiredText } from '../../inputs.ts'
import { Seen } from '../../seen.ts'
import { type ConsoleCode, ConsoleCodes } from '../codes.ts'

export interface ConsoleRole {
  id: string
  name: string
  display_name: string
  description: string | null
  permissions: ConsoleCode[]
  /** Comes with the product and can't be changed. */
  is_system: boolean
}

export interface ConsolePermission {
  code: ConsoleCode
  description?: string
}

/**
 * The flag stands beside the roles: whoever has it holds every code, even with an empty list of
 * roles.
 */
export interface RoleHolder {
  id: string
  email: string
  name: string | null
  avatar_url: string | null
  is_super_admin: boolean
  roles: { role_id: string; display_name: string }[]
}

/** This role is the flag of super-administrators itself. */
export const superAdminRole = 'super_admin'

/**
 * The length is checked before duplicates are removed, so repeated codes count towards the limit:
 * ['ai:read', 'ai:read'] counts as two and comes out as ['ai:read']. An empty list passes and
 * gives a role without codes.
 */
export const RoleDetails = z.object({
  display_name: requiredText('显示名称', 50),
  description: optionalText('描述', 500).optional(),
  permissions: z
    .array(z.enum(ConsoleCodes, '权限不存在，请刷新后重试'))
    .max(ConsoleCodes.length)
    .transform((codes) => [...new Set(codes)]),
})

/**
 * The name isn't trimmed, so a space before or after it is refused by the pattern. It is missing
 * from the update body, which keeps the identifier out of later edits.
 */
export const NewRole = RoleDetails.extend({
  name: z
    .string('请填写角色标识')
    .min(1, '请填写角色标识')
    .max(50, '角色标识最多50个字符')
    .regex(/^[a-z0-9_]+$/, '只允许小写字母、数字和下划线'),
})

/**
 * Update isn't partial: permissions must be sent as the full list, not as the codes to add.
 * Assigning names the role in the body, revoking names it in the path.
 */
export const consoleRolesApi = {
  list: endpoint('GET /api/admin/roles', 'roles:manage', { reply: reply<{ roles: ConsoleRole[] }>() }),
  permissions: endpoint('GET /api/admin/roles/permissions', 'roles:manage', {
    reply: reply<{ permissions: ConsolePermission[] }>(),
  }),
  holders: endpoint('GET /api/admin/roles/users', 'roles:manage', { reply: reply<{ admin_users: RoleHolder[] }>() }),
  create: endpoint('POST /api/admin/roles', 'roles:manage', {
    act: ['create', 'console_role'],
    body: NewRole,
    reply: reply<ConsoleRole>(),
  }),
  update: endpoint('PUT /api/admin/roles/:id', 'roles:manage', {
    act: ['update', 'console_role'],
    body: RoleDetails.extend({ seen: Seen }),
    reply: reply<ConsoleRole>(),
  }),
  remove: endpoint('DELETE /api/admin/roles/:id', 'roles:manage', {
    act: ['delete', 'console_role'],
    reply: reply<{ id: string }>(),
  }),
  assign: endpoint('POST /api/admin/roles/users/:user_id/assign', 'roles:manage', {
    act: ['assign_role', 'user'],
    body: z.object({ role_id: z.uuid('请选择角色') }),
    reply: reply<{ role_id: string }>(),
  }),
  revoke: endpoint('DELETE /api/admin/roles/users/:user_id/roles/:role_id', 'roles:manage', {
    act: ['revoke_role', 'user'],
    reply: reply<{ role_id: string }>(),
  }),
}
