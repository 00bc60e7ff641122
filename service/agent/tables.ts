import { sql } from 'drizzle-orm'
import {
  bigint,
  boolean,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
  uuid,
} from 'drizzle-orm/pg-core'
import type { AgentPreferences, AgentQuestion } from '#domain/agent/api.ts'
import type { GoalStatus } from '#domain/agent/conversations/goals.ts'
import type {
  AgentMessage,
  AgentMode,
  AgentSession,
  AgentSurface,
  ReplyFields,
  RunAnswer,
} from '#domain/agent/conversations/records.ts'
import type { PlanStatus, RiskLevel } from '#domain/agent/plans/plans.ts'
import { files } from '../core/files/tables.ts'
import { createdAt, instant, reference, users, workspaceId } from '../core/tables.ts'

/** Conversations are their person's alone, whatever else somebody may see in the company. */
const owner = () =>
  uuid()
    .notNull()
    .references(() => users.id, { onDelete: 'cascade' })

export const agentFolders = pgTable(
  'agent_folders',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    userId: owner(),
    name: text().notNull(),
    sortOrder: integer().notNull().default(0),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.id] })],
)

export const agentSessions = pgTable(
  'agent_sessions',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    userId: owner(),
    /** From the first question. */
    sessionName: text(),
    /** As its person calls it. */
    customName: text(),
    pinned: boolean().notNull().default(false),
    folderId: uuid(),
    sortOrder: integer().notNull().default(0),
    status: text().$type<AgentSession['status']>().notNull().default('active'),
    /** Who answered first: the service, an agent on the person's own machine, or one for a tool outside. */
    source: text().$type<AgentSession['source']>().notNull().default('cloud'),
    activeModule: text().notNull().default('general'),
    totalTurns: integer().notNull().default(0),
    preview: text(),
    /** Of which conversation and chat this one is a branch. */
    forkedSessionId: uuid(),
    forkedChatId: uuid(),
    lastActivityAt: createdAt(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    reference('agent_sessions_folder', [table.workspaceId, table.folderId], agentFolders),
    index('agent_sessions_listed').on(
      table.workspaceId,
      table.userId,
      table.status,
      table.pinned,
      table.lastActivityAt,
      table.id,
    ),
    index('agent_sessions_in_folder').on(table.workspaceId, table.folderId),
  ],
)

export const agentChats = pgTable(
  'agent_chats',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    userId: owner(),
    sessionId: uuid().notNull(),
    title: text(),
    status: text().$type<'active' | 'closed'>().notNull().default('active'),
    /** What a model is told in place of the oldest messages, and which of them is the last. */
    summary: text(),
    summarisedTo: integer().notNull().default(0),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    reference('agent_chats_session', [table.workspaceId, table.sessionId], agentSessions).onDelete('cascade'),
    index('agent_chats_of_session').on(table.workspaceId, table.sessionId, table.createdAt),
  ],
)

type RunState = 'queued' | 'running' | 'cancelled' | 'failed' | 'completed'

/** One question and the work on its answer. It lives on without the request that began it. */
export const agentRuns = pgTable(
  'agent_runs',
  {
    workspaceId: workspaceId(),
    /** The key of the send, so that what is sent twice is asked once. */
    id: uuid().notNull(),
    userId: owner(),
    sessionId: uuid().notNull(),
    chatId: uuid().notNull(),
    /** As it arrived, with what came along. */
    question: jsonb().$type<AgentQuestion>().notNull(),
    module: text().notNull(),
    mode: text().$type<AgentMode>().notNull(),
    surface: text().$type<AgentSurface>().notNull(),
    status: text().$type<RunState>().notNull(),
    answer: jsonb().$type<RunAnswer>(),
    errorCode: text(),
    errorMessage: text(),
    /** Chosen for this question, and not stopped since. */
    skills: text().array().notNull().default([]),
    /** What the local tool that asked was granted; the run gets no more. */
    toolScopes: text().array(),
    /** An agent on the person's own machine answers it, and has until the end of the lease to say how. */
    isLocal: boolean().notNull().default(false),
    /** By which way it was asked, for the audit of what it does. */
    channel: text(),
    /** The process at work on it, and until when it has promised to say so again. */
    holder: uuid(),
    leaseUntil: instant(),
    tries: integer().notNull().default(0),
    createdAt: createdAt(),
    startedAt: instant(),
    completedAt: instant(),
    cancelledAt: instant(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    reference('agent_runs_chat', [table.workspaceId, table.chatId], agentChats).onDelete('cascade'),
    uniqueIndex('agent_runs_one_at_a_time').on(table.workspaceId, table.chatId).where(sql`status = 'running'`),
    index('agent_runs_of_chat').on(table.workspaceId, table.chatId, table.createdAt),
    index('agent_runs_live').on(table.workspaceId, table.sessionId).where(sql`status in ('queued', 'running')`),
    index('agent_runs_leases').on(table.leaseUntil).where(sql`status = 'running'`),
  ],
)

export const agentMessages = pgTable(
  'agent_messages',
  {
    workspaceId: workspaceId(),
    chatId: uuid().notNull(),
    /** Taken under the chat's row lock. */
    position: integer().notNull(),
    userId: owner(),
    runId: uuid().notNull(),
    role: text().$type<'user' | 'assistant'>().notNull(),
    content: text().notNull(),
    module: text().notNull(),
    fields: jsonb().$type<ReplyFields & Pick<AgentMessage, 'attachments'>>().notNull().default({}),
    /** How it stands is read from the plan itself. */
    planId: uuid(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.chatId, table.position] }),
    reference('agent_messages_chat', [table.workspaceId, table.chatId], agentChats).onDelete('cascade'),
    uniqueIndex('agent_messages_once').on(table.workspaceId, table.runId, table.chatId, table.role),
  ],
)

