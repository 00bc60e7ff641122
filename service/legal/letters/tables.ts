import { sql } from 'drizzle-orm'
import { date, pgTable, primaryKey, smallint, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { Day } from '#domain/dates.ts'
import type { DeliveryMethod, LetterNumber } from '#domain/legal/letters/kinds.ts'
import { cents, createdAt, person, workspaceId } from '../../core/tables.ts'

/** Demands for payment as they were sent: what proves that a claim was raised in time. */
export const demandLetters = pgTable(
  'demand_letters',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    /** The preview that it comes from; it makes one letter only. */
    draftId: uuid(),
    debtorName: text().notNull(),
    debtorAddress: text().notNull(),
    debtReason: text().notNull(),
    contractNumber: text().notNull(),
    invoiceNumber: text().notNull(),
    letterNumber: smallint().$type<LetterNumber>().notNull(),
    deliveryMethod: text().$type<DeliveryMethod>().notNull(),
    principal: cents().notNull(),
    interest: cents().notNull(),
    paymentDueDate: date().$type<Day>(),
    limitationDeadline: date().$type<Day>().notNull(),
    content: text().notNull(),
    writtenBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('demand_letters_draft').on(table.workspaceId, table.draftId).where(sql`draft_id is not null`),
  ],
)
