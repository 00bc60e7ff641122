import type { Day } from '#domain/dates.ts'
import { type NewPeriod, periodsOfYear } from '#domain/period/periods.ts'
import type { Db } from '../core/database.ts'
import { newId } from '../core/ids.ts'
import { accountingPeriods } from './tables.ts'

/** Adds the periods that aren't there yet and answers with them. */
export const addPeriods = (db: Db, workspaceId: string, wanted: NewPeriod[], now: Date) =>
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
