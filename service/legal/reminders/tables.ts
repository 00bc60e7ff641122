import { sql } from 'drizzle-orm'
import { date, index, integer, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { Day } from '#domain/dates.ts'
import type { LegalReminder } from '#domain/legal/reminders/api.ts'
import { createdAt, instant, person, reference, workspaceId } from '../../core/tables.ts'
import { contracts } from '../contracts/tables.ts'
import { contractObligations } from '../duties/tables.ts'

/** On which days people hear of a contract's end, and of its payments. */
export const contractReminders = pgTable(
  'contract_reminders',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    contractId: uuid().notNull(),
    /** Of a payment; else the reminder is of the contract's end. */
    obligationId: uuid(),
    /** Before the end. Below zero: after a contract has renewed itself. */
    daysBefore: integer(),
    remindOn: date().$type<Day>().notNull(),
    /** The day that it tells of: when that moves, it is to be sent again. */
    dueDate: date().$type<Day>().notNull(),
    status: text().$type<'pending' | 'sent'>().notNull().default('pending'),
    sentAt: instant(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('contract_reminders_days').on(table.workspaceId, table.contractId, table.daysBefore),
    uniqueIndex('contract_reminders_obligation').on(table.workspaceId, table.obligationId),
    index('contract_reminders_pending').on(table.remindOn).where(sql`status = 'pending'`),
    reference('contract_reminders_contract', [table.workspaceId, table.contractId], contracts).onDelete('cascade'),
    reference('contract_reminders_duty', [table.workspaceId, table.obligationId], contractObligations).onDelete(
      'cascade',
    ),
  ],
)

export type ReminderSource = 'contract' | 'demand_letter'

/** Dated things to do that follow from contracts and letters. */
export const legalReminders = pgTable(
  'legal_reminders',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    sourceType: text().$type<ReminderSource>().notNull(),
    sourceId: uuid().notNull(),
    /** Which of the source's deadlines it is. */
    kind: text().notNull(),
    title: text().notNull(),
    dueDate: date().$type<Day>().notNull(),
    status: text().$type<LegalReminder['status']>().notNull().default('pending'),
    doneBy: person(),
    doneAt: instant(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('legal_reminders_source').on(table.workspaceId, table.sourceType, table.sourceId, table.kind),
    index('legal_reminders_due').on(table.workspaceId, table.dueDate),
  ],
)
