import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import type { Db } from '../database/database.ts'
import { workspaces } from '../tables.ts'

/** Under whose law the company of the transaction works. */
export async function companyJurisdiction(db: Db): Promise<JurisdictionCode> {
  const [company] = await db.select({ profile: workspaces.jurisdictionProfile }).from(workspaces)
  return company?.profile.jurisdiction ?? 'CN'
}
