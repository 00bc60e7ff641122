import { and, desc, eq, isNotNull, isNull, sql } from 'drizzle-orm'
import { type RelatedParty, relatedPartiesApi } from '#domain/tax/related-parties/api.ts'
import { NewRelatedParty } from '#domain/tax/related-parties/inputs.ts'
import type { Db } from '../../core/database/database.ts'
import { fieldsOf } from '../../core/fields.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { companyAbroad } from './company.ts'
import { partyLinks, relatedParties } from './tables.ts'

/** A party that was invited anew has several; both companies go by the newest. */
const newestLink = sql<string | null>`(select link.id from party_links link
  where link.workspace_id = related_parties.workspace_id and link.party_id = related_parties.id
    and link.linked_at is not null order by link.linked_at desc, link.id desc limit 1)`

const typedFields = fieldsOf(NewRelatedParty)

export async function listParties(db: Db): Promise<{ related_parties: RelatedParty[]; open_link_id: string | null }> {
  const rows = await db
    .select({ party: relatedParties, linkId: newestLink })
    .from(relatedParties)
    .orderBy(desc(relatedParties.createdAt), desc(relatedParties.id))
    .limit(relatedPartiesApi.list.mostRows + 1)
  const [open] = await db
    .select({ id: partyLinks.id })
    .from(partyLinks)
    .where(and(isNull(partyLinks.partyId), isNotNull(partyLinks.linkedAt)))
    .orderBy(desc(partyLinks.linkedAt), desc(partyLinks.id))
    .limit(1)
  return {
    related_parties: rows.map(({ party, linkId }) => ({
      id: party.id,
      ...typedFields.toPayload(party),
      ownership_percentage: party.ownershipPercentage && String(Number(party.ownershipPercentage)),
      status: party.status,
      link_id: linkId,
    })),
    open_link_id: open?.id ?? null,
  }
}

export async function createParty({ db, member, user, body, now, record }: CallOf<typeof relatedPartiesApi.create>) {
  await companyAbroad(db)
  const id = newId(now.getTime())
  await db.insert(relatedParties).values({
    workspaceId: member.workspaceId,
    id,
    ...typedFields.toRow(body),
    createdBy: user.id,
    createdAt: now,
  })
  record({
    action: 'create',
    entityType: 'related_party',
    entityId: id,
    entityDescription: body.legal_name,
    newValues: body,
  })
  return { id }
}

export async function activeParty(db: Db, id: string) {
  const [party] = await db
    .select()
    .from(relatedParties)
    .where(eq(relatedParties.id, existingId(id, '关联方')))
  if (!party) throw notFound('关联方')
  if (party.status === 'active') return party
  throw refuse(409, 'RELATED_PARTY_RETIRED', `关联方“${party.legalName}”已停用，请选择其他关联方`)
}
