/*
 * Finds a single payment together with its contract, either by its id or by the words somebody
 * used for it. Both ways join the payment to its contract and apply openContracts for the member
 * and isOwed, so a payment that fails either condition is answered like one that doesn't exist.
 * Neither returns an empty result: no match is thrown as a refusal, and so are several matches for
 * the same words.
 */
import { and, asc, eq, isNotNull, isNull, sql } from 'drizzle-orm'
import type { Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { contains } from '../../core/database/matching.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { openContracts } from '../contracts/find.ts'
import type { StoredContract } from '../contracts/happenings.ts'
import { contracts } from '../contracts/tables.ts'
import { isOwed } from './owed.ts'
import { contractObligations } from './tables.ts'

export interface FoundDuty {
  duty: typeof contractObligations.$inferSelect
  contract: StoredContract
}

/** With its contract, for whom that is open. Held, whoever comes second finds what the first has made of it. */
export async function findDuty(
  db: Db,
  member: Member,
  id: string,
  { isHeld = false }: { isHeld?: boolean } = {},
): Promise<FoundDuty> {
  const query = db
    .select({ duty: contractObligations, contract: contracts })
    .from(contractObligations)
    .innerJoin(contracts, eq(contracts.id, contractObligations.contractId))
    .where(and(eq(contractObligations.id, existingId(id, '付款节点')), openContracts(member), isOwed))
  // Locks the payment's row only, not the joined contract. The lock ends with the transaction, so
  // a caller who sets isHeld has to pass a db that is inside one.
  const [found] = await (isHeld ? query.for('update', { of: contractObligations }) : query)
  if (!found) throw notFound('付款节点')
  return found
}

const mostNamed = 5

/** The one payment that somebody means by "仓库租赁合同的押金": of those that nobody has decided on, or of the others. */
export async function findDutyNamed(
  db: Db,
  member: Member,
  words: string,
  { isDecided }: { isDecided: boolean },
): Promise<FoundDuty> {
  // concat_ws skips nulls, so a contract without a number can still be found by its other fields.
  const known = sql`concat_ws(' ', ${contracts.title}, ${contracts.contractNumber}, ${contracts.partyB}, ${contractObligations.title})`
  // “仓库租赁合同的押金” splits at 的 into 仓库租赁合同 and 押金. Each part has to match, but one may match the
  // contract's title and the other the payment's.
  const parts = words.split(/[的\s、，,“”"]+/).filter(Boolean)
  const found = await db
    .select({ duty: contractObligations, contract: contracts })
    .from(contractObligations)
    .innerJoin(contracts, eq(contracts.id, contractObligations.contractId))
    .where(
      and(
        ...parts.map((part) => contains(known, part)),
        (isDecided ? isNotNull : isNull)(contractObligations.resolution),
        openContracts(member),
        isOwed,
      ),
    )
    .orderBy(asc(contractObligations.dueDate), asc(contractObligations.id))
    .limit(mostNamed + 1)
  const [only, another] = found
  if (!only) throw refuse(422, 'OBLIGATION_NOT_FOUND', `没有找到付款节点“${words}”，请说明合同名称和节点名称`)
  if (!another) return only
  const names = found.slice(0, mostNamed).map(({ duty, contract }) => `${contract.title} ${duty.title}`)
  // The query asks for six rows at most, and a sixth only tells that 等 has to follow the five
  // names.
  const more = found.length > mostNamed ? '等' : ''
  throw refuse(
    422,
    'OBLIGATION_AMBIGUOUS',
    `有多个付款节点符合，请说明是哪一个：${names.join('、')}${more}`.slice(0, 200),
  )
}
