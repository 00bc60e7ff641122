/*
 * Turns loosely typed values into the conversation and folder records that get listed. Both
 * normalizers first refuse a value that lacks its required strings, then read most of the rest
 * through one reader bound to that value, which takes camelCase or snake_case names. A bad
 * optional field is no error: it gets a default, or is left out where the type allows that.
 */
import { isRecord } from '../../records.ts'
import type { AgentSession } from './records.ts'

export interface AgentSessionFolder {
  id: string
  name: string
  sortOrder: number
  /** How many conversations stand in it, where folders are listed. */
  sessionCount?: number
  createdAt?: string
  updatedAt?: string
}

/**
 * Ties each `typeof` result to the type it proves, so a reader asked for a 'number' returns a
 * number. Names are tried in order and a wrong type is passed over: { sortOrder: '2', sort_order:
 * 3 } gives 3.
 */
type Kinds = { string: string; number: number }

/** Fields come in either spelling; what has another type counts as missing. */
const fieldsOf =
  (value: Record<string, unknown>) =>
  <K extends keyof Kinds>(kind: K, ...names: string[]): Kinds[K] | undefined =>
    names.map((name) => value[name]).find((found): found is Kinds[K] => typeof found === kind)

const oneOf = <const T extends string>(found: unknown, known: readonly T[]): T | undefined =>
  known.find((value) => value === found)

const runStates = ['active', 'completed', 'idle'] as const

/** A conversation as it is listed, whoever tells of it; nothing without an id. */
export function normalizeAgentSession(value: unknown, now: Date): AgentSession | undefined {
  if (!isRecord(value) || typeof value.id !== 'string') return undefined
  const field = fieldsOf(value)
  const chatId = field('string', 'chatId', 'chat_id')
  const jurisdiction = oneOf(value.jurisdiction, ['CN', 'HK', 'MO', 'US'])
  const totalTurns = field('number', 'totalTurns', 'total_turns') ?? 0
  // Both spellings are searched at once in the order of `runStates`, so 'active' in either one
  // wins over 'idle' in the other. With no known state the turns decide: 3 give 'completed', 0
  // gives 'idle'.
  const told = [value.runState, value.run_state]
  return {
    id: value.id,
    ...(chatId !== undefined && { chatId }),
    sessionName: field('string', 'sessionName', 'session_name') ?? null,
    customName: field('string', 'customName', 'custom_name') ?? null,
    pinned: Boolean(value.pinned),
    folderId: field('string', 'folderId', 'folder_id') ?? null,
    sortOrder: field('number', 'sortOrder', 'sort_order') ?? 0,
    activeModule: field('string', 'activeModule', 'active_module') ?? 'general',
    totalTurns,
    lastActivityAt: field('string', 'lastActivityAt', 'last_activity_at') ?? now.toISOString(),
    status: oneOf(value.status, ['archived']) ?? 'active',
    source: oneOf(value.source, ['local', 'external']) ?? 'cloud',
    ...(jurisdiction && { jurisdiction }),
    runState: runStates.find((state) => told.includes(state)) ?? (totalTurns > 0 ? 'completed' : 'idle'),
    preview: field('string', 'preview') ?? null,
    createdAt: field('string', 'createdAt', 'created_at') ?? null,
  }
}

export function normalizeSessionFolder(value: unknown): AgentSessionFolder | undefined {
  if (!isRecord(value) || typeof value.id !== 'string' || typeof value.name !== 'string') return undefined
  const field = fieldsOf(value)
  const createdAt = field('string', 'createdAt', 'created_at')
  const updatedAt = field('string', 'updatedAt', 'updated_at')
  // A count of 0 is kept, while an absent one stays absent rather than reading as an empty folder.
  const sessionCount = field('number', 'sessionCount', 'session_count')
  return {
    id: value.id,
    name: value.name,
    sortOrder: field('number', 'sortOrder', 'sort_order') ?? 0,
    ...(sessionCount !== undefined && { sessionCount }),
    ...(createdAt !== undefined && { createdAt }),
    ...(updatedAt !== undefined && { updatedAt }),
  }
}
