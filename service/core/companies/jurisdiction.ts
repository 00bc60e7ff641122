import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import type { Db } from '../database/database.ts'
import { workspaces } from '../tables.ts'

/** Under whose law the company of the transaction works. */
export async function companyJurisdiction(db: Db): Promise<JurisdictionCode> {
  const [company] = await db.select({ profile: workspaces.jurisdictionProfile }).from(workspaces)
  return company?.profile.jurisdiction ?? 'CN'
}

/** Whose policies reach a company: the code of its city or province, else of its country. */
export const placeOfPolicies = ({
  taxLocation,
  jurisdictionProfile,
}: Pick<typeof workspaces.$inferSelect, 'taxLocation' | 'jurisdictionProfile'>): string =>
  taxLocation?.policy_jurisdiction_code ?? jurisdictionProfile.jurisdiction