/** What a document says, or why it can't be read, for the conversations of the person who sent it. */
export const agentDocuments = pgTable(
  'agent_documents',
  {
    workspaceId: workspaceId(),
    userId: owner(),
    fileId: uuid().notNull(),
    contents: jsonb().$type<{ text: string } | { problem: string }>().notNull(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.userId, table.fileId] }),
    reference('agent_documents_file', [table.workspaceId, table.fileId], files).onDelete('cascade'),
  ],
)

/** What a run has done so far, so that another process can go on from there. */
export const agentSteps = pgTable(
  'agent_steps',
  {
    workspaceId: workspaceId(),
    runId: uuid().notNull(),
    sequence: integer().notNull(),
    userId: owner(),
    content: jsonb().notNull(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.runId, table.sequence] }),
    reference('agent_steps_run', [table.workspaceId, table.runId], agentRuns).onDelete('cascade'),
  ],
)

export const actionPlans = pgTable(
  'action_plans',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    userId: owner(),
    /** Who proposes twice under one key gets the first plan as it stands. */
    idempotencyKey: text().notNull(),
    tool: text().notNull(),
    toolName: text().notNull(),
    riskLevel: text().$type<RiskLevel>().notNull(),
    input: jsonb().$type<Record<string, unknown>>().notNull(),
    preview: jsonb().$type<Record<string, unknown>>().notNull(),
    output: jsonb(),
    /** A newer plan for one of these replaces it. */
    subjects: text().array().notNull().default([]),
    status: text().$type<PlanStatus>().notNull(),
    errorCode: text(),
    errorMessage: text(),
    runId: uuid(),
    expiresAt: instant().notNull(),
    confirmedAt: instant(),
    executedAt: instant(),
    cancelledAt: instant(),
    invalidatedAt: instant(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('action_plans_once').on(table.workspaceId, table.userId, table.idempotencyKey),
    index('action_plans_open').on(table.workspaceId, table.userId, table.expiresAt).where(sql`status = 'pending'`),
  ],
)

export const chatGoals = pgTable(
  'chat_goals',
  {
    workspaceId: workspaceId(),
    chatId: uuid().notNull(),
    id: uuid().notNull(),
    userId: owner(),
    objective: text().notNull(),
    status: text().$type<GoalStatus>().notNull(),
    tokenBudget: bigint({ mode: 'number' }),
    tokensUsed: bigint({ mode: 'number' }).notNull().default(0),
    millisecondsUsed: bigint({ mode: 'number' }).notNull().default(0),
    timesContinued: integer().notNull().default(0),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.chatId] }),
    reference('chat_goals_chat', [table.workspaceId, table.chatId], agentChats).onDelete('cascade'),
  ],
)

export const agentBranches = pgTable(
  'agent_branches',
  {
    workspaceId: workspaceId(),
    userId: owner(),
    requestId: uuid().notNull(),
    sessionId: uuid().notNull(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.userId, table.requestId] }),
    reference('agent_branches_session', [table.workspaceId, table.sessionId], agentSessions).onDelete('cascade'),
  ],
)

export const agentPreferences = pgTable(
  'agent_preferences',
  {
    workspaceId: workspaceId(),
    userId: owner(),
    /** Only what the person has chosen; the rest follows the defaults. */
    preferences: jsonb().$type<Partial<AgentPreferences>>().notNull(),
    updatedAt: createdAt(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.userId] })],
)

export const skillPreferences = pgTable(
  'skill_preferences',
  {
    workspaceId: workspaceId(),
    userId: owner(),
    skillId: text().notNull(),
    pinned: boolean().notNull(),
    disabled: boolean().notNull(),
    updatedAt: createdAt(),
  },
  (table) => [primaryKey({ columns: [table.workspaceId, table.userId, table.skillId] })],
)

/** Each decision whether the agent may do something for somebody. Never changed and never deleted with the conversation. */
export const agentAuditEvents = pgTable(
  'agent_audit_events',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    userId: uuid(),
    siteKey: text().notNull(),
    action: text().notNull(),
    resourceType: text().notNull(),
    resourceId: text(),
    decision: text().$type<'allow' | 'deny'>().notNull(),
    authChannel: text(),
    runId: uuid(),
    reasonCode: text(),
    policyVersion: text().notNull(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('agent_audit_events_newest').on(table.workspaceId, table.createdAt, table.id),
    index('agent_audit_events_run').on(table.workspaceId, table.runId).where(sql`run_id is not null`),
  ],
)
