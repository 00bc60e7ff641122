/*
 * Lists, adds, changes and retires the related parties of a company. The three writes first await
 * companyAbroad, and each puts its entry in the audit log through the same db that it writes with.
 * Change and retirement read the row through activeParty, which locks it, so the values they check
 * and log are the ones they overwrite. What people type goes to columns and back through
 * typedFields, with partyAsTyped tidying the share on the way out.
 */
import { and, desc, eq, isNotNull, isNull, sql } from 'drizzle-orm'
import type { z } from 'zod'
import type { AuditAction } from '#domain/audit/labels.ts'
import { type RelatedParty, relatedPartiesApi } from '#domain/tax/related-parties/api.ts'
import { NewRelatedParty } from '#domain/tax/related-parties/inputs.ts'
import { type Act, changedValues, logAct, statusChange } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fieldsOf } from '../../core/fields.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { companyAbroad, type Writer } from './company.ts'
import { partyLinks, relatedParties } from './tables.ts'

/** A party that was invited anew has several; both companies go by the newest. */
const newestLink = sql<string | null>`(select link.id from party_links link
  where link.workspace_id = related_parties.workspace_id and link.party_id = related_parties.id
    and link.linked_at is not null order by link.linked_at desc, link.id desc limit 1)`

type NewParty = z.output<typeof NewRelatedParty>
type PartyRow = typeof relatedParties.$inferSelect
const typedFields = fieldsOf(NewRelatedParty)

/** A share of 25 is kept as 25.0000. */
export const partyAsTyped = (party: PartyRow) => ({
  ...typedFields.toPayload(party),
  ownership_percentage: party.ownershipPercentage && String(Number(party.ownershipPercentage)),
})

export async function listParties(db: Db): Promise<{ related_parties: RelatedParty[]; open_link_id: string | null }> {
  // Up to mostRows + 1 rows come back, one beyond the limit, so that a list that was cut off
  // differs from one that just fits.
  const rows = await db
    .select({ party: relatedParties, linkId: newestLink })
    .from(relatedParties)
    .orderBy(desc(relatedParties.createdAt), desc(relatedParties.id))
    .limit(relatedPartiesApi.list.mostRows + 1)
  // A link that was accepted without saying which party it belongs to has linkedAt but no partyId.
  // The newest such link is offered, and it drops out of this query as soon as a party is set on
  // it.
  const [open] = await db
    .select({ id: partyLinks.id })
    .from(partyLinks)
    .where(and(isNull(partyLinks.partyId), isNotNull(partyLinks.linkedAt)))
    .orderBy(desc(partyLinks.linkedAt), desc(partyLinks.id))
    .limit(1)
  return {
    related_parties: rows.map(({ party, linkId }) => ({
      id: party.id,
      ...partyAsTyped(party),
      status: party.status,
      link_id: linkId,
    })),
    open_link_id: open?.id ?? null,
  }
}

/**
 * The description is the name on the row passed in. A change passes the row after the update, so a
 * renamed party is logged under its new name.
 */
const logParty = (db: Db, action: AuditAction, { id, legalName }: PartyRow, values: Partial<Act> = {}) =>
  logAct(db, { action, entityType: 'related_party', entityId: id, entityDescription: legalName, ...values })

export async function createParty({ db, member, user, now }: Writer, body: NewParty): Promise<{ id: string }> {
  await companyAbroad(db)
  const [party] = await db
    .insert(relatedParties)
    .values({
      workspaceId: member.workspaceId,
      id: newId(now.getTime()),
      ...typedFields.toRow(body),
      createdBy: user.id,
      createdAt: now,
    })
    .returning()
  if (!party) throw new Error('the new party is not visible')
  await logParty(db, 'create', party, { newValues: body })
  return { id: party.id }
}

export async function changeParty(db: Db, id: string, changes: Partial<NewParty>): Promise<void> {
  await companyAbroad(db)
  const before = await activeParty(db, id)
  const [after] = await db
    .update(relatedParties)
    .set(typedFields.toRow(changes))
    .where(eq(relatedParties.id, before.id))
    .returning()
  // Both sides go through partyAsTyped, so a share is compared and logged as 25, not as the
  // 25.0000 of the column.
  if (after) await logParty(db, 'update', after, changedValues(partyAsTyped(before), partyAsTyped(after)))
}

/** What was booked with it stays; nothing new can be. */
export async function retireParty(db: Db, id: string): Promise<void> {
  await companyAbroad(db)
  // A party retired before is refused here with 409, so the log below can name 'active' as the old
  // status without looking.
  const party = await activeParty(db, id)
  await db.update(relatedParties).set({ status: 'retired' }).where(eq(relatedParties.id, party.id))
  await logParty(db, 'retire', party, statusChange('active', 'retired'))
}

/** Held, so that nobody retires it while something is being written about it. */
export async function activeParty(db: Db, id: string): Promise<PartyRow> {
  // The row lock lasts until the transaction of db ends, so the caller has to do its writing in
  // that same transaction.
  const [party] = await db
    .select()
    .from(relatedParties)
    .where(eq(relatedParties.id, existingId(id, '关联方')))
    .for('update')
  if (!party) throw notFound('关联方')
  if (party.status === 'active') return party
  throw refuse(409, 'RELATED_PARTY_RETIRED', `关联方“${party.legalName}”已停用，请选择其他关联方`)
}
