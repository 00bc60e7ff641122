/*
 * Handles invitations from sending to acceptance. `invite` stores the hash of a fresh secret and
 * mails the secret itself in a link, together with the workspace's id. `openInvitation` and
 * `acceptInvitation` take that token apart, enter the workspace it names and find the row by the
 * hash. An invitation stays pending until it is accepted, cancelled or past its time, and a new
 * one for the same address reuses the pending row. The notice to the invited person is keyed by
 * the same hash, so that acceptance can settle it.
 */
import { and, asc, eq, gt, isNull, sql } from 'drizzle-orm'
import { z } from 'zod'
import { displayNameOf } from '#domain/account/display-name.ts'
import { roleLabel } from '#domain/role-label.ts'
import { holdsWebAddress, oneLine } from '#domain/text.ts'
import type { BulkInvitationResult, Invitation } from '#domain/workspaces/members.ts'
import { type Member, type SignedIn, sessionEnded } from '../core/access/access.ts'
import { holdAccount } from '../core/access/living-account.ts'
import { workspaceMembers, workspaceRoles } from '../core/access/tables.ts'
import { type Db, within } from '../core/database/database.ts'
import { isId, newId } from '../core/ids.ts'
import { countMail, sendMail } from '../core/news/mail.ts'
import { notify, settleNotice } from '../core/news/notify.ts'
import { notFound, Refusal, refuse } from '../core/refusal.ts'
import { hashOf, newSecret } from '../core/secrets.ts'
import { publicAddress, type Settings } from '../core/settings.ts'
import { users, workspaces } from '../core/tables.ts'
import { assignableRole } from './roles.ts'
import { workspaceInvitations } from './tables.ts'

const validDays = 7

interface Sender {
  member: Member
  user: SignedIn
  settings: Settings
  now: Date
}

/** Names the workspace too, since whoever opens the link isn't in it yet. */
const tokenFor = (workspaceId: string, secret: string): string => `${workspaceId}.${secret}`
/**
 * Made from the hash, so that the secret doesn't stand in the stored notice; `acceptInvitation`
 * gets the same key from the link.
 */
const noticeOf = (secret: string): string => `invitation ${hashOf(secret)}`

/**
 * Leaves out expired invitations, though they stay in the table until they are cancelled or
 * `invite` renews them. The id settles the order of those created at the same moment.
 */
export async function pendingInvitations(db: Db, now: Date): Promise<Invitation[]> {
  const rows = await db
    .select({ invitation: workspaceInvitations, role: workspaceRoles })
    .from(workspaceInvitations)
    .innerJoin(workspaceRoles, eq(workspaceRoles.id, workspaceInvitations.roleId))
    .where(and(isNull(workspaceInvitations.acceptedAt), gt(workspaceInvitations.expiresAt, now)))
    .orderBy(asc(workspaceInvitations.createdAt), asc(workspaceInvitations.id))
  return rows.map(({ invitation, role }) => toInvitation(invitation, role))
}

const toInvitation = (
  row: typeof workspaceInvitations.$inferSelect,
  role: { name: string; displayName: string | null },
): Invitation => ({
  id: row.id,
  invited_email: row.email,
  role: role.name,
  role_display_name: role.displayName,
  expires_at: row.expiresAt.toISOString(),
})

/**
 * People name themselves, their company and its roles as they like, and may invite anybody: our mail mustn't lead
 * strangers to an address that stands in such a name, nor let a name go on in lines of its own.
 */
function inWords({ from, company, role }: { from: SignedIn; company: string; role: string }): string {
  const names = [displayNameOf(from), role, company].map(oneLine)
  // One such name is enough to drop all three; the sentence then names the sender by email address
  // alone.
  if (names.some(holdsWebAddress)) return `${from.email} 邀请您加入一个工作区。`
  const [sender, position, workspace] = names
  return `${sender} 邀请您以“${position}”身份加入工作区「${workspace}」。`
}

