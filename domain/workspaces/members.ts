/*
 * Describes the members, invitations and roles of a workspace as they travel over HTTP, and ties
 * each route to a permission, its input schema and its reply type. A role catalogue brings the
 * roles together with the delegable permissions and the capabilities, and assignableRoles narrows
 * it to the roles that may be handed out. The three endpoint tables share the optional
 * workspace_id and the role check, so a rule or message changed there changes for all routes that
 * use it.
 */
import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'
import { isKnownPermission } from '../permissions.ts'

export interface WorkspaceMemberListItem {
  id: string
  user_id: string
  /** Null for an account of the messaging app, which has none. */
  email: string | null
  display_name: string | null
  avatar_url: string | null
  role: string
  /**
   * Can be null although role is a string, so a member can't be matched to a catalogue role by id
   * alone.
   */
  role_id: string | null
  role_display_name: string | null
  joined_at: string
}

export interface Invitation {
  id: string
  invited_email: string
  role: string
  role_display_name: string | null
  expires_at: string
}

/**
 * The type doesn't tie error to ok being false, so a reader has to cope with a failed address that
 * has no text.
 */
export interface BulkInvitationResult {
  email: string
  ok: boolean
  error?: string
}

export interface WorkspaceRole {
  id: string
  name: string
  display_name: string
  description: string | null
  permissions: string[]
  is_system: boolean
  status: 'active' | 'inactive'
  /**
   * The counterpart of expected_version, which update takes in its body and deactivate in its
   * query.
   */
  version: number
}

export interface RoleCapabilities {
  can_create: boolean
  can_edit: boolean
  can_assign_permissions: boolean
  can_deactivate: boolean
  can_assign: boolean
  can_invite: boolean
  can_manage_invitations: boolean
  can_remove: boolean
}

export interface WorkspaceRoleCatalog {
  roles: WorkspaceRole[]
  delegable_permissions: string[]
  capabilities: RoleCapabilities
}

/**
 * The type demands every key, so a capability added to RoleCapabilities won't compile until it
 * gets a value here.
 */
export const noRoleCapabilities: RoleCapabilities = {
  can_create: false,
  can_edit: false,
  can_assign_permissions: false,
  can_deactivate: false,
  can_assign: false,
  can_invite: false,
  can_manage_invitations: false,
  can_remove: false,
}

/** Nobody hands on more than they hold, and ownership only changes by a transfer. */
export const isAssignable = (
  role: Pick<WorkspaceRole, 'name' | 'status' | 'permissions'>,
  delegable: readonly string[],
): boolean =>
  role.status === 'active' && role.name !== 'owner' && role.permissions.every((code) => delegable.includes(code))

/**
 * The optional chaining gives an empty list even if capabilities are absent at run time, which the
 * type rules out. With ['a', 'b'] delegable, an active role holding ['a'] stays and one holding
 * ['a', 'c'] goes; a role without permissions passes, since every is true for an empty list.
 */
export function assignableRoles({ roles, delegable_permissions, capabilities }: WorkspaceRoleCatalog): WorkspaceRole[] {
  return capabilities?.can_assign ? roles.filter((role) => isAssignable(role, delegable_permissions)) : []
}

/**
 * Inclusive: 10 addresses pass and 11 are refused, with a message that takes its number from here.
 */
export const MaxBulkInvitations = 10

const RoleId = z.uuid('请选择角色')
const Email = z.email('邮箱格式不正确')
/**
 * A bare shape and not a schema, so that bodies can spread it beside fields of their own.
 */
const here = { workspace_id: z.uuid().optional() }
const InWorkspace = z.object(here)

export const NewInvitation = z.object({ ...here, email: Email, role_id: RoleId })

