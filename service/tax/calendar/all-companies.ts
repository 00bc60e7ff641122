import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { logAct } from '../../core/audit/audit.ts'
import { inEachCompany } from '../../core/companies/each-company.ts'
import { acrossWorkspaces, type Db } from '../../core/database/database.ts'
import { apart } from '../../core/http/serve.ts'
import { enqueue, job, returningJob } from '../../core/jobs/jobs.ts'
import type { Service } from '../../core/service.ts'
import { workspaces } from '../../core/tables.ts'
import { chooseDefaults } from './choices.ts'
import { holdFilings } from './company.ts'
import { remindLater } from './reminders.ts'
import { renewTasks } from './tasks.ts'

/** An operator waits for the end. */
const atOnce = 4

/** Answers the due days of all tasks that were added, moved or withdrawn. */
export async function renewAllTasks(service: Service, now: Date): Promise<Day[]> {
  const isMainland = sql`${workspaces.jurisdictionProfile} ->> 'jurisdiction' = 'CN'`
  const companies = await service.database.transact({}, (db) =>
    acrossWorkspaces(db, () => db.select({ id: workspaces.id }).from(workspaces).where(isMainland)),
  )
  const affected: Day[] = []
  const waiting = companies.map(({ id }) => id).values()
  const workOff = () =>
    inEachCompany(service, waiting, async (db) => {
      const company = await holdFilings(db)
      // Also for those who have never opened their calendar: phone and dashboard show the same tasks.
      await chooseDefaults(db, company, now)
      const { affected: own } = await renewTasks(db, company, now)
      if (own.length > 0) {
        const entityDescription = '按税务日历更新报税待办'
        await logAct(db, { action: 'update', entityType: 'tax_task', entityDescription, affectedRows: own.length })
      }
      affected.push(...own)
    })
  await Promise.all(Array.from({ length: atOnce }, workOff))
  return affected
}

/** When an announced day has changed. A changed rule of ours comes with a new release, and the next day's renewal. */
export const renewTasksOfAll = job<object>(
  'filing tasks of all companies',
  apart(({ service, now }) => renewAllTasks(service, now)),
)

export const dailyFilings = returningJob(
  'daily filings',
  'day',
  apart(async ({ service, now, transact }) => {
    await transact((db) => remindLater(db, now))
    await renewAllTasks(service, now)
  }),
)

export const renewAfterChange = (db: Db, now: Date) => enqueue(db, renewTasksOfAll, {}, { now, key: 'changed days' })
