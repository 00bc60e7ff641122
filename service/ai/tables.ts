import { index, integer, pgTable, primaryKey, text, uuid } from 'drizzle-orm/pg-core'
import type { AITaskType } from '#domain/ai/api.ts'
import { createdAt, instant, workspaceId } from '../core/tables.ts'

/** The models that a company has chosen in place of the platform's. */
export const aiModelChoices = pgTable(
  'ai_model_choices',
  {
    workspaceId: workspaceId(),
    taskType: text().$type<AITaskType>().notNull(),
    model: text().notNull(),
    updatedAt: createdAt(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.taskType] })],
)

/** Every question to a model, for the figures of companies and the platform: what it was for, what it took, how it ended. */
export const aiCalls = pgTable(
  'ai_calls',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    userId: uuid(),
    runId: uuid(),
    taskType: text().$type<AITaskType>().notNull(),
    provider: text().notNull(),
    model: text().notNull(),
    inputTokens: integer().notNull().default(0),
    outputTokens: integer().notNull().default(0),
    cachedTokens: integer().notNull().default(0),
    milliseconds: integer().notNull(),
    outcome: text().$type<'answered' | 'failed' | 'stopped'>().notNull(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('ai_calls_newest').on(table.workspaceId, table.createdAt),
  ],
)

/** What models have answered within the hour, each under a key of its own, which only the service can open. */
export const aiReplyCache = pgTable(
  'ai_reply_cache',
  {
    workspaceId: workspaceId(),
    /** Of the model and the whole request. */
    hash: text().notNull(),
    key: text().notNull(),
    reply: text().notNull(),
    expiresAt: instant().notNull(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.hash] })],
)
