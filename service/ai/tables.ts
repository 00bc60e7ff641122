import { sql } from 'drizzle-orm'
import {
  bigint,
  boolean,
  doublePrecision,
  index,
  integer,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
  uuid,
} from 'drizzle-orm/pg-core'
import type { AuthMode } from '#domain/admin/ai/configurations.ts'
import type { PromptCategory } from '#domain/admin/ai/prompt-modules.ts'
import type { AITaskType } from '#domain/ai/api.ts'
import { createdAt, instant, workspaceId } from '../core/tables.ts'

/** Keys of providers, sealed. Each opens only the origin that it was entered for. */
export const aiKeys = pgTable(
  'ai_keys',
  {
    id: uuid().primaryKey(),
    /** The same for equal keys; all that anybody is told of one. */
    fingerprint: text().notNull(),
    origin: text().notNull(),
    sealed: text().notNull(),
    createdAt: createdAt(),
  },
  (table) => [uniqueIndex('ai_keys_of_origin').on(table.fingerprint, table.origin)],
)

/** Who answers: for each task one configuration, which has no place, and those in its chain, first to last. */
export const aiProviders = pgTable(
  'ai_providers',
  {
    id: uuid().primaryKey(),
    taskType: text().$type<AITaskType>().notNull(),
    place: integer(),
    provider: text().notNull(),
    model: text().notNull(),
    baseUrl: text().notNull(),
    keyId: uuid().references(() => aiKeys.id),
    authMode: text().$type<AuthMode>(),
    systemPrompt: text(),
    temperature: doublePrecision(),
    maxTokens: integer(),
    embeddingModel: text(),
    embeddingDimensions: integer(),
    embeddingBaseUrl: text(),
    isActive: boolean().notNull().default(true),
    createdAt: createdAt(),
  },
  (table) => [uniqueIndex('ai_providers_global').on(table.taskType).where(sql`place is null`)],
)

/** Instructions of operators, which join those of the service. */
export const promptModules = pgTable('prompt_modules', {
  id: uuid().primaryKey(),
  name: text().notNull(),
  category: text().$type<PromptCategory>().notNull(),
  content: text().notNull(),
  description: text(),
  keywords: text().array().notNull(),
  priority: integer().notNull(),
  isCore: boolean().notNull(),
  isActive: boolean().notNull(),
  createdAt: createdAt(),
})

const count = () => bigint({ mode: 'number' }).notNull().default(0)

/** Sums of all companies by the hour: the console asks for 30 days every half minute. */
export const aiHours = pgTable(
  'ai_hours',
  {
    hour: instant().notNull(),
    taskType: text().$type<AITaskType>().notNull(),
    provider: text().notNull(),
    model: text().notNull(),
    isStandby: boolean().notNull(),
    requests: count(),
    failures: count(),
    milliseconds: count(),
    /** Requests whose tokens the provider has told. */
    measured: count(),
    inputTokens: count(),
    outputTokens: count(),
    cachedTokens: count(),
    /** Answers that were still known, and questions for which there was none. */
    kept: count(),
    notKept: count(),
  },
  (table) => [primaryKey({ columns: [table.hour, table.taskType, table.provider, table.model, table.isStandby] })],
)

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
    index('ai_calls_of_all').on(table.createdAt),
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
