/*
 * Works out how the amounts of documents are spread over the payments they prove. One query sums
 * what is allocated, one names the payments behind it, and one cuts links back where more is
 * allocated than the document now says. All three count links by the same condition, so they agree
 * on which ones matter. The totals come first: sharesOf needs them as a lookup to tell which
 * documents are overdrawn.
 */
import { and, asc, desc, eq, getTableColumns, inArray, ne, sql } from 'drizzle-orm'
import { groupBy } from '#domain/groups.ts'
import { addressOfContract } from '#domain/legal/address.ts'
import type { EvidenceType } from '#domain/legal/contracts/obligations.ts'
import { AmountEvidenceTypes } from '#domain/legal/duties/duty.ts'
import type { EvidenceCandidate } from '#domain/legal/duties/evidence.ts'
import { notBelowZero, smaller } from '#domain/money.ts'
import type { Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { plannedAnew } from '../../core/database/query-plans.ts'
import { openContracts } from '../contracts/find.ts'
import { contracts } from '../contracts/tables.ts'
import { type Evidence, type EvidenceKey, keyOf } from './documents.ts'
import { isOwed } from './owed.ts'
import { contractObligations, contractEvidenceLinks as links } from './tables.ts'

interface Taken {
  amount: bigint
  /** A voucher with lines in several currencies proves payments in one of them. */
  isInOtherCurrency: boolean
}

/** Of a payment that a contract ended early no longer owes, the document is free again. */
const counts = and(eq(links.status, 'confirmed'), isOwed)

/** What all contracts together take of each document. */
export async function takenOf(
  db: Db,
  keys: readonly EvidenceKey[],
  currency: string,
  { but }: { but?: string } = {},
): Promise<(key: EvidenceKey) => Taken> {
  // Types and ids are matched separately, so a pair nobody asked for may come back; it does no
  // harm, as results are looked up by both. Without `but`, the id is compared with null, and `is
  // distinct from` then holds for every link, where `<>` would leave none.
  const { rows } = await db.execute<{ type: EvidenceType; id: string; amount: string; is_other: boolean }>(sql`
    select ${plannedAnew} evidence_type as type, evidence_id as id, coalesce(sum(allocated_amount), 0)::text as amount,
      bool_or(${links.currency} <> ${currency}) as is_other
    from ${links} join ${contractObligations} on ${contractObligations.id} = ${links.obligationId}
      join ${contracts} on ${contracts.id} = ${contractObligations.contractId}
    where ${counts} and evidence_type = any(${sql.param([...new Set(keys.map(({ type }) => type))])}::text[])
      and evidence_id = any(${sql.param(keys.map(({ id }) => id))}::uuid[])
      and ${links.id} is distinct from ${but ?? null}::uuid
    group by 1, 2`)
  // The sum travels as text and becomes a bigint, so large totals keep every cent.
  const taken = new Map(
    rows.map((row) => [keyOf(row), { amount: BigInt(row.amount), isInOtherCurrency: row.is_other }]),
  )
  // A document without counted links has no row: nothing is taken of it.
  return (key) => taken.get(keyOf(key)) ?? { amount: 0n, isInOtherCurrency: false }
}

type Use = NonNullable<EvidenceCandidate['usedFor']>[number]

/** Which payments of other contracts take of each document. What somebody may not see isn't named. */
export async function usesElsewhere(
  db: Db,
  member: Member,
  contractId: string,
  evidenceIds: readonly string[],
): Promise<Map<string, Use[]>> {
  if (evidenceIds.length === 0) return new Map()
  const rows = await db
    .select({
      id: links.evidenceId,
      payment: contractObligations.title,
      contract: contracts.title,
      contractId: contracts.id,
      obligationId: contractObligations.id,
      isOpen: sql<boolean>`${openContracts(member) ?? sql`true`}`,
    })
    .from(links)
    .innerJoin(contractObligations, eq(contractObligations.id, links.obligationId))
    .innerJoin(contracts, eq(contracts.id, contractObligations.contractId))
    .where(
      and(
        counts,
        ne(contracts.id, contractId),
        inArray(links.evidenceType, AmountEvidenceTypes),
        inArray(links.evidenceId, evidenceIds),
      ),
    )
    .orderBy(desc(links.allocatedAmount), asc(links.id))
  // Whether a contract is open to the member is selected, not filtered on, so a hidden payment
  // still shows up as a use, but without its name or address.
  return new Map(
    [...groupBy(rows, ({ id }) => id)].map(([id, uses]) => [
      id,
      uses.map((use) =>
        use.isOpen
          ? { name: `${use.contract} ${use.payment}`, url: addressOfContract(use.contractId, use.obligationId) }
          : { name: '其他合同', url: null },
      ),
    ]),
  )
}

type Link = typeof links.$inferSelect

const documentOf = ({ evidenceType: type, evidenceId: id }: Link) => keyOf({ type, id })

/**
 * What each link still gives: a document that says less than when it was linked, such as an edited voucher, serves its
 * earlier links first.
 */
export async function sharesOf(
  db: Db,
  evidence: ReadonlyMap<string, Evidence>,
  taken: (key: EvidenceKey) => Taken,
): Promise<(link: Link) => bigint | null> {
  // A document without an amount can't be overdrawn, nor is one that is taken exactly in full.
  const overdrawn = [...evidence.values()].filter((one) => one.amount !== null && taken(one).amount > one.amount)
  // With nothing overdrawn, the stored amounts stand and no links need to be read.
  if (overdrawn.length === 0) return ({ allocatedAmount }) => allocatedAmount
  const ids = overdrawn.map(({ id }) => id)
  const areTheirs = and(inArray(links.evidenceType, AmountEvidenceTypes), inArray(links.evidenceId, ids))
  const rows = await db
    .select(getTableColumns(links))
    .from(links)
    .innerJoin(contractObligations, eq(contractObligations.id, links.obligationId))
    .innerJoin(contracts, eq(contracts.id, contractObligations.contractId))
    .where(and(counts, areTheirs))
    .orderBy(asc(links.createdAt), asc(links.id))
  const left = new Map(overdrawn.map((one) => [keyOf(one), one.amount ?? 0n]))
  const shares = new Map<string, bigint>()
  // For a document edited down to 100 with links of 80 and 50, the older link gets 80 and leaves
  // 20, the newer gets 20 and leaves 0, and a third would get 0.
  for (const link of rows) {
    const free = left.get(documentOf(link))
    // Type and id are matched apart, so a link to another type of document with the same id can
    // turn up; it isn't limited here.
    if (free === undefined) continue
    const share = smaller(free, link.allocatedAmount ?? 0n)
    shares.set(link.id, share)
    left.set(documentOf(link), notBelowZero(free - share))
  }
  // Links that weren't walked through, such as revoked ones, keep the amount they were stored
  // with.
  return ({ id, allocatedAmount }) => shares.get(id) ?? allocatedAmount
}
