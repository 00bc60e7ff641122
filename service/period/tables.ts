import { boolean, date, index, integer, pgTable, primaryKey, text, unique, uuid } from 'drizzle-orm/pg-core'
import type { PeriodStatus, PeriodType } from '#domain/period/api.ts'
import type { PeriodEndTaskId } from '#domain/period/closing.ts'
import { createdAt, instant, person, reference, workspaceId, workspaces } from '../core/tables.ts'

export const accountingPeriods = pgTable(
  'accounting_periods',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    periodType: text().$type<PeriodType>().notNull(),
    year: integer().notNull(),
    month: integer(),
    /** A month's quarter too. */
    quarter: integer(),
    startDate: date().notNull(),
    endDate: date().notNull(),
    status: text().$type<PeriodStatus>().notNull(),
    closedAt: instant(),
    closedBy: person(),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    unique('accounting_periods_once').on(table.workspaceId, table.periodType, table.startDate),
    index('accounting_periods_days').on(table.workspaceId, table.startDate, table.endDate),
  ],
)

/** Which tasks of a period a member has gone through, for those that no figure can prove. */
export const periodTaskVisits = pgTable(
  'period_task_visits',
  {
    workspaceId: workspaceId(),
    periodId: uuid().notNull(),
    task: text().$type<PeriodEndTaskId>().notNull(),
    visitedBy: person(),
    visitedAt: instant().notNull(),
    /** They have said that the period needs none. */
    isNoneNeeded: boolean().notNull().default(false),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.periodId, table.task] }),
    reference('period_task_visits_period', [table.workspaceId, table.periodId], accountingPeriods).onDelete('cascade'),
  ],
)

/** The last day before the books begin: what was there on it are the opening balances. */
export const books = pgTable('books', {
  workspaceId: uuid()
    .primaryKey()
    .references(() => workspaces.id, { onDelete: 'cascade' }),
  openingDate: date().notNull(),
  /** The day came with a set from other books, so that it stays when single balances are corrected. */
  isImported: boolean().notNull().default(false),
  updatedAt: createdAt(),
})
