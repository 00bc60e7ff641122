/*
 * Reads, creates, edits and deactivates the roles of a workspace, and decides which of them a
 * member may hand to others. System roles and custom ones share a table; a null permission list
 * marks a system role, whose permissions are worked out from its name. Each change to a custom
 * role first locks and checks its row, then writes it with a raised version, so a client that saw
 * an older version is turned away. What a member may add to a role or give to others is measured
 * against the permissions that member can delegate.
 */
import { and, eq, sql } from 'drizzle-orm'
import { delegablePermissions, type PermissionCode, permissionsOfRole, SystemRoles } from '#domain/permissions.ts'
import { roleLabel } from '#domain/role-label.ts'
import { isAssignable, type WorkspaceRole, type WorkspaceRoleCatalog } from '#domain/workspaces/members.ts'
import { can, type Member } from '../core/access/access.ts'
import { workspaceRoles } from '../core/access/tables.ts'
import { clashesWith, type Db } from '../core/database/database.ts'
import { newId } from '../core/ids.ts'
import { notFound, refuse } from '../core/refusal.ts'
import { overtaken } from '../core/seen.ts'

type RoleRow = typeof workspaceRoles.$inferSelect

/**
 * An empty list is not null: it belongs to a custom role that grants nothing.
 */
const isSystem = ({ permissions }: RoleRow): boolean => permissions === null

/**
 * A system role's null list is replaced by the permissions of its name, so clients see a full list
 * for both kinds.
 */
const toRole = (row: RoleRow): WorkspaceRole => ({
  id: row.id,
  name: row.name,
  display_name: roleLabel(row.name, row.displayName),
  description: row.description,
  permissions: row.permissions ?? [...permissionsOfRole(row.name)],
  is_system: isSystem(row),
  status: row.isActive ? 'active' : 'inactive',
  version: row.version,
})

const delegableBy = (member: Member): PermissionCode[] => delegablePermissions([...member.permissions])

export async function roleCatalogue(db: Db, member: Member): Promise<WorkspaceRoleCatalog> {
  const order = ['owner', ...SystemRoles] as string[]
  // False sorts before true, so system roles come first, in the fixed order. A name outside that
  // order has no array position, and PostgreSQL puts such nulls last; custom roles therefore
  // follow by age, with the id to settle ties.
  const rows = await db
    .select()
    .from(workspaceRoles)
    .orderBy(
      sql`${workspaceRoles.permissions} is not null`,
      sql`array_position(array[${sql.join(
        order.map((name) => sql`${name}`),
        sql`, `,
      )}]::text[], ${workspaceRoles.name})`,
      workspaceRoles.createdAt,
      workspaceRoles.id,
    )
  return {
    roles: rows.map(toRole),
    delegable_permissions: delegableBy(member),
    capabilities: {
      can_create: can(member, 'roles:create'),
      can_edit: can(member, 'roles:edit'),
      can_assign_permissions: can(member, 'roles:permissions_assign'),
      can_deactivate: can(member, 'roles:delete'),
      can_assign: can(member, 'members:roles_assign'),
      can_invite: can(member, 'members:invite'),
      can_manage_invitations: can(member, 'members:update'),
      can_remove: can(member, 'members:remove'),
    },
  }
}

/**
 * Matches on the name alone, so whose owner role comes back depends on the workspace to which db
 * is limited. Null when there is none.
 */
export async function ownerRoleId(db: Db): Promise<string | null> {
  const [row] = await db.select({ id: workspaceRoles.id }).from(workspaceRoles).where(eq(workspaceRoles.name, 'owner'))
  return row?.id ?? null
}

/** A role that the member may give to others. Held until the transaction ends, so that it can't be deactivated meanwhile. */
export async function assignableRole(db: Db, member: Member, roleId: string): Promise<RoleRow> {
  const [row] = await db.select().from(workspaceRoles).where(eq(workspaceRoles.id, roleId)).for('share')
  if (!row) throw notFound('角色')
  const role = toRole(row)
  // Tested ahead of status and permissions, so that not even a member who can delegate everything
  // gives ownership away as an ordinary role.
  if (role.name === 'owner') throw refuse(409, 'OWNER_ROLE', '拥有者角色只能通过转让工作区所有权获得')
  if (role.status !== 'active') throw refuse(409, 'ROLE_INACTIVE', '该角色已停用，请选择其他角色')
  if (!isAssignable(role, delegableBy(member))) {
    throw refuse(403, 'FORBIDDEN', '该角色包含您没有的权限，不能分配给他人', { reason_code: 'PERMISSION_NOT_GRANTED' })
  }
  return row
}

/**
 * On an update, leaving out permission_codes keeps the present permissions, while an empty array
 * removes them all. On creation both mean none.
 */
interface RoleTexts {
  display_name: string
  description?: string | null | undefined
  permission_codes?: string[] | undefined
}

