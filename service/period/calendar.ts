import { asc, eq } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { PeriodStatus } from '#domain/period/api.ts'
import { periodName, seenPeriods, smallestPeriods } from '#domain/period/periods.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { existingId, notFound } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'
import { accountingPeriods } from './tables.ts'

export type PeriodRow = typeof accountingPeriods.$inferSelect

/** A future period opens by itself when its first day has come. */
const statusOn = ({ status, startDate }: PeriodRow, today: Day): PeriodStatus =>
  status === 'future' && startDate <= today ? 'open' : status

export const nameOfPeriod = (period: PeriodRow): string => periodName(period)
export const namesOf = (periods: readonly PeriodRow[]): string => periods.map(nameOfPeriod).join('、')

/** By which a company closes its books: by the month or by the quarter. */
export async function taxpayerTypeOf(db: Db): Promise<string | null> {
  const [company] = await db.select({ taxpayerType: workspaces.taxpayerType }).from(workspaces)
  return company?.taxpayerType ?? null
}

/** The company's periods as they stand today, in the order of their days, the shorter first. */
export async function readCalendar(db: Db, now: Date) {
  const [today, taxpayerType, rows] = await Promise.all([
    companyDay(db, now),
    taxpayerTypeOf(db),
    db.select().from(accountingPeriods).orderBy(asc(accountingPeriods.startDate), asc(accountingPeriods.endDate)),
  ])
  const periods = rows.map((row) => ({ ...row, status: statusOn(row, today) }))
  const seen = seenPeriods(periods, taxpayerType)
  return { today, periods, seen, smallest: smallestPeriods(seen) }
}

export type Calendar = Awaited<ReturnType<typeof readCalendar>>

export async function findPeriod(db: Db, id: string): Promise<PeriodRow> {
  const [period] = await db
    .select()
    .from(accountingPeriods)
    .where(eq(accountingPeriods.id, existingId(id, '会计期间')))
  if (!period) throw notFound('会计期间')
  return period
}
