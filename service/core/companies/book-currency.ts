import type { Db } from '../database/database.ts'
import { workspaces } from '../tables.ts'

/** The currency in which the company of the transaction keeps its books. */
export async function bookCurrencyOf(db: Db): Promise<string> {
  const [company] = await db.select({ profile: workspaces.jurisdictionProfile }).from(workspaces)
  return company?.profile.functional_currency ?? 'CNY'
}
