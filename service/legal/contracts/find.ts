import { and, eq, ne, type SQL } from 'drizzle-orm'
import type { Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { seesTerms } from '../../payroll/index.ts'
import type { StoredContract } from './happenings.ts'
import { contracts } from './tables.ts'

/** Labour contracts name wages, so they and all that belongs to them are only for whom payroll lets see those. */
export const openContracts = (member: Member): SQL | undefined =>
  seesTerms(member) ? undefined : ne(contracts.contractType, 'labor')

/** What somebody may not see is answered like what doesn't exist. */
export async function findContract(db: Db, member: Member, id: string): Promise<StoredContract> {
  const wanted = and(eq(contracts.id, existingId(id, '合同')), openContracts(member))
  const [contract] = await db.select().from(contracts).where(wanted)
  if (!contract) throw notFound('合同')
  return contract
}

/** For a change: whoever comes second waits, and finds what the first has made of it. */
export async function holdContract(db: Db, member: Member, id: string): Promise<StoredContract> {
  const wanted = and(eq(contracts.id, existingId(id, '合同')), openContracts(member))
  const [contract] = await db.select().from(contracts).where(wanted).for('update')
  if (!contract) throw notFound('合同')
  return contract
}
