import { and, eq } from 'drizzle-orm'
import type { Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { openContracts } from '../contracts/find.ts'
import type { StoredContract } from '../contracts/happenings.ts'
import { contracts } from '../contracts/tables.ts'
import { isOwed } from './read-duties.ts'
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
  const [found] = await (isHeld ? query.for('update', { of: contractObligations }) : query)
  if (!found) throw notFound('付款节点')
  return found
}
