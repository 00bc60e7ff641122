/*
 * Links two companies that know each other as related parties. One invites and hands over a token;
 * the other accepts it, which marks the inviter's row as used and adds a row with the same id in
 * its own workspace. That shared id is what both later name when they submit balances. Each side
 * keeps its own idea of which party the other is, and makeParty keeps that the same across its
 * links with one company.
 */
import { and, desc, eq, gt, isNotNull, isNull, sql } from 'drizzle-orm'
import type { relatedPartiesApi } from '#domain/tax/related-parties/api.ts'
import { recordAct } from '../../core/audit/audit.ts'
import { type Db, within } from '../../core/database/database.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { isId, newId } from '../../core/ids.ts'
import { type Refusal, refuse } from '../../core/refusal.ts'
import { hashOf, newSecret } from '../../core/secrets.ts'
import { companyAbroad } from './company.ts'
import { activeParty } from './parties.ts'
import { partyLinks, relatedParties } from './tables.ts'

/**
 * The days say how long the invitation stays open.
 */
interface Inviting {
  workspaceId: string
  userId: string
  partyId: string
  days: number
}

/** Invites whoever is behind a related party. A second invitation takes the place of one that still waits. */
export async function inviteParty(db: Db, { workspaceId, userId, partyId, days }: Inviting, now: Date) {
  await companyAbroad(db)
  const party = await activeParty(db, partyId)
  // Only the hash is stored, so the token returned below can't be shown again; whoever loses it
  // needs a new invitation.
  const secret = newSecret()
  const expiresAt = new Date(now.getTime() + days * 86_400_000)
  const values = { tokenHash: hashOf(secret), expiresAt, createdBy: userId, createdAt: now }
  // The conflict covers only rows without a counterpart. A waiting invitation keeps its id but
  // gets a new hash and expiry, so its old token stops working; an accepted link isn't touched,
  // and the party can be invited anew.
  await db
    .insert(partyLinks)
    .values({ ...values, workspaceId, id: newId(now.getTime()), partyId })
    .onConflictDoUpdate({
      target: [partyLinks.workspaceId, partyLinks.partyId],
      targetWhere: sql`counterpart_id is null`,
      set: values,
    })
  // Names the company too: its row is out of sight for the one that accepts.
  return { party, invite_token: `${workspaceId}.${secret}`, expires_at: expiresAt.toISOString() }
}

/** Makes the link known in both companies, and neither's records in the other. */
export async function acceptInvitation(call: CallOf<typeof relatedPartiesApi.accept>): Promise<{ link_id: string }> {
  const { db, member, user, params, body, now, record } = call
  const { workspaceId } = member
  await companyAbroad(db)
  // A token without a dot leaves the secret empty and is refused as invalid, before anything is
  // read in another workspace.
  const [inviterId = '', secret = ''] = params.token.trim().split('.')
  if (!isId(inviterId) || !secret) throw invalid()
  if (inviterId === workspaceId) {
    throw refuse(409, 'LINK_INVITATION_OWN', '这是本工作区生成的邀请，请交给对方工作区的管理员接受')
  }
  // Runs as the inviter, whose row is out of sight here. The id is carried back for this company's
  // own row.
  const id = await within(db, inviterId, async () => {
    const link = await useInvitation(db, secret, workspaceId, now)
    await noteForInviter(call, inviterId, link)
    return link.id
  })
  const party = body.related_party_id ? await activeParty(db, body.related_party_id) : undefined
  if (party) await makeParty(db, party.id, inviterId)
  // Without a party named or known from an earlier link, partyId stays empty until the first
  // balance statement names it.
  await db.insert(partyLinks).values({
    workspaceId,
    id,
    partyId: party?.id ?? (await knownParty(db, inviterId)),
    counterpartId: inviterId,
    linkedAt: now,
    createdBy: user.id,
    createdAt: now,
  })
  record({ action: 'accept_invitation', entityType: 'party_link', entityId: id, entityDescription: party?.legalName })
  return { link_id: id }
}

/** Who another company is here, from an earlier link with it. */
async function knownParty(db: Db, counterpartId: string): Promise<string | null | undefined> {
  const [earlier] = await db
    .select({ partyId: partyLinks.partyId })
    .from(partyLinks)
    .where(and(eq(partyLinks.counterpartId, counterpartId), isNotNull(partyLinks.partyId)))
    .orderBy(desc(partyLinks.linkedAt), desc(partyLinks.id))
    .limit(1)
  return earlier?.partyId
}

/** Says which party another company is, also when it was taken for a different one so far. */
export async function makeParty(db: Db, partyId: string, counterpartId: string): Promise<void> {
  // Only the newest accepted link counts. If a party was linked with A and later with B, B passes
  // and A is refused.
  const [newest] = await db
    .select({ counterpartId: partyLinks.counterpartId })
    .from(partyLinks)
    .where(and(eq(partyLinks.partyId, partyId), isNotNull(partyLinks.linkedAt)))
    .orderBy(desc(partyLinks.linkedAt), desc(partyLinks.id))
    .limit(1)
  if (newest && newest.counterpartId !== counterpartId)
    throw refuse(409, 'RELATED_PARTY_LINKED', '该关联方已与另一家公司互认，请选择其他关联方')
  // Changes all links with that company, older ones included, so that knownParty and nameParty
  // find the same party whichever link they read.
  await db.update(partyLinks).set({ partyId }).where(eq(partyLinks.counterpartId, counterpartId))
}

interface UsedLink {
  id: string
  partyId: string | null
}

async function useInvitation(db: Db, secret: string, counterpartId: string, now: Date): Promise<UsedLink> {
  const sent = eq(partyLinks.tokenHash, hashOf(secret))
  // Checks and claims in one statement: of two companies using a token at once, one gets the row
  // and the other finds it taken. An invitation that expires exactly now is already too late.
  const [used] = await db
    .update(partyLinks)
    .set({ counterpartId, linkedAt: now })
    .where(and(sent, isNull(partyLinks.counterpartId), gt(partyLinks.expiresAt, now)))
    .returning({ id: partyLinks.id, partyId: partyLinks.partyId })
  if (used) return used
  // Reached when nothing was claimed, to tell why. A used invitation is reported as used even if
  // it has expired since.
  const [found] = await db.select().from(partyLinks).where(sent)
  if (!found) throw invalid()
  throw found.counterpartId
    ? refuse(410, 'LINK_INVITATION_USED', '该邀请已被使用，请联系对方重新生成')
    : refuse(410, 'LINK_INVITATION_EXPIRED', '该邀请已过期，请联系对方重新生成')
}

const invalid = (): Refusal =>
  refuse(404, 'LINK_INVITATION_NOT_FOUND', '邀请令牌无效，请完整粘贴对方提供的令牌，或联系对方重新生成')

/** The inviter's log tells that the invitation was used, but not by whom: neither side sees into the other. */
async function noteForInviter(
  { db, now, origin }: CallOf<typeof relatedPartiesApi.accept>,
  workspaceId: string,
  { id, partyId }: UsedLink,
): Promise<void> {
  const [party] = partyId ? await db.select().from(relatedParties).where(eq(relatedParties.id, partyId)) : []
  const act = { action: 'accept_invitation', entityType: 'party_link', entityId: id } as const
  // Leaves out the user and the address of the one that accepts. The request id stays, shared with
  // that call.
  const nobody = { userId: undefined, workspaceId, address: '', requestId: origin.requestId }
  await recordAct(db, nobody, { ...act, entityDescription: party?.legalName }, now)
}
