import { and, eq, ne, type SQL, sql } from 'drizzle-orm'
import { contractReaders } from '#domain/legal/readers.ts'
import { can, type Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { fileHolder } from '../../core/files/files.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { seesTerms } from '../../payroll/index.ts'
import type { StoredContract } from './happenings.ts'
import { contractAttachments, contracts, contractVersions } from './tables.ts'

export const mayReadContracts = (member: Member): boolean => contractReaders.some((code) => can(member, code))

/** Labour contracts name wages, so they and all that belongs to them are only for whom payroll lets see those. */
export const openContracts = (member: Member): SQL | undefined =>
  seesTerms(member) ? undefined : ne(contracts.contractType, 'labor')

const wantedBy = (member: Member, id: string) => and(eq(contracts.id, existingId(id, '合同')), openContracts(member))

/** What somebody may not see is answered like what doesn't exist. */
export async function findContract(db: Db, member: Member, id: string): Promise<StoredContract> {
  const [contract] = await db.select().from(contracts).where(wantedBy(member, id))
  if (!contract) throw notFound('合同')
  return contract
}

/** For a change: whoever comes second waits, and finds what the first has made of it. */
export async function holdContract(db: Db, member: Member, id: string): Promise<StoredContract> {
  const [contract] = await db.select().from(contracts).where(wantedBy(member, id)).for('update')
  if (!contract) throw notFound('合同')
  return contract
}

/** The files of a contract, of all its versions too. Deleted, one stays in the history by its name. */
export const contractFiles = fileHolder(
  'contract',
  async ({ db, member, recordId }) => {
    const isOpen = and(sql`${contracts.id}::text = ${recordId}`, openContracts(member))
    return mayReadContracts(member) && (await db.$count(contracts, isOpen)) > 0
  },
  {
    release: async ({ db, recordId, address }) => {
      const isOriginal = and(eq(contracts.id, recordId), eq(contracts.fileUrl, address))
      const isAttached = and(eq(contractAttachments.contractId, recordId), eq(contractAttachments.fileUrl, address))
      if ((await db.$count(contracts, isOriginal)) + (await db.$count(contractAttachments, isAttached)) > 0)
        return false
      const inHistory = and(eq(contractVersions.contractId, recordId), eq(contractVersions.fileUrl, address))
      await db.update(contractVersions).set({ fileUrl: null }).where(inHistory)
      return true
    },
  },
)