/** A second invitation of the same address takes the place of the first, whose link then leads nowhere. */
export async function invite(db: Db, sender: Sender, address: string, roleId: string): Promise<Invitation> {
  const { member, user, settings, now } = sender
  const role = await assignableRole(db, member, roleId)
  // Addresses are kept in lower case: the search for members, the conflict target below and the
  // comparison in `acceptInvitation` rely on it.
  const email = address.trim().toLowerCase()
  const [known] = await db
    .select({ id: users.id })
    .from(workspaceMembers)
    .innerJoin(users, eq(users.id, workspaceMembers.userId))
    .where(and(eq(workspaceMembers.workspaceId, member.workspaceId), eq(users.email, email)))
  if (known) throw refuse(409, 'ALREADY_MEMBER', '对方已经是此工作区的成员')
  await countMail(db, 'invite', { from: user.id, to: email }, now)
  // The table gets the hash alone, so a link can't be made again from a row; inviting once more
  // needs a new secret.
  const secret = newSecret()
  // What a repeated invitation overwrites: role, hash, sender and both times, while the first
  // one's id and address stay. Sent on 1 March at 09:00 UTC, it expires on 8 March at 09:00 UTC.
  const values = {
    roleId,
    tokenHash: hashOf(secret),
    invitedBy: user.id,
    expiresAt: new Date(now.getTime() + validDays * 86_400_000),
    createdAt: now,
  }
  // The conflict is limited to rows that are not yet accepted, which takes a partial unique index
  // with the same condition. An accepted invitation therefore stays as it is, and somebody who has
  // left the workspace can be invited again in a new row.
  const [row] = await db
    .insert(workspaceInvitations)
    .values({ ...values, workspaceId: member.workspaceId, id: newId(now.getTime()), email })
    .onConflictDoUpdate({
      target: [workspaceInvitations.workspaceId, workspaceInvitations.email],
      targetWhere: sql`accepted_at is null`,
      set: values,
    })
    .returning()
  const [company] = await db
    .select({ name: workspaces.name })
    .from(workspaces)
    .where(eq(workspaces.id, member.workspaceId))
  if (!row || !company) throw notFound('工作区')
  const sentence = inWords({ from: user, company: company.name, role: roleLabel(role.name, role.displayName) })
  const link = publicAddress(settings, `/join?token=${tokenFor(member.workspaceId, secret)}`)
  await sendMail(
    db,
    {
      to: email,
      subject: 'Zelmora：您收到一份工作区邀请 / Invitation to a workspace',
      // Accountants of companies in the United States may read English only.
      text: [
        `${sentence}\n\n请在 ${validDays} 天内打开以下链接接受邀请：\n${link}\n\n如果您不认识邀请人，请忽略此邮件。`,
        `${user.email} invites you to a company workspace on Zelmora. Open the link above within ${validDays} days to accept. If you do not know the sender, ignore this email.`,
      ].join('\n\n'),
    },
    now,
  )
  // Somebody without an account gets the mail alone, as the list is then empty. The notice doesn't
  // contain the link but points to the mail, so the secret isn't kept in it.
  const invited = await db.select({ id: users.id }).from(users).where(eq(users.email, email))
  const content = `${sentence}请在 ${validDays} 天内打开邮件中的链接接受邀请。`
  await notify(
    db,
    invited.map(({ id }) => id),
    { type: 'member_invited', title: '您收到一份工作区邀请', content, key: noticeOf(secret) },
    now,
  )
  return toInvitation(row, role)
}

const isEmail = (text: string): boolean => z.email().safeParse(text).success

/** Each address on its own: one that fails leaves the others invited. */
export async function inviteMany(
  db: Db,
  sender: Sender,
  addresses: string[],
  roleId: string,
): Promise<BulkInvitationResult[]> {
  // Checked once beforehand, so that an unsuitable role refuses the whole request instead of
  // coming back as an error for each address.
  await assignableRole(db, sender.member, roleId)
  const seen = new Set<string>()
  const results: BulkInvitationResult[] = []
  for (const email of addresses) {
    const address = email.toLowerCase()
    if (!isEmail(email) || seen.has(address)) {
      results.push({ email, ok: false, error: seen.has(address) ? '邮箱重复' : '邮箱格式不正确' })
      continue
    }
    // Noted before the attempt, so an address whose invitation is refused isn't tried again when
    // it comes a second time in other capitals.
    seen.add(address)
    try {
      // Within a transaction Drizzle makes this a savepoint: a refusal takes back what this
      // address wrote and leaves the earlier ones in place.
      await db.transaction((inner) => invite(inner, sender, email, roleId))
      results.push({ email, ok: true })
    } catch (error) {
      // A refusal has a message meant for the sender and becomes this address's result. Other
      // errors end the whole run.
      if (!(error instanceof Refusal)) throw error
      results.push({ email, ok: false, error: error.message })
    }
  }
  return results
}

/**
 * An accepted invitation counts as not found here, so cancelling can't touch the record of how
 * somebody joined.
 */
export async function cancelInvitation(db: Db, id: string): Promise<string> {
  const [gone] = await db
    .delete(workspaceInvitations)
    .where(and(eq(workspaceInvitations.id, id), isNull(workspaceInvitations.acceptedAt)))
    .returning({ email: workspaceInvitations.email })
  if (!gone) throw notFound('邀请')
  return gone.email
}

export interface OpenedInvitation {
  workspaceId: string
  workspaceName: string
  email: string
  role: string
  roleDisplayName: string | null
  expiresAt: Date
}

interface Found extends OpenedInvitation {
  id: string
  roleId: string
  invitedBy: string | null
  acceptedBy: string | null
}

/**
 * Splits the token at the dot and checks the id's form before it is used to enter a workspace. A
 * token without a dot has no secret and is refused in the same way. The id alone opens nothing,
 * since `find` goes by the secret.
 */
