import { type SQL, sql } from 'drizzle-orm'
import { accountingDay, type Day } from '#domain/dates.ts'
import type { Db } from './database.ts'
import { workspaces } from './tables.ts'

/** Today, where the company of the transaction is at home. */
export async function companyDay(db: Db, now: Date): Promise<Day> {
  const [company] = await db.select({ profile: workspaces.jurisdictionProfile }).from(workspaces)
  return accountingDay(now, company?.profile.jurisdiction)
}

/** For statements: the time zone of the company's days. */
export const companyZone: SQL = sql`(select case company.jurisdiction_profile ->> 'jurisdiction'
  when 'US' then 'America/New_York' else 'Asia/Shanghai' end from workspaces company)`
