/*
 * Decides whether a request goes ahead and with which permissions. admit reads session, person,
 * membership and role in one query, then refuses in a fixed order: ended session or ban,
 * maintenance, then either the console's rules or the company's, which are membership, the tool's
 * company, idle time, address and permission. memberOf turns the row into a Member, and memberNow
 * reuses it for work without a session, so both judge a membership alike. Refusals are thrown, so
 * a returned result has passed the checks.
 */
import { sql } from 'drizzle-orm'
import type { AccessDenialReason } from '#domain/access-denials.ts'
import { accessDenialMessage, MAINTENANCE } from '#domain/access-denials.ts'
import { ConsoleCodes, isConsoleCode, mayOperate, type Operator } from '#domain/admin/codes.ts'
import { type Access, isForConsole, needsNoWorkspace } from '#domain/endpoint.ts'
import { type PermissionCode, permissionsOfRole } from '#domain/permissions.ts'
import type { Db } from '../database/database.ts'
import { type Refusal, refuse } from '../refusal.ts'
import { isAllowedAddress } from './allow-list.ts'
import type { AccessClaims } from './tokens.ts'

export interface SignedIn {
  id: string
  email: string
  name: string | null
  sessionId: string
  activeAt: Date
  /** A local tool acts, with what the person has granted it. */
  isTool: boolean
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

/** Whether an endpoint with this access answers a member. */
export const mayAsk = (member: Member, access: Access): boolean =>
  access === 'member' ||
  access === 'signed-in' ||
  [access].flat().some((code) => member.permissions.has(code as PermissionCode))

export const sessionEnded = () => refuse(401, 'UNAUTHORIZED', '登录已过期，请重新登录')

/** What somebody may not do, in the words that every screen has for it. */
export const denied = (reason: AccessDenialReason): Refusal =>
  refuse(403, 'FORBIDDEN', accessDenialMessage(reason), { reason_code: reason })

interface Membership extends Record<string, unknown> {
  role: string | null
  suspended: boolean | null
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

/**
 * Both ends of the validity are compared with the same moment: a start equal to now is already
 * valid, an end equal to now has already expired. A missing date gives null, which memberOf takes
 * as no limit.
 */
const membership = (now: Date) => sql`
  m.role, w.suspended_at is not null as suspended, m.is_active as member_active, m.valid_from > ${now} as not_yet, m.valid_to <= ${now} as expired, m.role_id,
  r.name as role_name, r.display_name, r.permissions, r.is_active as role_active, r.version as role_version`

interface Standing extends Membership {
  email: string
  name: string | null
  banned: boolean
  is_super_admin: boolean
  /** The codes of each role in the console; null for people without any, and where nobody asks for them. */
  console_roles: string[][] | null
  /** Maintenance closes the service to them. */
  shut_out: boolean
  active_at: string
  was_idle: boolean | null
  tool_workspace_id: string | null
  tool_scopes: string[] | null
  security: { session_timeout_minutes?: unknown; ip_whitelist?: unknown } | null
}

interface Knock {
  access: Access
  route?: string
  claims: AccessClaims
  workspaceId: string | undefined
  address: string
  now: Date
}

const consoleRoles = sql`(select json_agg(c.permissions) from console_role_holders h
  join console_roles c on c.id = h.role_id where h.user_id = u.id)`

/**
 * json_agg over no rows gives null, so somebody without console roles is no operator at all.
 * Otherwise the codes of the roles are merged, without duplicates or unknown codes: [a, b] and [b]
 * give a and b.
 */
function operatorOf({ is_super_admin: isSuper, console_roles: roles }: Standing): Operator | undefined {
  if (isSuper) return { isSuper, codes: ConsoleCodes }
  return roles ? { isSuper, codes: [...new Set(roles.flat().filter(isConsoleCode))] } : undefined
}

/** Whoever is to end the maintenance must be able to sign in and to reach the console. */
const openDuringMaintenance = ['/api/auth/', '/api/public/', '/api/admin/']

const shutOut = sql`(exists (select from system_settings where key = 'maintenance_mode' and value = 'true')
  and not u.is_super_admin and not exists (select from console_role_holders where user_id = u.id))`

/** Looks the session and the membership up anew for every request, so that ending either bites at once. */
export async function admit(
  db: Db,
  { access, route = '', claims, workspaceId, address, now }: Knock,
): Promise<{ user: SignedIn; member?: Member; operator?: Operator }> {
  // The company's tables are left joins, so a living session still gives a row when no company is
  // named or the person doesn't belong to it. A missing row thus speaks of the session, a null
  // role of the membership.
  const { rows } = await db.execute<Standing>(sql`
    select u.email, u.name, u.banned_at is not null as banned, u.is_super_admin, ${isForConsole(access) ? consoleRoles : sql`null`} as console_roles, ${shutOut} as shut_out, ${membership(now)}, s.active_at, ${workspaceId ?? null} = any(s.idle_for) as was_idle, s.tool_workspace_id, s.tool_scopes, w.settings -> 'security' as security
    from sessions s
    join users u on u.id = s.user_id
    left join workspace_members m on m.user_id = u.id and m.workspace_id = ${workspaceId ?? null}
    left join workspaces w on w.id = m.workspace_id
    left join workspace_roles r on r.workspace_id = m.workspace_id and r.id = m.role_id
    where s.id = ${claims.sessionId} and s.user_id = ${claims.userId} and s.ended_at is null and s.expires_at > ${now}`)
  const standing = rows[0]
  if (!standing || standing.banned) throw sessionEnded()
  // The space ties the prefix to the start of the path in a route such as "GET /api/auth/profile".
  // Without a route nothing matches, and whoever is shut out is refused.
  if (standing.shut_out && !openDuringMaintenance.some((path) => route.includes(` ${path}`)))
    throw refuse(503, MAINTENANCE, '系统正在维护，请稍后再试')
  const user = {
    id: claims.userId,
    email: standing.email,
    name: standing.name,
    sessionId: claims.sessionId,
    activeAt: new Date(standing.active_at),
    isTool: standing.tool_workspace_id !== null,
  }
  // A tool's grant holds for one company, so its session is refused here before any console role
  // is looked at.
  if (needsNoWorkspace(access)) {
    if (standing.tool_workspace_id) throw denied('TOKEN_SCOPE_MISSING')
    if (!isForConsole(access)) return { user }
    const operator = operatorOf(standing)
    if (!operator || !mayOperate(access, operator)) throw denied('PERMISSION_NOT_GRANTED')
    return { user, operator }
  }
  if (!workspaceId) throw denied('WORKSPACE_CONTEXT_MISSING')
  // First of all: the refusals of people who belong here are logged here, a stranger's are not.
  const member = memberOf(standing, workspaceId)
  if (standing.tool_workspace_id && standing.tool_workspace_id !== workspaceId) throw denied('RESOURCE_SCOPE_MISMATCH')
  // Needs the member for its exception on addresses, and runs before the permission check, so an
  // idle session is told to sign in again even where the permission is missing too.
  checkSecurity(standing, member, { route, address, now })
  if (!mayAsk(member, access)) throw denied('PERMISSION_NOT_GRANTED')
  return { user, member }
}

/** The membership as it stands now, for work that outlives its request; `scopes` are what a local tool was granted. */
export async function memberNow(
  db: Db,
  { userId, workspaceId, scopes, now }: { userId: string; workspaceId: string; scopes: string[] | null; now: Date },
): Promise<Member> {
  // Starts from the person and not from a session, so neither idle time nor address is checked. A
  // banned account and a missing one get the same denial.
  const { rows } = await db.execute<Membership & { banned: boolean }>(sql`
    select u.banned_at is not null as banned, ${membership(now)}
    from users u
    left join workspace_members m on m.user_id = u.id and m.workspace_id = ${workspaceId}
    left join workspaces w on w.id = m.workspace_id
    left join workspace_roles r on r.workspace_id = m.workspace_id and r.id = m.role_id
    where u.id = ${userId}`)
  const [standing] = rows
  if (!standing || standing.banned) throw denied('MEMBERSHIP_NOT_FOUND')
  return memberOf({ ...standing, tool_scopes: scopes }, workspaceId)
}

export const IDLE_TOO_LONG = 'SESSION_IDLE'

/** From here whoever may edit the settings can take back an entry that would lock the company out for good. */
const reachableFromAnywhere = ['GET /api/workspace-members/me', 'PATCH /api/workspaces/:workspace_id']

/** What the company has set about its members' sessions; what it hasn't set doesn't apply. */
function checkSecurity(
  { security, active_at, was_idle }: Standing,
  member: Member,
  { route, address, now }: Pick<Knock, 'address' | 'now'> & { route: string },
): void {
  const minutes = security?.session_timeout_minutes
  // Strictly more than the limit: with 5, exactly five minutes still pass. markActive skips notes
  // less than a minute apart, so after a note at 0:00, work at 0:50 leaves active_at alone and the
  // session is idle just after 5:00.
  const isIdle = (limit: number) => now.getTime() - new Date(active_at).getTime() > limit * 60_000
  // was_idle refuses even when active_at is recent, because work in another company renews that
  // for the whole session. It counts only while the timeout is a number.
  if (typeof minutes === 'number' && (was_idle || isIdle(minutes))) {
    throw refuse(401, IDLE_TOO_LONG, '长时间未操作，请重新登录')
  }
  // Emptiness is judged before isAllowedAddress drops unreadable entries, so a list of nothing but
  // those keeps everybody out instead of letting everybody in.
  const entries = Array.isArray(security?.ip_whitelist) ? security.ip_whitelist.map(String) : []
  if (entries.length === 0 || isAllowedAddress(address, entries)) return
  if (reachableFromAnywhere.includes(route) && can(member, 'workspace:editsettings')) return
  throw refuse(403, 'ADDRESS_NOT_ALLOWED', '当前网络地址不在此工作区的 IP 白名单中，请更换网络或联系管理员')
}

/**
 * The role is checked first: it is null when no membership was joined, and the later columns say
 * nothing then. The first reason that applies is the one reported.
 */
function memberOf(standing: Membership & Pick<Standing, 'tool_scopes'>, workspaceId: string): Member {
  if (!standing.role) throw denied('MEMBERSHIP_NOT_FOUND')
  if (standing.suspended) throw denied('WORKSPACE_SUSPENDED')
  if (!standing.member_active) throw denied('MEMBERSHIP_INACTIVE')
  if (standing.not_yet) throw denied('MEMBERSHIP_NOT_YET_VALID')
  if (standing.expired) throw denied('MEMBERSHIP_EXPIRED')
  // An owner passes without a role row, and with an inactive one.
  const isOwner = standing.role === 'owner'
  if (!isOwner && !standing.role_name) throw denied('MEMBERSHIP_ROLE_MISSING')
  if (!isOwner && !standing.role_active) throw denied('ROLE_INACTIVE')
  // Only null falls back to permissionsOfRole; an empty list stays empty and grants nothing.
  const held =
    (standing.permissions as PermissionCode[] | null) ?? permissionsOfRole(standing.role_name ?? standing.role)
  // A grant can only narrow: a role with a and b and scopes of b and c leave b. An empty list of
  // scopes leaves nothing, null leaves the role's permissions whole.
  const scopes = standing.tool_scopes
  return {
    workspaceId,
    role: standing.role,
    roleId: standing.role_id,
    roleDisplayName: standing.display_name,
    roleVersion: standing.role_version,
    permissions: new Set(scopes ? held.filter((code) => scopes.includes(code)) : held),
  }
}

/** Everybody who may do what the code names, in the company of the transaction. */
export async function membersWho(db: Db, permission: PermissionCode, now: Date): Promise<string[]> {
  // Follows memberOf on dates and roles: a missing date sets no limit, an end equal to now is
  // past, and an owner needs no active role.
  const { rows } = await db.execute<{ user_id: string; role: string; permissions: PermissionCode[] | null }>(sql`
    select m.user_id, coalesce(r.name, m.role) as role, r.permissions from workspace_members m
    left join workspace_roles r on r.workspace_id = m.workspace_id and r.id = m.role_id
    where m.workspace_id = (select nullif(current_setting('app.workspace'), '')::uuid) and m.is_active
      and (m.valid_from is null or m.valid_from <= ${now}) and (m.valid_to is null or m.valid_to > ${now})
      and (m.role = 'owner' or r.is_active)`)
  return rows
    .filter(({ role, permissions }) => (permissions ?? permissionsOfRole(role)).includes(permission))
    .map(({ user_id }) => user_id)
}
