/*
 * Builds the conditions, orders and queries for reading contracts and turns rows into payloads.
 * Conditions are SQL fragments that callers combine and pass to findContracts or countContracts,
 * which add no check of who may see what; fits and expiringContracts bring openContracts with
 * them. Whether an active contract has expired is worked out from today, in SQL by isOver and in
 * code by statusOf. The two must agree, or a filter would return rows that show another status.
 */
import { and, asc, desc, eq, type SQL, sql } from 'drizzle-orm'
import { addDays, type Day } from '#domain/dates.ts'
import type { ContractCounts } from '#domain/legal/contracts/api.ts'
import type { ContractStatus } from '#domain/legal/contracts/catalogues.ts'
import type { ContractFilter } from '#domain/legal/contracts/inputs.ts'
import type { ContractObligation, ContractProgress } from '#domain/legal/contracts/obligations.ts'
import type { BaselineReview, Contract, ContractAttachment, ContractVersion } from '#domain/legal/contracts/records.ts'
import type { Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { holdsWords } from '../../core/database/matching.ts'
import { fields } from '../../core/fields.ts'
import { openContracts } from './find.ts'
import type { StoredContract } from './happenings.ts'
import { contractAttachments, contracts, contractVersions } from './tables.ts'

/** What others keep of contracts, for a few at once. */
export interface Companions {
  /** In the order of the payment plan. */
  obligationsOf: (db: Db, contractId: string, today: Day) => Promise<ContractObligation[]>
  progressOf: (db: Db, contractIds: readonly string[], today: Day) => Promise<ReadonlyMap<string, ContractProgress>>
  baselinesOf: (db: Db, contractIds: readonly string[]) => Promise<ReadonlyMap<string, BaselineReview>>
}

/** One that renews itself goes on, whatever its end says. */
const isOver = (today: Day): SQL =>
  sql`(${contracts.status} = 'active' and not ${contracts.autoRenewal} and ${contracts.expiryDate} < ${today})`

/**
 * The last day still counts: on 2026-03-31 an end of 2026-03-31 is active and one of 2026-03-30 is
 * expired. Days are year-first strings, so comparing them as text gives date order. Without an end
 * date the stored status stays.
 */
export function statusOf({ status, autoRenewal, expiryDate }: StoredContract, today: Day): ContractStatus {
  return status === 'active' && !autoRenewal && expiryDate !== null && expiryDate < today ? 'expired' : status
}

const contractFields = fields(
  'id title contract_number contract_type party_a party_b amount currency signed_date effective_date expiry_date',
  'auto_renewal renewal_notice_days alert_days remark file_url updated_at',
)

export const toContract = (row: StoredContract, today: Day): Contract => ({
  ...contractFields.toPayload(row),
  status: statusOf(row, today),
})

type Filter = ContractFilter & { draft_id?: string | undefined }

function hasStatus(status: ContractStatus, today: Day): SQL | undefined {
  if (status === 'expired') return isOver(today)
  // Without an end date isOver can be null instead of false. "is not true" keeps such contracts
  // among the active ones, where a plain "not" would lose them.
  return and(eq(contracts.status, status), status === 'active' ? sql`${isOver(today)} is not true` : undefined)
}

/**
 * Parts left out become undefined, which and skips, so an empty filter still leaves openContracts
 * in force. An empty q or draft_id counts as left out.
 */
export const fits = (member: Member, { status, contract_type: type, q, draft_id: draft }: Filter, today: Day) =>
  and(
    openContracts(member),
    status && hasStatus(status, today),
    type && eq(contracts.contractType, type),
    draft ? eq(contracts.draftId, draft) : undefined,
    q ? holdsWords(q, [contracts.title, contracts.contractNumber, contracts.partyB], [contracts.amount]) : undefined,
  )

/** One whose end has come is over, unless it renews itself. */
export const endsBetween = (from: Day, to: Day): SQL =>
  sql`(${contracts.status} = 'active' and ${contracts.expiryDate} between ${from} and ${to})`

/**
 * Both days are included: 7 days from 2026-03-01 reach to 2026-03-08. Contracts that renew
 * themselves are found too.
 */
const endsWithin = (days: number, today: Day): SQL => endsBetween(today, addDays(today, days))

/**
 * The id settles ties in createdAt; without it, paging by offset could repeat or skip rows.
 */
export const newestFirst = [desc(contracts.createdAt), desc(contracts.id)] as const
export const endingFirst = [asc(contracts.expiryDate), asc(contracts.id)] as const

export const findContracts = (
  db: Db,
  wanted: SQL | undefined,
  { limit, offset = 0, order = newestFirst }: { limit: number; offset?: number; order?: readonly SQL[] },
) =>
  db
    .select()
    .from(contracts)
    .where(wanted)
    .orderBy(...order)
    .limit(limit)
    .offset(offset)

/**
 * Counts everything in one query, with a filter for each group. The groups overlap, so they don't
 * add up to the total: an active contract ending in 10 days is in both active and expiring, and a
 * status other than active counts only in total.
 */
export async function countContracts(db: Db, wanted: SQL | undefined, today: Day): Promise<ContractCounts> {
  const number = (of?: SQL) => sql<number>`count(*) ${of ? sql`filter (where ${of})` : sql``}`.mapWith(Number)
  const [counts] = await db
    .select({
      total: number(),
      active: number(sql`${contracts.status} = 'active' and ${isOver(today)} is not true`),
      expiring: number(endsWithin(30, today)),
      expired: number(isOver(today)),
    })
    .from(contracts)
    .where(wanted)
  // A count without grouping gives a row even when nothing matches, so the fallback mainly
  // satisfies the type.
  return counts ?? { total: 0, active: 0, expiring: 0, expired: 0 }
}

const nearest = 20

/**
 * The list is cut at nearest, but the counts are not: 35 matches give a total of 35 and 20
 * contracts. within_week narrows the same condition, so with days below 7 it equals the total.
 */
export async function expiringContracts(db: Db, member: Member, days: number, today: Day) {
  const wanted = and(openContracts(member), endsWithin(days, today))
  const rows = await db
    .select()
    .from(contracts)
    .where(wanted)
    .orderBy(...endingFirst)
    .limit(nearest)
  return {
    total: await db.$count(contracts, wanted),
    within_week: await db.$count(contracts, and(wanted, endsWithin(7, today))),
    contracts: rows.map((row) => toContract(row, today)),
  }
}

const versionFields = fields('id version_no version_type file_url file_name created_at')

/**
 * Selects by contract id alone, so whether the member may see the contract has to be settled
 * before the call. The same holds for attachmentsOf.
 */
export async function versionsOf(db: Db, contractId: string): Promise<ContractVersion[]> {
  const rows = await db
    .select()
    .from(contractVersions)
    .where(eq(contractVersions.contractId, contractId))
    .orderBy(desc(contractVersions.versionNo))
  return rows.map(versionFields.toPayload)
}

/**
 * Sorted by id so that the files keep their order from one call to the next.
 */
export async function attachmentsOf(db: Db, contractId: string): Promise<ContractAttachment[]> {
  const rows = await db
    .select()
    .from(contractAttachments)
    .where(eq(contractAttachments.contractId, contractId))
    .orderBy(asc(contractAttachments.id))
  return rows.map(({ id, fileUrl, fileName }) => ({ id, file_url: fileUrl, file_name: fileName }))
}