/** Codes that the role already has may stay; new ones must be the member's own to give. */
function checkAdded(member: Member, present: readonly string[], wanted: readonly string[]): void {
  // Compares the lists as sets, which works because neither holds duplicates: inOrder has removed
  // them. With a and b present and a and c wanted the lengths agree, but c is missing, so the list
  // counts as changed.
  const isChanged = wanted.length !== present.length || wanted.some((code) => !present.includes(code))
  if (isChanged && !can(member, 'roles:permissions_assign')) {
    throw refuse(403, 'FORBIDDEN', '当前权限仅允许编辑角色资料，不能修改该角色的权限点集合。', {
      reason_code: 'PERMISSION_NOT_GRANTED',
    })
  }
  const delegable: readonly string[] = delegableBy(member)
  // Only additions are looked at. Taking a code away needs the right to assign permissions, tested
  // above, but not that the member holds the code.
  const beyond = wanted.find((code) => !present.includes(code) && !delegable.includes(code))
  if (beyond) {
    throw refuse(403, 'FORBIDDEN', `只能新增您当前拥有且允许委派的权限点（${beyond}）`, {
      reason_code: 'PERMISSION_NOT_GRANTED',
    })
  }
}

const inOrder = (codes: readonly string[]): string[] => [...new Set(codes)].sort()

export async function createRole(
  db: Db,
  member: Member,
  { name, ...texts }: RoleTexts & { name: string },
  now: Date,
): Promise<WorkspaceRole> {
  const codes = inOrder(texts.permission_codes ?? [])
  checkAdded(member, [], codes)
  // An empty description is stored as null. The permissions are an array even when no codes were
  // sent, so a role made here is not taken for a system role.
  const values = {
    workspaceId: member.workspaceId,
    id: newId(now.getTime()),
    name,
    displayName: texts.display_name,
    description: texts.description || null,
    permissions: codes,
    createdAt: now,
  }
  // The insert itself tests whether the name is free, so two simultaneous requests can't both get
  // it. Any other error goes on unchanged.
  try {
    const [row] = await db.insert(workspaceRoles).values(values).returning()
    if (!row) throw new Error('the new role is not visible')
    return toRole(row)
  } catch (error) {
    if (clashesWith(error, 'workspace_roles_name')) {
      throw refuse(409, 'ROLE_NAME_TAKEN', `角色代码“${name}”已存在，请换一个代码`)
    }
    throw error
  }
}

/**
 * Locks the row until the transaction ends, so what is checked here still holds when storeRole
 * writes. The version the client last saw must be the current one, and a deactivated role can't be
 * edited or deactivated again.
 */
async function customRole(db: Db, roleId: string, expectedVersion: number): Promise<RoleRow> {
  const [row] = await db.select().from(workspaceRoles).where(eq(workspaceRoles.id, roleId)).for('update')
  if (!row) throw notFound('角色')
  if (isSystem(row)) throw refuse(409, 'SYSTEM_ROLE', '系统角色不能修改或停用，可以复制为自定义角色')
  if (row.version !== expectedVersion) {
    throw overtaken('该角色')
  }
  if (!row.isActive) throw refuse(409, 'ROLE_INACTIVE', '该角色已停用，不能再修改')
  return row
}

/**
 * Raises the version by one with each write, say from 3 to 4, which makes the next request that
 * still expects 3 fail in customRole. The version in the condition guards the write itself.
 */
async function storeRole(db: Db, { id, version }: RoleRow, values: Partial<RoleRow>): Promise<WorkspaceRole> {
  const [row] = await db
    .update(workspaceRoles)
    .set({ ...values, version: version + 1 })
    .where(and(eq(workspaceRoles.id, id), eq(workspaceRoles.version, version)))
    .returning()
  if (!row) throw notFound('角色')
  return toRole(row)
}

export async function updateRole(
  db: Db,
  member: Member,
  roleId: string,
  { expected_version, ...texts }: RoleTexts & { expected_version: number },
): Promise<{ before: WorkspaceRole; after: WorkspaceRole }> {
  const row = await customRole(db, roleId, expected_version)
  // An empty array is truthy, so it is checked and stored; only undefined skips the check and
  // keeps the stored list.
  const codes = texts.permission_codes && inOrder(texts.permission_codes)
  if (codes) checkAdded(member, row.permissions ?? [], codes)
  const after = await storeRole(db, row, {
    displayName: texts.display_name,
    description: texts.description || null,
    permissions: codes ?? row.permissions,
  })
  return { before: toRole(row), after }
}

/** Its members keep it, and with it no access, until somebody gives them another. */
export async function deactivateRole(
  db: Db,
  member: Member,
  roleId: string,
  expectedVersion: number,
): Promise<WorkspaceRole> {
  const row = await customRole(db, roleId, expectedVersion)
  // Otherwise the member would lose access through their own request.
  if (row.id === member.roleId) throw refuse(409, 'OWN_ROLE', '不能停用自己正在使用的角色')
  return storeRole(db, row, { isActive: false })
}
