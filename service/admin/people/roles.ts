import { and, asc, desc, eq, getTableColumns, inArray, isNull, or } from 'drizzle-orm'
import { ConsoleCodes, describeConsoleCode, isConsoleCode, type Operator } from '#domain/admin/codes.ts'
import { type ConsoleRole, consoleRolesApi, superAdminRole } from '#domain/admin/people/roles.ts'
import { denied } from '../../core/access/access.ts'
import { consoleRoleHolders, consoleRoles } from '../../core/access/tables.ts'
import { logAct } from '../../core/audit/audit.ts'
import { clashesWith, type Db } from '../../core/database/database.ts'
import { serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { checkSeen } from '../../core/seen.ts'
import { apiOrigin } from '../../core/settings.ts'
import { users } from '../../core/tables.ts'
import { checkHolds, checkKeepsOwn, lockPerson } from './rank.ts'
import { setSuperAdmin } from './super-admins.ts'

type Row = typeof consoleRoles.$inferSelect

const toRole = ({ id, name, displayName, description, permissions, isSystem }: Row): ConsoleRole => ({
  id,
  name,
  display_name: displayName,
  description,
  permissions: name === superAdminRole ? ConsoleCodes : permissions.filter(isConsoleCode),
  is_system: isSystem,
})

/** A role that stays as it is until the transaction ends, and holds nothing that the operator lacks. */
async function lockRole(db: Db, operator: Operator, id: string): Promise<Row> {
  const [role] = await db
    .select()
    .from(consoleRoles)
    .where(eq(consoleRoles.id, existingId(id, '角色')))
    .for('update')
  if (!role) throw notFound('角色')
  if (role.name === superAdminRole && !operator.isSuper) throw denied('PERMISSION_NOT_GRANTED')
  checkHolds(operator, role.permissions.filter(isConsoleCode))
  return role
}

async function lockCustomRole(db: Db, operator: Operator, id: string): Promise<Row> {
  const role = await lockRole(db, operator, id)
  if (role.isSystem) throw refuse(409, 'SYSTEM_ROLE', '系统角色不能修改或删除，请新建自定义角色')
  return role
}

const fieldsOf = ({ name, displayName, description, permissions }: Omit<Row, 'id' | 'isSystem' | 'createdAt'>) => ({
  name,
  display_name: displayName,
  description,
  permissions,
})

export const consoleRoleRoutes = serve(consoleRolesApi, {
  list: async ({ db }) => {
    const rows = await db.select().from(consoleRoles).orderBy(desc(consoleRoles.isSystem), asc(consoleRoles.id))
    return { roles: rows.map(toRole) }
  },

  permissions: () => ({
    permissions: ConsoleCodes.map((code) => ({ code, description: describeConsoleCode(code) })),
  }),

  holders: async ({ db, http, service }) => {
    const origin = apiOrigin(service.settings, http.req.url)
    const assigned = await db
      .select({ ...getTableColumns(consoleRoleHolders), displayName: consoleRoles.displayName })
      .from(consoleRoleHolders)
      .innerJoin(consoleRoles, eq(consoleRoles.id, consoleRoleHolders.roleId))
      .orderBy(consoleRoles.id)
    const [ofAll] = await db.select().from(consoleRoles).where(eq(consoleRoles.name, superAdminRole))
    const isHolder = inArray(users.id, db.select({ id: consoleRoleHolders.userId }).from(consoleRoleHolders))
    const people = await db
      .select()
      .from(users)
      .where(and(isNull(users.erasedAt), or(eq(users.isSuperAdmin, true), isHolder)))
      .orderBy(desc(users.isSuperAdmin), asc(users.email))
    return {
      admin_users: people.map(({ id, email, name, avatarUrl, isSuperAdmin }) => ({
        id,
        email,
        name,
        avatar_url: avatarUrl && origin + avatarUrl,
        is_super_admin: isSuperAdmin,
        roles: [
          ...(isSuperAdmin && ofAll ? [{ role_id: ofAll.id, display_name: ofAll.displayName }] : []),
          ...assigned
            .filter(({ userId }) => userId === id)
            .map(({ roleId, displayName }) => ({ role_id: roleId, display_name: displayName })),
        ],
      })),
    }
  },

  create: async ({ db, body, operator, now }) => {
    const { name, display_name: displayName, description = null, permissions } = body
    checkHolds(operator, permissions)
    const role = { id: newId(now.getTime()), name, displayName, description, permissions }
    const [made] = await db
      .insert(consoleRoles)
      .values(role)
      .returning()
      .catch((error: unknown) => {
        throw clashesWith(error, 'console_roles_name') ? refuse(409, 'ROLE_EXISTS', '角色标识已存在，请换一个') : error
      })
    if (!made) throw new Error('the new role is not visible')
    await logAct(db, { action: 'create', entityType: 'console_role', entityId: made.id, newValues: fieldsOf(made) })
    return toRole(made)
  },

  update: async ({ db, params, body, operator, user }) => {
    const before = await lockCustomRole(db, operator, params.id)
    const { display_name: displayName, description = null, permissions } = body
    checkHolds(operator, permissions)
    const change = { displayName, description, permissions }
    const role = { ...before, ...change }
    checkSeen('该角色', body.seen, toRole(before), toRole(role))
    await db.update(consoleRoles).set(change).where(eq(consoleRoles.id, before.id))
    await checkKeepsOwn(db, operator, user)
    await logAct(db, {
      action: 'update',
      entityType: 'console_role',
      entityId: role.id,
      oldValues: fieldsOf(before),
      newValues: fieldsOf(role),
    })
    return toRole(role)
  },

  remove: async ({ db, params, operator, user }) => {
    const role = await lockCustomRole(db, operator, params.id)
    await db.delete(consoleRoles).where(eq(consoleRoles.id, role.id))
    await checkKeepsOwn(db, operator, user)
    await logAct(db, { action: 'delete', entityType: 'console_role', entityId: role.id, oldValues: fieldsOf(role) })
    return { id: role.id }
  },

  assign: async ({ db, params, body, operator, user, now }) => {
    const role = await lockRole(db, operator, body.role_id)
    if (role.name === superAdminRole) await setSuperAdmin(db, user.id, existingId(params.user_id, '用户'), true)
    else {
      const { id: userId } = await lockPerson(db, params.user_id)
      await db.insert(consoleRoleHolders).values({ userId, roleId: role.id, createdAt: now }).onConflictDoNothing()
      const newValues = { role: role.name }
      await logAct(db, { action: 'assign_role', entityType: 'user', entityId: userId, newValues })
    }
    return { role_id: role.id }
  },

  revoke: async ({ db, params, operator, user }) => {
    const role = await lockRole(db, operator, params.role_id)
    const userId = existingId(params.user_id, '用户')
    if (role.name === superAdminRole) await setSuperAdmin(db, user.id, userId, false)
    else {
      const held = and(eq(consoleRoleHolders.userId, userId), eq(consoleRoleHolders.roleId, role.id))
      const gone = await db.delete(consoleRoleHolders).where(held)
      if (gone.rowCount === 0) throw notFound('该用户的角色')
      await checkKeepsOwn(db, operator, user)
      const oldValues = { role: role.name }
      await logAct(db, { action: 'revoke_role', entityType: 'user', entityId: userId, oldValues })
    }
    return { role_id: role.id }
  },
})
