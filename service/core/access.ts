/*
 * Decides whether a request may proceed and with which permissions. One query gathers session,
 * user, membership and role; admit then refuses in a fixed order, first for the session and
 * afterwards for the workspace. memberOf turns the row into a Member whose permissions are already
 * resolved, so later calls to can need no database.
 */
import { sql } from 'drizzle-orm'
import type { AccessDenialReason } from '#domain/access-denials.ts'
import { accessDenialMessage } from '#domain/access-denials.ts'
import type { Access } from '#domain/contract.ts'
import { type PermissionCode, permissionsOfRole } from '#domain/permissions.ts'
import type { Db } from './database.ts'
import { type Refusal, refuse } from './refusal.ts'
import type { AccessClaims } from './tokens.ts'

export interface SignedIn {
  id: string
  email: string
  name: string | null
  sessionId: string
}

export interface Member {
  workspaceId: string
  role: string
  roleId: string | null
  roleDisplayName: string | null
  roleVersion: number | null
  permissions: ReadonlySet<PermissionCode>
}

export const can = (member: Member, permission: PermissionCode): boolean => member.permissions.has(permission)

export const sessionEnded = () => refuse(401, 'UNAUTHORIZED', '登录已过期，请重新登录')

const denied = (reason: AccessDenialReason): Refusal =>
  refuse(403, 'FORBIDDEN', accessDenialMessage(reason), { reason_code: reason })

/**
 * The left joins leave the fields of membership and role null where there is none, even those
 * typed as plain booleans. memberOf therefore tests the role first.
 */
interface Standing extends Record<string, unknown> {
  email: string
  name: string | null
  banned: boolean
  role: string | null
  member_active: boolean
  not_yet: boolean
  expired: boolean
  role_id: string | null
  role_name: string | null
  display_name: string | null
  permissions: string[] | null
  role_active: boolean | null
  role_version: number | null
}

/** Looks the session and the membership up anew for every request, so that ending either bites at once. */
export async function admit(
  db: Db,
  access: Access,
  claims: AccessClaims,
  workspaceId: string | undefined,
  now: Date,
): Promise<{ user: SignedIn; member: Member | undefined }> {
  // An ended or expired session yields no row, while a missing membership still does. The end of a
  // membership is exclusive: at valid_to itself it has expired. An empty bound compares to null,
  // which counts as no limit.
  const { rows } = await db.execute<Standing>(sql`
    select u.email, u.name, u.banned_at is not null as banned, m.role, m.is_active as member_active,
      m.valid_from > ${now} as not_yet, m.valid_to <= ${now} as expired,
      m.role_id, r.name as role_name, r.display_name, r.permissions, r.is_active as role_active, r.version as role_version
    from sessions s
    join users u on u.id = s.user_id
    left join workspace_members m on m.user_id = u.id and m.workspace_id = ${workspaceId ?? null}
    left join workspace_roles r on r.workspace_id = m.workspace_id and r.id = m.role_id
    where s.id = ${claims.sessionId} and s.user_id = ${claims.userId} and s.ended_at is null and s.expires_at > ${now}`)
  const standing = rows[0]
  if (!standing || standing.banned) throw sessionEnded()
  const user = { id: claims.userId, email: standing.email, name: standing.name, sessionId: claims.sessionId }
  // Returns before the workspace is looked at, so such endpoints get no member even if a workspace
  // was sent.
  if (access === 'anyone' || access === 'signed-in') return { user, member: undefined }
  if (!workspaceId) throw denied('WORKSPACE_CONTEXT_MISSING')
  const member = memberOf(standing, workspaceId)
  if (access !== 'member') {
    // With a list of permissions, holding one of them is enough.
    const codes = typeof access === 'string' ? [access] : access
    if (!codes.some((code) => can(member, code))) throw denied('PERMISSION_NOT_GRANTED')
  }
  return { user, member }
}

function memberOf(standing: Standing, workspaceId: string): Member {
  if (!standing.role) throw denied('MEMBERSHIP_NOT_FOUND')
  if (!standing.member_active) throw denied('MEMBERSHIP_INACTIVE')
  if (standing.not_yet) throw denied('MEMBERSHIP_NOT_YET_VALID')
  if (standing.expired) throw denied('MEMBERSHIP_EXPIRED')
  // An owner needs no role record; everybody else needs one that exists and is active.
  const isOwner = standing.role === 'owner'
  if (!isOwner && !standing.role_name) throw denied('MEMBERSHIP_ROLE_MISSING')
  if (!isOwner && !standing.role_active) throw denied('ROLE_INACTIVE')
  // Permissions stored with the role take precedence, even an empty list, which grants nothing.
  // Only null falls back to the defaults for the role's name.
  return {
    workspaceId,
    role: standing.role,
    roleId: standing.role_id,
    roleDisplayName: standing.display_name,
    roleVersion: standing.role_version,
    permissions: new Set(
      (standing.permissions as PermissionCode[] | null) ?? permissionsOfRole(standing.role_name ?? standing.role),
    ),
  }
}
