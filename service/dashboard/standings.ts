/*
 * Defines the daily job that writes down two things for each company: how many vouchers wait for
 * review, and how its sales stand to the limit for small-scale taxpayers. The ids of all companies
 * are read first, across workspaces; then each company is handled with the database handle that it
 * is given.
 */
import { and, eq } from 'drizzle-orm'
import { accountingDay, addDays, monthOf } from '#domain/dates.ts'
import { logAct } from '../core/audit/audit.ts'
import { inEachCompany } from '../core/companies/each-company.ts'
import { acrossWorkspaces, type Db } from '../core/database/database.ts'
import { apart } from '../core/http/serve.ts'
import { returningJob } from '../core/jobs/jobs.ts'
import { laterThan } from '../core/later-than.ts'
import { workspaces } from '../core/tables.ts'
import { companyOf, salesStanding } from './revenue-status.ts'
import { keepBacklog } from './review-backlog.ts'

/** The company's record says how near it is to the limit of small-scale taxpayers. */
async function keepThresholdStatus(db: Db, workspaceId: string, now: Date): Promise<void> {
  const company = await companyOf(db)
  const standing = await salesStanding(db, company, accountingDay(now))
  const before = company.annualRevenueThresholdStatus
  // Nothing is written or logged for a company that the limit doesn't concern, or while the status
  // stays the same.
  if (!standing || standing.status === before) return
  const [changed] = await db
    .update(workspaces)
    .set({ annualRevenueThresholdStatus: standing.status, updatedAt: laterThan(company.updatedAt, now) })
    // Somebody may have registered it as a general one meanwhile.
    .where(and(eq(workspaces.id, workspaceId), eq(workspaces.taxpayerType, 'small_scale')))
    .returning({ id: workspaces.id })
  // No row comes back if the taxpayer type has changed since the company was read; then there is
  // no change to log.
  if (!changed) return
  await logAct(db, {
    action: 'update',
    entityType: 'workspace',
    entityId: workspaceId,
    entityDescription: '更新销售额监控状态',
    oldValues: { annual_revenue_threshold_status: before },
    newValues: { annual_revenue_threshold_status: standing.status },
  })
}

/** Begins with a day, and keeps how the one before has ended. */
export const dailyStandings = returningJob(
  'daily standings',
  'day',
  apart(async ({ service, now, transact }) => {
    const companies = await transact((db) =>
      acrossWorkspaces(db, () => db.select({ id: workspaces.id }).from(workspaces)),
    )
    // On 1 March this is February, whose count is thereby written for the last time. On 2 March it
    // is March, whose row is overwritten daily until 1 April.
    const month = monthOf(addDays(accountingDay(now), -1))
    await inEachCompany(
      service,
      companies.map(({ id }) => id),
      async (db, workspaceId) => {
        await keepBacklog(db, workspaceId, month)
        await keepThresholdStatus(db, workspaceId, now)
      },
    )
  }),
)