function partsOf(token: string): { workspaceId: string; secret: string } {
  const [workspaceId = '', secret = ''] = token.trim().split('.')
  if (!isId(workspaceId) || !secret) throw refuse(404, 'INVITATION_NOT_FOUND', '邀请链接无效，请联系邀请人重新发送')
  return { workspaceId, secret }
}

/**
 * Holds the invitation until the transaction ends, so that of two acceptances at once the second
 * waits and then sees `acceptedBy`. `of` leaves the joined workspace and role unlocked. After a
 * cancellation or a newer invitation no row has this hash any more, and the link is refused.
 */
async function find(db: Db, secret: string): Promise<Found> {
  const [row] = await db
    .select({
      id: workspaceInvitations.id,
      workspaceId: workspaceInvitations.workspaceId,
      workspaceName: workspaces.name,
      email: workspaceInvitations.email,
      roleId: workspaceInvitations.roleId,
      role: workspaceRoles.name,
      roleDisplayName: workspaceRoles.displayName,
      expiresAt: workspaceInvitations.expiresAt,
      invitedBy: workspaceInvitations.invitedBy,
      acceptedBy: workspaceInvitations.acceptedBy,
    })
    .from(workspaceInvitations)
    .innerJoin(workspaces, eq(workspaces.id, workspaceInvitations.workspaceId))
    .innerJoin(workspaceRoles, eq(workspaceRoles.id, workspaceInvitations.roleId))
    .where(eq(workspaceInvitations.tokenHash, hashOf(secret)))
    .for('update', { of: workspaceInvitations })
  if (!row) throw refuse(404, 'INVITATION_NOT_FOUND', '邀请链接已失效，请联系邀请人重新发送')
  return row
}

/**
 * Used comes before expired, so somebody whose accepted link has meanwhile run out is told to sign
 * in, not to ask for another. The moment of expiry itself already counts as expired.
 */
function checkUsable({ acceptedBy, expiresAt }: Found, now: Date): void {
  if (acceptedBy) throw refuse(410, 'INVITATION_USED', '该邀请已被使用，请直接登录')
  if (expiresAt <= now) throw refuse(410, 'INVITATION_EXPIRED', '该邀请已过期，请联系邀请人重新发送')
}

/** What a link promises; refuses with the reason when it can't be used any more. */
export function openInvitation(db: Db, token: string, now: Date): Promise<OpenedInvitation> {
  const { workspaceId, secret } = partsOf(token)
  return within(db, workspaceId, async () => {
    const invitation = await find(db, secret)
    checkUsable(invitation, now)
    return invitation
  })
}

async function isMember(db: Db, workspaceId: string, userId: string): Promise<boolean> {
  const own = and(eq(workspaceMembers.workspaceId, workspaceId), eq(workspaceMembers.userId, userId))
  return (await db.$count(workspaceMembers, own)) > 0
}

/** Makes the invited person a member. Once only, though the same person may repeat a call whose answer was lost. */
export function acceptInvitation(
  db: Db,
  user: Pick<SignedIn, 'id' | 'email' | 'name'>,
  token: string,
  now: Date,
): Promise<OpenedInvitation> {
  const { workspaceId, secret } = partsOf(token)
  return within(db, workspaceId, async () => {
    const invitation = await find(db, secret)
    if (user.email.toLowerCase() !== invitation.email) {
      throw refuse(403, 'INVITATION_FOR_SOMEBODY_ELSE', `该邀请发送给 ${invitation.email}，请使用该邮箱登录后接受`)
    }
    // Has to stand before `checkUsable`, which would refuse a repeated call as used. Somebody who
    // accepted but is no longer a member falls through to that refusal, so an old link doesn't
    // lead back in.
    if (invitation.acceptedBy === user.id && (await isMember(db, workspaceId, user.id))) return invitation
    checkUsable(invitation, now)
    if (!(await holdAccount(db, user.id))) throw sessionEnded()
    // Whoever has become a member in the meantime keeps their present role; the invitation is used
    // up all the same.
    await db
      .insert(workspaceMembers)
      .values({ workspaceId, userId: user.id, role: invitation.role, roleId: invitation.roleId, joinedAt: now })
      .onConflictDoNothing()
    // The two belong together: `checkUsable` goes by `acceptedBy`, while the pending list,
    // cancelling and the conflict in `invite` go by `acceptedAt`.
    await db
      .update(workspaceInvitations)
      .set({ acceptedBy: user.id, acceptedAt: now })
      .where(eq(workspaceInvitations.id, invitation.id))
    await settleNotice(db, [user.id], noticeOf(secret), now)
    const title = `${user.name ?? user.email} 已加入工作区`
    // If no inviter is recorded, the list is empty and the acceptance stands without a notice.
    const inviter = invitation.invitedBy ? [invitation.invitedBy] : []
    await notify(db, inviter, { type: 'member_joined', workspaceId, title }, now)
    return invitation
  })
}
