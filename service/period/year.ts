import { and, eq, gte, inArray, not, sql } from 'drizzle-orm'
import { accountingDay, addDays, type Day, yearOf } from '#domain/dates.ts'
import { isShut, liesWithin, type NewPeriod, periodsOfYear } from '#domain/period/periods.ts'
import { logAct } from '../core/audit/audit.ts'
import { companyDay } from '../core/companies/company-day.ts'
import { inEachCompany } from '../core/companies/each-company.ts'
import { acrossWorkspaces, type Db } from '../core/database/database.ts'
import { fields } from '../core/fields.ts'
import { newId } from '../core/ids.ts'
import { refuse } from '../core/refusal.ts'
import type { Service } from '../core/service.ts'
import { workspaces } from '../core/tables.ts'
import { type PeriodRow, taxpayerTypeOf } from './calendar.ts'
import { holdPeriods, joinPeriods } from './hold.ts'
import { accountingPeriods, books } from './tables.ts'

const newPeriodFields = fields('period_type year month quarter start_date end_date')

/**
 * Adds the periods that aren't there yet and answers with them. The smallest period decides whether books are open, so
 * those within a closed one are closed too. The caller holds the periods.
 */
async function addPeriods(db: Db, workspaceId: string, wanted: NewPeriod[], now: Date) {
  if (wanted.length === 0) return []
  const years = wanted.map(({ year }) => year)
  const there = await db
    .select()
    .from(accountingPeriods)
    .where(inArray(accountingPeriods.year, years))
    .orderBy(sql`${accountingPeriods.endDate} - ${accountingPeriods.startDate}`)
  const standingOf = ({ start_date, end_date, status }: NewPeriod) => {
    const around = there.find((period) => liesWithin({ startDate: start_date, endDate: end_date }, period))
    return around && isShut(around)
      ? { status: around.status, closedAt: around.closedAt, closedBy: around.closedBy }
      : { status }
  }
  return db
    .insert(accountingPeriods)
    .values(
      wanted.map((period) => ({
        workspaceId,
        id: newId(now.getTime()),
        ...newPeriodFields.toRow(period),
        ...standingOf(period),
        createdAt: now,
        updatedAt: now,
      })),
    )
    .onConflictDoNothing()
    .returning()
}

/** Where they aren't part of something larger, such as the founding of a company. */
async function addLogged(...wanted: Parameters<typeof addPeriods>) {
  const created = await addPeriods(...wanted)
  if (created.length > 0) {
    const entityDescription = `${[...new Set(created.map(({ year }) => year))].join('、')} 年度会计期间`
    await logAct(wanted[0], { action: 'create', entityType: 'period', entityDescription, affectedRows: created.length })
  }
  return created
}

/** All that whole years have, by the way in which the company closes its books today. */
export async function foundYears(db: Db, workspaceId: string, years: number[], now: Date) {
  await holdPeriods(db)
  const taxpayerType = await taxpayerTypeOf(db)
  const today = await companyDay(db, now)
  const wanted = years.flatMap((year) => periodsOfYear(year, taxpayerType, today))
  return addLogged(db, workspaceId, wanted, now)
}

/** The periods of the year in which the day lies. */
export const openYear = (db: Db, workspaceId: string, taxpayerType: string | null, day: Day, now: Date) =>
  addPeriods(db, workspaceId, periodsOfYear(yearOf(day), taxpayerType, day), now)

/** A year opens by itself when it has come; one that was only mistyped doesn't. */
export async function openDueYear(db: Db, day: Day, now: Date): Promise<boolean> {
  const [company] = await db.select().from(workspaces)
  const today = accountingDay(now, company?.jurisdictionProfile.jurisdiction)
  if (!company || day.slice(0, 4) !== today.slice(0, 4)) return false
  await addLogged(db, company.id, periodsOfYear(yearOf(today), company.taxpayerType, today), now)
  return true
}

/** For what is booked before its year has come, such as December's wages that are paid in January. Before any row. */
export async function openYearAhead(db: Db, workspaceId: string, days: readonly Day[], now: Date): Promise<void> {
  const thisYear = yearOf(await companyDay(db, now))
  for (const year of new Set(days.map(yearOf).filter((wanted) => wanted > thisYear))) {
    if ((await db.$count(accountingPeriods, eq(accountingPeriods.year, year))) > 0) continue
    await foundYears(db, workspaceId, [year], now)
  }
}

/** For all companies at once, so that the new year's periods stand there before anybody looks for them. */
export async function openDueYears({ service, now }: { service: Service; now: Date }): Promise<void> {
  const year = (jurisdiction?: string) => Number(accountingDay(now, jurisdiction).slice(0, 4))
  const isThere = sql`exists (select from ${accountingPeriods} where ${accountingPeriods.workspaceId} = ${workspaces.id}
    and ${accountingPeriods.year} = case ${workspaces.jurisdictionProfile} ->> 'jurisdiction'
      when 'US' then ${year('US')}::int else ${year()}::int end)`
  const waiting = await service.database.transact({}, (db) =>
    acrossWorkspaces(db, () => db.select({ id: workspaces.id }).from(workspaces).where(not(isThere))),
  )
  const companies = waiting.map(({ id }) => id)
  await inEachCompany(service, companies, async (db) => {
    await holdPeriods(db)
    await openDueYear(db, await companyDay(db, now), now)
  })
}

/** A company that closed by the quarter turns to months from this year on. */
export async function openMonths(db: Db, workspaceId: string, day: Day, now: Date): Promise<void> {
  const quarters = await db
    .select()
    .from(accountingPeriods)
    .where(and(eq(accountingPeriods.periodType, 'quarter'), gte(accountingPeriods.year, yearOf(day))))
  const months = quarters.flatMap(({ year, quarter }) =>
    periodsOfYear(year, 'general', day).filter(
      (period) => period.period_type === 'month' && period.quarter === quarter,
    ),
  )
  await addLogged(db, workspaceId, months, now)
}

/**
 * Keeps others from what is done once a year, until the transaction ends. Whoever goes on to lock the year has called
 * `holdPeriods` before.
 */
export async function holdYear(db: Db, year: number): Promise<PeriodRow> {
  await joinPeriods(db)
  const [row] = await db
    .select()
    .from(accountingPeriods)
    .where(and(eq(accountingPeriods.periodType, 'year'), eq(accountingPeriods.year, year)))
    .for('update')
  if (row) return row
  const [begun] = await db.select().from(books)
  if (begun && year <= yearOf(begun.openingDate)) {
    throw refuse(409, 'YEAR_BEFORE_BOOKS', `账簿从 ${addDays(begun.openingDate, 1)} 开始，没有 ${year} 年度可以结转`)
  }
  throw refuse(
    409,
    'PERIOD_NOT_INITIALIZED',
    `${year} 年的会计期间尚未初始化，请先到“工作区设置 → 会计设置”初始化该年度`,
  )
}

/** For good: nothing opens a locked period again. The caller holds the periods. */
export const lockYear = (db: Db, year: number, userId: string, now: Date) =>
  db
    .update(accountingPeriods)
    .set({
      status: 'locked',
      closedAt: sql`coalesce(${accountingPeriods.closedAt}, ${now.toISOString()})`,
      closedBy: sql`coalesce(${accountingPeriods.closedBy}, ${userId})`,
      updatedAt: now,
    })
    .where(eq(accountingPeriods.year, year))
