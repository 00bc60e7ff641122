/*
 * Lists the members of a workspace and changes who belongs to it and in which role. Reads share
 * one joined query, narrowed by ofWorkspace to active memberships of a named workspace. Assigning
 * a role and removing a member both go through subject first, which locks the membership row and
 * refuses protected targets. Transferring ownership has its own path, because it must touch the
 * owner's row. The locks only help if db is a transaction that lasts until the write.
 */
import { and, asc, eq, sql } from 'drizzle-orm'
import type { WorkspaceMemberListItem } from '#domain/workspaces/members.ts'
import type { Member, SignedIn } from '../core/access/access.ts'
import { holdAccount } from '../core/access/living-account.ts'
import { workspaceMembers, workspaceRoles } from '../core/access/tables.ts'
import type { Db } from '../core/database/database.ts'
import { addressNow, namedPerson, nameOnPapers } from '../core/named-people.ts'
import { changedMeanwhile, notFound, refuse } from '../core/refusal.ts'
import { assignableRole, ownerRoleId } from './roles.ts'

/**
 * The inner join drops a membership without a matching person, while the left join keeps one
 * without a matching role and leaves role_display_name null. $dynamic lets callers add their own
 * where, order and lock.
 */
const listed = (db: Db) =>
  db
    .select({
      id: workspaceMembers.userId,
      user_id: workspaceMembers.userId,
      email: addressNow,
      display_name: nameOnPapers,
      avatar_url: namedPerson.avatarUrl,
      role: workspaceMembers.role,
      role_id: workspaceMembers.roleId,
      role_display_name: workspaceRoles.displayName,
      joined_at: workspaceMembers.joinedAt,
    })
    .from(workspaceMembers)
    .innerJoin(namedPerson, eq(namedPerson.id, workspaceMembers.userId))
    .leftJoin(
      workspaceRoles,
      and(eq(workspaceRoles.workspaceId, workspaceMembers.workspaceId), eq(workspaceRoles.id, workspaceMembers.roleId)),
    )
    .$dynamic()

const toItem = (row: Awaited<ReturnType<typeof listed>>[number]): WorkspaceMemberListItem => ({
  ...row,
  joined_at: row.joined_at.toISOString(),
})

/** One's own memberships of other companies are visible too, so the workspace is named. */
const ofWorkspace = (workspaceId: string, userId?: string) =>
  and(
    eq(workspaceMembers.workspaceId, workspaceId),
    eq(workspaceMembers.isActive, true),
    userId === undefined ? undefined : eq(workspaceMembers.userId, userId),
  )

export async function listMembers(db: Db, workspaceId: string): Promise<WorkspaceMemberListItem[]> {
  // In Postgres true sorts after false, so desc puts the owner first. The user id settles ties
  // between people who joined at the same moment and keeps the order stable.
  const rows = await listed(db)
    .where(ofWorkspace(workspaceId))
    .orderBy(sql`${workspaceMembers.role} = 'owner' desc`, asc(workspaceMembers.joinedAt), asc(workspaceMembers.userId))
  return rows.map(toItem)
}

/** The member that an act is meant for: neither the owner nor the caller. */
async function subject(db: Db, { member, user }: Caller, userId: string): Promise<WorkspaceMemberListItem> {
  // The lock keeps the checked role from changing before the caller's update or delete. It names
  // workspaceMembers because Postgres refuses FOR UPDATE on the nullable side of the left join.
  const [row] = await listed(db).where(ofWorkspace(member.workspaceId, userId)).for('update', { of: workspaceMembers })
  if (!row) throw notFound('成员')
  // This comes before the check for oneself, so an owner who targets their own membership gets
  // OWNER_PROTECTED, not OWN_MEMBERSHIP.
  if (row.role === 'owner') throw refuse(409, 'OWNER_PROTECTED', '拥有者不能被修改或移除，请先转让工作区所有权')
  if (userId === user.id) throw refuse(409, 'OWN_MEMBERSHIP', '不能修改或移除自己，请联系其他管理员')
  return toItem(row)
}

export interface Caller {
  member: Member
  user: SignedIn
}

export async function assignRole(
  db: Db,
  caller: Caller,
  userId: string,
  roleId: string,
): Promise<{ before: WorkspaceMemberListItem; after: WorkspaceMemberListItem }> {
  const before = await subject(db, caller, userId)
  const role = await assignableRole(db, caller.member, roleId)
  // The role's id and its name are both stored on the membership and must be written together, or
  // the two would disagree.
  await db
    .update(workspaceMembers)
    .set({ roleId, role: role.name })
    .where(ofWorkspace(caller.member.workspaceId, userId))
  // Built from the locked row plus the new role, which saves a second query.
  return { before, after: { ...before, role: role.name, role_id: roleId, role_display_name: role.displayName } }
}

export async function removeMember(db: Db, caller: Caller, userId: string): Promise<WorkspaceMemberListItem> {
  const gone = await subject(db, caller, userId)
  // The row was read before it is deleted, so the caller can still say who was removed.
  await db.delete(workspaceMembers).where(ofWorkspace(caller.member.workspaceId, userId))
  return gone
}

/** The old owner steps down first, so that there is never a moment with two; both steps count or none. */
export async function transferOwnership(
  db: Db,
  { member, user }: Caller,
  targetId: string,
): Promise<WorkspaceMemberListItem> {
  const { workspaceId } = member
  if (targetId === user.id) throw refuse(409, 'ALREADY_OWNER', '您已经是此工作区的拥有者')
  const gone = () => refuse(409, 'TARGET_NOT_MEMBER', '对方已不是此工作区的成员，请刷新后重试')
  // A target whose account cannot be held gets the same refusal as one who is no longer a member.
  if (!(await holdAccount(db, targetId))) throw gone()
  const [admin] = await db
    .select({ id: workspaceRoles.id })
    .from(workspaceRoles)
    .where(eq(workspaceRoles.name, 'admin'))
  // The condition on 'owner' decides between two transfers at once: the later one waits for the
  // row, finds the caller no longer owner, matches nothing and is refused.
  const stepped = await db
    .update(workspaceMembers)
    .set({ role: 'admin', roleId: admin?.id ?? null })
    .where(and(ofWorkspace(workspaceId, user.id), eq(workspaceMembers.role, 'owner')))
    .returning({ id: workspaceMembers.userId })
  if (stepped.length === 0) throw changedMeanwhile('工作区所有权已变更，请刷新后重试')
  // Held until the end: somebody removed at this very moment would leave the company without an owner.
  const [target] = await listed(db).where(ofWorkspace(workspaceId, targetId)).for('update', { of: workspaceMembers })
  // The old owner has already stepped down here, so this throw has to roll the transaction back.
  if (!target) throw gone()
  await db
    .update(workspaceMembers)
    .set({ role: 'owner', roleId: await ownerRoleId(db) })
    .where(ofWorkspace(workspaceId, targetId))
  return toItem(target)
}
