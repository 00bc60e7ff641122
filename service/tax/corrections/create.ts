import { and, eq, notInArray } from 'drizzle-orm'
import { yearOf } from '#domain/dates.ts'
import { EndedTaxCorrections } from '#domain/tax/corrections/statuses.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { refuse } from '../../core/refusal.ts'
import { mainlandCompany, taxContextOf } from '../company.ts'
import { taxCorrectionTasks } from './tables.ts'
import { type Acting, readTask, saveTask } from './tasks.ts'

/** Only what has ended was filed, and only a confirmed place tells with whom. */
export async function checkYear(db: Db, year: number, now: Date): Promise<void> {
  const company = await mainlandCompany(db)
  const today = await companyDay(db, now)
  if (year >= yearOf(today)) throw refuse(422, 'FISCAL_YEAR_OPEN', `${year} 年度尚未结束，请选择已结束的年度`)
  await taxContextOf(db, company, today)
}

/** Of all who ask at once, one creates the year's task, and the others get the same. */
export async function createTask(acting: Acting, year: number): Promise<TaxCorrectionTask> {
  const { db, member, userId, now } = acting
  await checkYear(db, year, now)
  const { workspaceId } = member
  const row = { workspaceId, id: newId(now.getTime()), fiscalYear: year, createdBy: userId, createdAt: now }
  const [made] = await db.insert(taxCorrectionTasks).values(row).onConflictDoNothing().returning()
  if (made) return saveTask(acting, made, {}, 'task_created')
  const isLiving = notInArray(taxCorrectionTasks.status, [...EndedTaxCorrections])
  const [living] = await db
    .select({ id: taxCorrectionTasks.id })
    .from(taxCorrectionTasks)
    .where(and(eq(taxCorrectionTasks.fiscalYear, year), isLiving))
  // It has ended just now, so there is room for a new one.
  return living ? readTask(acting, living.id) : createTask(acting, year)
}
