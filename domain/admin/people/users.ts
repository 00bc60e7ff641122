import { z } from 'zod'
import { NewPassword } from '../../account/rules.ts'
import { endpoint, reply } from '../../endpoint.ts'
import { type LimitedPage, limited } from '../../pagination.ts'

/** Somebody with an account, as operators see them. */
export interface PlatformUser {
  id: string
  email: string
  name: string | null
  is_super_admin: boolean
  is_banned: boolean
  has_password: boolean
  has_wechat: boolean
  workspace_count: number
  active_sessions: number
  created_at: string
}

export interface PlatformUserList extends LimitedPage {
  users: PlatformUser[]
}

const Filter = z.object({
  ...limited(),
  search: z.string().max(254, '搜索内容最多254个字符').optional(),
  status: z.enum(['active', 'banned']).optional(),
})
export type PlatformUserFilter = z.output<typeof Filter>

export interface ChangedUser {
  id: string
}

export const platformUsersApi = {
  /** Whoever gives out roles looks here for their holders. */
  list: endpoint('GET /api/admin/users', ['users:read', 'roles:manage'], {
    query: Filter,
    reply: reply<PlatformUserList>(),
  }),
  ban: endpoint('POST /api/admin/users/:id/ban', 'users:manage', { act: ['ban', 'user'], reply: reply<ChangedUser>() }),
  unban: endpoint('POST /api/admin/users/:id/unban', 'users:manage', {
    act: ['unban', 'user'],
    reply: reply<ChangedUser>(),
  }),
  /** Says what is wanted: turning round what stands would grant by an old list what it was to take away. */
  setSuperAdmin: endpoint('POST /api/admin/users/:id/toggle-admin', 'super', {
    act: ['update', 'user'],
    body: z.object({ is_super_admin: z.boolean() }),
    reply: reply<ChangedUser>(),
  }),
  resetPassword: endpoint('POST /api/admin/users/:id/reset-password', 'users:manage', {
    act: ['set_password', 'user'],
    body: z.object({ new_password: NewPassword }),
    reply: reply<ChangedUser>(),
  }),
  erase: endpoint('DELETE /api/admin/users/:id', 'users:manage', {
    act: ['erase_account', 'user'],
    reply: reply<{ erasure_status: 'erased' | 'anonymized' }>(),
  }),
}
