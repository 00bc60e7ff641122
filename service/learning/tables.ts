import { sql } from 'drizzle-orm'
import { boolean, index, integer, pgTable, primaryKey, real, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { LearningSourceAction } from '#domain/learning/labels.ts'
import { accounts, vouchers } from '../bookkeeping/tables.ts'
import { createdAt, instant, reference, workspaceId } from '../core/tables.ts'

type State = 'warming' | 'active' | 'disabled' | 'redacted'

/** Somebody has stopped it by hand, so nothing that happens later makes it active again. */
const isStopped = () => boolean().notNull().default(false)

/** A posted voucher that is still to be learnt from, or one that was taken back and still counts for a habit. */
export const isWaitingCase = sql`source_action = 'journal_posted' and case when lifecycle_state in ('warming', 'active')
  then learned_at is null else habit_hash is not null end`

/** What a company's confirmed records teach, without amounts and names. A case goes with its record: see `functions.sql`. */
export const learningCases = pgTable(
  'learning_cases',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    /** The voucher, claim or review; the column is older than the last two. */
    recordId: uuid('entry_id').notNull(),
    /** Empty until its turn has come, and once it was deleted. */
    summary: text().notNull(),
    sourceAction: text().$type<LearningSourceAction>().notNull(),
    lifecycleState: text().$type<State>().notNull(),
    isStopped: isStopped(),
    /** Since when its summary is as it should be. */
    learnedAt: instant(),
    /** The habit to which it adds, and the account that it names. */
    habitHash: text(),
    accountId: uuid(),
    embedding: real().array(),
    embeddingModel: text(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('learning_cases_record').on(table.workspaceId, table.recordId, table.sourceAction),
    index('learning_cases_active').on(table.workspaceId, table.id).where(sql`lifecycle_state = 'active'`),
    index('learning_cases_waiting').on(table.workspaceId, table.id).where(isWaitingCase),
    index('learning_cases_habit').on(table.workspaceId, table.habitHash).where(sql`habit_hash is not null`),
  ],
)

/** To which account the company books what is described in the same words. */
export const learningHabits = pgTable(
  'learning_habits',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    /** Stays when the words are deleted, or the next posting would bring them back. */
    keyHash: text().notNull(),
    words: text().notNull(),
    accountId: uuid(),
    occurrenceCount: integer().notNull(),
    conflictCount: integer().notNull(),
    lifecycleState: text().$type<State>().notNull(),
    isStopped: isStopped(),
    lastPostedAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('learning_habits_key').on(table.workspaceId, table.keyHash),
    reference('learning_habits_account', [table.workspaceId, table.accountId], accounts).onDelete('cascade'),
  ],
)

/** What habits had to say of each voucher that the assistant has drafted. */
export const learningSuggestions = pgTable(
  'learning_suggestions',
  {
    workspaceId: workspaceId(),
    entryId: uuid().notNull(),
    /** Null where there was no habit. */
    accountId: uuid(),
    /** When habits were asked; until then it waits for its turn. */
    askedAt: instant(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.entryId] }),
    index('learning_suggestions_waiting').on(table.workspaceId).where(sql`asked_at is null`),
    reference('learning_suggestions_voucher', [table.workspaceId, table.entryId], vouchers).onDelete('cascade'),
  ],
)
