import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import { isPlaceIn } from '#domain/regions/index.ts'
import type { Db } from '../database/database.ts'
import { workspaces } from '../tables.ts'

/** Under whose law the company of the transaction works. */
export async function companyJurisdiction(db: Db): Promise<JurisdictionCode> {
  const [company] = await db.select({ profile: workspaces.jurisdictionProfile }).from(workspaces)
  return company?.profile.jurisdiction ?? 'CN'
}

/** Whose policies reach a company: the code of its city or province, else of its country. */
export function placeOfPolicies({
  taxLocation,
  jurisdictionProfile: { jurisdiction },
}: Pick<typeof workspaces.$inferSelect, 'taxLocation' | 'jurisdictionProfile'>): string {
  const place = taxLocation?.policy_jurisdiction_code
  return place && isPlaceIn(place, jurisdiction) ? place : jurisdiction
}
