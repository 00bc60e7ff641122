import { boolean, date, index, integer, pgTable, primaryKey, text, unique, uuid } from 'drizzle-orm/pg-core'
import type { CalendarSource } from '#domain/tax/calendar/admin-api.ts'
import type { ReminderChannel, TaskStatus, UserCustomTask } from '#domain/tax/calendar/api.ts'
import type { FilingKey, TaxCalendarEventKey } from '#domain/tax/filings.ts'
import { createdAt, instant, person, users, workspaceId } from '../../core/tables.ts'

/** As the authority announces them, the same for every company. */
export const taxCalendarPeriods = pgTable(
  'tax_calendar_periods',
  {
    id: uuid().primaryKey(),
    year: integer().notNull(),
    month: integer().notNull(),
    dueDate: date().notNull(),
    /** The quarter before is due on that day too. */
    isQuarterly: boolean().notNull().default(false),
    note: text(),
    source: text().$type<CalendarSource>().notNull(),
  },
  (table) => [unique('tax_calendar_periods_month').on(table.year, table.month)],
)

export const taxCalendarEvents = pgTable(
  'tax_calendar_events',
  {
    id: uuid().primaryKey(),
    year: integer().notNull(),
    eventKey: text().$type<TaxCalendarEventKey>().notNull(),
    displayName: text().notNull(),
    startDate: date().notNull(),
    endDate: date().notNull(),
    note: text(),
    source: text().$type<CalendarSource>().notNull(),
  },
  (table) => [unique('tax_calendar_events_key').on(table.year, table.eventKey)],
)

/** Which filings a company has chosen, and how it is reminded of them. */
export const taxCalendarConfigs = pgTable(
  'tax_calendar_configs',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    ruleId: text().$type<FilingKey>().notNull(),
    enabled: boolean().notNull().default(true),
    channels: text().array().$type<ReminderChannel[]>().notNull().default(['in_app', 'email']),
    remindDays: integer().array().notNull().default([7, 3, 1]),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    unique('tax_calendar_configs_rule').on(table.workspaceId, table.ruleId),
  ],
)

export const taxCalendarTasks = pgTable(
  'tax_calendar_tasks',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    ruleId: text().$type<FilingKey>().notNull(),
    /** "2026-12", "2026-Q4" or "2026". */
    period: text().notNull(),
    dueDate: date().notNull(),
    status: text().$type<TaskStatus>().notNull().default('pending'),
    /** For which due day and how many days before it people were last reminded. */
    reminded: text(),
    doneBy: person(),
    doneAt: instant(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    unique('tax_calendar_tasks_period').on(table.workspaceId, table.ruleId, table.period),
    index('tax_calendar_tasks_due').on(table.workspaceId, table.dueDate),
    index('tax_calendar_tasks_pending').on(table.status, table.dueDate),
  ],
)

/** What a company was before it became another kind of taxpayer: its earlier periods are filed in the old way. */
export const formerTaxpayerTypes = pgTable(
  'former_taxpayer_types',
  {
    workspaceId: workspaceId(),
    /** The first month in which it no longer held, "2026-08". */
    untilMonth: text().notNull(),
    taxpayerType: text().notNull(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.untilMonth] })],
)

/** Each person's own in a company; nobody else sees them. */
export const userCustomTasks = pgTable(
  'user_custom_tasks',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    userId: uuid()
      .notNull()
      .references(() => users.id, { onDelete: 'cascade' }),
    title: text().notNull(),
    dueDate: date().notNull(),
    description: text(),
    category: text().$type<UserCustomTask['category']>().notNull(),
    priority: text().$type<UserCustomTask['priority']>().notNull(),
    status: text().$type<TaskStatus>().notNull().default('pending'),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('user_custom_tasks_due').on(table.workspaceId, table.userId, table.dueDate),
  ],
)