export const membersApi = {
  list: endpoint('GET /api/workspace-members', 'members:view', {
    query: InWorkspace,
    reply: reply<WorkspaceMemberListItem[]>(),
  }),
  assignRole: endpoint('PATCH /api/workspace-members/:user_id', 'members:roles_assign', {
    act: ['update', 'workspace_member'],
    query: InWorkspace,
    body: z.object({ role_id: RoleId }),
    reply: reply<WorkspaceMemberListItem>(),
  }),
  remove: endpoint('DELETE /api/workspace-members/:user_id', 'members:remove', {
    act: ['delete', 'workspace_member'],
    query: InWorkspace,
    reply: reply<{ success: true }>(),
  }),
}

/**
 * A bulk request checks its addresses only as trimmed strings of at most 320 characters, so one
 * malformed address doesn't refuse the whole batch; the reply has an ok for each result. A single
 * invitation with a malformed address fails the schema at once.
 */
export const invitationsApi = {
  pending: endpoint('GET /api/invitations/pending', ['members:invite', 'members:update'], {
    query: InWorkspace,
    reply: reply<Invitation[]>(),
  }),
  send: endpoint('POST /api/invitations/send', 'members:invite', {
    act: ['create', 'invitation'],
    body: NewInvitation,
    reply: reply<Invitation>(),
  }),
  sendBulk: endpoint('POST /api/invitations/bulk', 'members:invite', {
    act: ['create', 'invitation'],
    body: z.object({
      ...here,
      emails: z
        .array(z.string().trim().max(320))
        .min(1, '请填写邮箱地址')
        .max(MaxBulkInvitations, `最多支持一次邀请 ${MaxBulkInvitations} 个邮箱`),
      role_id: RoleId,
    }),
    reply: reply<{ results: BulkInvitationResult[] }>(),
  }),
  cancel: endpoint('DELETE /api/invitations/:id', 'members:update', {
    act: ['delete', 'invitation'],
    query: InWorkspace,
    reply: reply<{ success: true }>(),
  }),
}

/**
 * One unknown code refuses the whole list. Duplicates pass and count towards the 500.
 */
const PermissionCodes = z.array(z.string().refine(isKnownPermission, '权限点不存在，请刷新后重试')).max(500)
const RoleTexts = {
  display_name: z.string('请填写显示名称').trim().min(1, '请填写显示名称').max(50, '显示名称最多50个字符'),
  description: z.string().trim().max(500, '说明最多500个字符').nullish(),
}

/**
 * The name is fixed at creation, as the body of update has no such field. 'tax_01' passes, while
 * 'Tax' fails for its capital and 'ab' for its length.
 */
export const NewRole = z.object({
  ...RoleTexts,
  name: z.string('请填写角色代码').regex(/^[a-z0-9_]{3,50}$/, '角色代码为3至50个小写字母、数字或下划线'),
  permission_codes: PermissionCodes.optional(),
})

/**
 * The version for deactivate travels in the query string, where values are text, so '3' is coerced
 * to 3; update reads a JSON body and takes only a real number.
 */
export const rolesApi = {
  catalogue: endpoint(
    'GET /api/workspace-roles',
    ['roles:view', 'members:invite', 'members:update', 'members:remove', 'members:roles_assign'],
    { query: InWorkspace, reply: reply<WorkspaceRoleCatalog>() },
  ),
  create: endpoint('POST /api/workspace-roles', 'roles:create', {
    act: ['create', 'workspace_role'],
    query: InWorkspace,
    body: NewRole,
    reply: reply<WorkspaceRole>(),
  }),
  update: endpoint('PATCH /api/workspace-roles/:id', 'roles:edit', {
    act: ['update', 'workspace_role'],
    query: InWorkspace,
    body: z.object({ ...RoleTexts, expected_version: z.number().int(), permission_codes: PermissionCodes.optional() }),
    reply: reply<WorkspaceRole>(),
  }),
  deactivate: endpoint('DELETE /api/workspace-roles/:id', 'roles:delete', {
    act: ['delete', 'workspace_role'],
    query: z.object({ ...here, expected_version: z.coerce.number().int() }),
    reply: reply<WorkspaceRole>(),
  }),
}
