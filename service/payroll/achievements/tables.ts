import { date, index, integer, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core'
import type { AchievementType, TaxTreatment } from '#domain/payroll/achievements/inputs.ts'
import { cents, createdAt, reference, workspaceId } from '../../core/tables.ts'
import { employees } from '../tables.ts'

/** What the company files for staff who are rewarded for turning technology into business. */
export const techAchievements = pgTable(
  'tech_achievements',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    employeeId: uuid().notNull(),
    achievementType: text().$type<AchievementType>().notNull(),
    achievementName: text().notNull(),
    filingDate: date().notNull(),
    valuationAmount: cents(),
    cashRewardAmount: cents(),
    /** In months. */
    deferralPeriod: integer(),
    taxTreatment: text().$type<TaxTreatment>().notNull(),
    status: text().$type<'draft' | 'filed'>().notNull().default('draft'),
    remark: text(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('tech_achievements_newest').on(table.workspaceId, table.achievementType, table.filingDate),
    reference('tech_achievements_employee', [table.workspaceId, table.employeeId], employees),
  ],
)
