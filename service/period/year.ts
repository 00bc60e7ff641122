import { and, eq, gte, not, sql } from 'drizzle-orm'
import { accountingDay, type Day } from '#domain/dates.ts'
import type { PeriodStatus } from '#domain/period/api.ts'
import { type NewPeriod, periodsOfYear } from '#domain/period/periods.ts'
import { companyDay } from '../core/company-day.ts'
import { acrossWorkspaces, type Db } from '../core/database.ts'
import { newId } from '../core/ids.ts'
import type { Service } from '../core/serve.ts'
import { workspaces } from '../core/tables.ts'
import { accountingPeriods } from './tables.ts'

type WantedPeriod = Omit<NewPeriod, 'status'> & { status: PeriodStatus }

/** Adds the periods that aren't there yet and answers with them. */
export const addPeriods = (db: Db, workspaceId: string, wanted: WantedPeriod[], now: Date) =>
  db
    .insert(accountingPeriods)
    .values(
      wanted.map((period) => ({
        workspaceId,
        id: newId(now.getTime()),
        periodType: period.period_type,
        year: period.year,
        month: period.month,
        quarter: period.quarter,
        startDate: period.start_date,
        endDate: period.end_date,
        status: period.status,
        createdAt: now,
        updatedAt: now,
      })),
    )
    .onConflictDoNothing()
    .returning()

/** The periods of the year in which the day lies. */
export const openYear = (db: Db, workspaceId: string, taxpayerType: string | null, day: Day, now: Date) =>
  addPeriods(db, workspaceId, periodsOfYear(Number(day.slice(0, 4)), taxpayerType, day), now)

/** A year opens by itself when it has come; one that was only mistyped doesn't. */
export async function openDueYear(db: Db, day: Day, now: Date): Promise<boolean> {
  const [company] = await db.select().from(workspaces)
  const today = accountingDay(now, company?.jurisdictionProfile.jurisdiction)
  if (!company || day.slice(0, 4) !== today.slice(0, 4)) return false
  await openYear(db, company.id, company.taxpayerType, today, now)
  return true
}

/** For all companies at once, so that the new year's periods stand there before anybody looks for them. */
export async function openDueYears({ service: { database }, now }: { service: Service; now: Date }): Promise<void> {
  const year = (jurisdiction?: string) => Number(accountingDay(now, jurisdiction).slice(0, 4))
  const isThere = sql`exists (select from ${accountingPeriods} where ${accountingPeriods.workspaceId} = ${workspaces.id}
    and ${accountingPeriods.year} = case ${workspaces.jurisdictionProfile} ->> 'jurisdiction'
      when 'US' then ${year('US')}::int else ${year()}::int end)`
  const waiting = await database.transact({}, (db) =>
    acrossWorkspaces(db, () => db.select({ id: workspaces.id }).from(workspaces).where(not(isThere))),
  )
  for (const { id } of waiting) {
    await database.transact({ workspaceId: id }, async (db) => openDueYear(db, await companyDay(db, now), now))
  }
}

/** A company that closed by the quarter turns to months from this year on; those of a closed quarter are closed too. */
export async function openMonths(db: Db, workspaceId: string, day: Day, now: Date): Promise<void> {
  const quarters = await db
    .select()
    .from(accountingPeriods)
    .where(and(eq(accountingPeriods.periodType, 'quarter'), gte(accountingPeriods.year, Number(day.slice(0, 4)))))
  const months = quarters.flatMap(({ year, quarter, status }) =>
    periodsOfYear(year, 'general', day)
      .filter((period) => period.period_type === 'month' && period.quarter === quarter)
      .map((month) => (status === 'closed' || status === 'locked' ? { ...month, status } : month)),
  )
  if (months.length > 0) await addPeriods(db, workspaceId, months, now)
}
