import { type SQL, sql } from 'drizzle-orm'
import { accountingDay, type Day } from '#domain/dates.ts'
import type { Db } from '../database/database.ts'
import { companyJurisdiction } from './jurisdiction.ts'

/** Today, where the company of the transaction is at home. */
export async function companyDay(db: Db, now: Date): Promise<Day> {
  return accountingDay(now, await companyJurisdiction(db))
}

/** For queries: the time zone of the company's days. */
export const companyZone: SQL = sql`(select case company.jurisdiction_profile ->> 'jurisdiction'
  when 'US' then 'America/New_York' else 'Asia/Shanghai' end from workspaces company)`

/** Tells instants as clocks show them where the company is at home: "2026-03-31 09:05:00". */
export async function companyClock(db: Db): Promise<(instant: string) => string> {
  const { rows } = await db.execute<{ zone: string }>(sql`select ${companyZone} as zone`)
  const timeZone = rows[0]?.zone
  return (instant) => new Date(instant).toLocaleString('sv-SE', { timeZone })
}
