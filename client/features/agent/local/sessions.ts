/*
 * Keeps the conversations of one user in one workspace as a single JSON array in localStorage.
 * Reading is lenient and gives an empty list where nothing usable is stored, while writing throws
 * without a scope or without storage. Changes read the whole array, build a new one and write it
 * back, so nothing is cached between calls. An appended turn moves its conversation to the front;
 * that order decides what is dropped first when storage is full and which session speaks for a
 * merged list entry.
 */
import type { AgentMessage, ReplyFields } from '#domain/agent/conversations/records.ts'
import { isRecord } from '#domain/records.ts'
import type { AgentScope } from './scope.ts'

/** A conversation that the agent on this machine has answered. The service keeps the same turns. */
export interface LocalAgentSession {
  localSessionId: string
  sessionName: string
  activeModule: string
  messages: AgentMessage[]
  totalTurns: number
  lastActivityAt: string
  status: 'active' | 'archived'
  cloudSessionId?: string
  cloudChatId?: string
  /** Under which the agent itself goes on with it. */
  nativeSessionId?: string
}

type Scope = AgentScope | null

/**
 * Encoding the pair as JSON keeps the two ids apart whatever characters they hold: "a:b" with "c"
 * and "a" with "b:c" give different keys, where joining with a colon would give the same one. A
 * missing or empty id gives null, which reads as nothing stored and which the writer refuses.
 */
const keyOf = (scope: Scope): string | null =>
  scope?.userId && scope.workspaceId
    ? `zelm_agent_local_sessions_v2:${JSON.stringify([scope.userId, scope.workspaceId])}`
    : null

const isSession = (value: unknown): value is LocalAgentSession =>
  isRecord(value) && typeof value.localSessionId === 'string' && Array.isArray(value.messages)

export function readLocalSessions(scope: Scope): LocalAgentSession[] {
  const key = keyOf(scope)
  try {
    const stored: unknown = JSON.parse((key && localStorage.getItem(key)) || '[]')
    // Entries that fail the check are dropped singly, so one damaged entry doesn't cost the rest.
    // They leave the storage as well with the next write, since writers start from this list.
    return Array.isArray(stored) ? stored.filter(isSession) : []
  } catch {
    return []
  }
}

/** Where the storage is full, the conversations used longest ago make room: the service has them all. */
export function writeLocalSessions(scope: Scope, sessions: readonly LocalAgentSession[]): void {
  const key = keyOf(scope)
  if (!key) throw new Error('Local Agent storage requires an authenticated scope')
  if (!globalThis.localStorage) throw new Error('Local Agent storage is unavailable')
  // Halves the count until the array fits: ten sessions are tried as 10, 5, 2 and 1. The cut is at
  // the end of the array, away from the conversation that was just appended to.
  for (let kept = sessions.length; ; kept = Math.floor(kept / 2)) {
    try {
      localStorage.setItem(key, JSON.stringify(sessions.slice(0, kept)))
      return
    } catch (error) {
      // With one session or none left, halving can't help, so the storage error reaches the
      // caller. Without this check the count would stay at 0 and the loop would never end.
      if (kept <= 1) throw error
    }
  }
}

/** Under which a list shows it. */
export const listedSessionId = ({ cloudSessionId, localSessionId }: LocalAgentSession): string =>
  cloudSessionId || `local:${localSessionId}`

/**
 * The bare local id goes on matching after a session has gained a cloud id; its `local:` form
 * matches only until then.
 */
const isNamed = (session: LocalAgentSession, id: string) =>
  listedSessionId(session) === id || session.localSessionId === id

export interface LocalTurn {
  scope: Scope
  localSessionId: string
  question: string
  answer: string
  module: string
  cloudSessionId?: string
  cloudChatId?: string
  nativeSessionId?: string
  /** What the answer holds beside its text. */
  assistantData?: ReplyFields & Pick<AgentMessage, 'actionPlan' | 'action_plan'>
}

export function appendLocalTurn({ scope, localSessionId, question, answer, module, ...turn }: LocalTurn) {
  const sessions = readLocalSessions(scope)
  const now = new Date().toISOString()
  const before = sessions.find((session) => session.localSessionId === localSessionId)
  const ids = { cloudSessionId: turn.cloudSessionId, cloudChatId: turn.cloudChatId, native: turn.nativeSessionId }
  // The order of the spreads matters. Name and status are defaults that a stored session
  // overrides, so a conversation keeps its first name and an archived one stays archived. New ids
  // are spread in only when present, since an undefined value would erase the stored one. In the
  // answer, role and content come after assistantData so that it can't replace them.
  const session: LocalAgentSession = {
    localSessionId,
    sessionName: question.slice(0, 30),
    status: 'active',
    ...before,
    ...(ids.cloudSessionId && { cloudSessionId: ids.cloudSessionId }),
    ...(ids.cloudChatId && { cloudChatId: ids.cloudChatId }),
    ...(ids.native && { nativeSessionId: ids.native }),
    activeModule: module,
    lastActivityAt: now,
    totalTurns: (before?.totalTurns ?? 0) + 1,
    messages: [
      ...(before?.messages ?? []),
      { role: 'user', content: question, module, timestamp: now },
      { ...turn.assistantData, role: 'assistant', content: answer, module, timestamp: now },
    ],
  }
  // Compared by reference, as `before` comes from this very array. For a new conversation it is
  // undefined, and nothing is filtered out.
  writeLocalSessions(scope, [session, ...sessions.filter((other) => other !== before)])
  return session
}

/** Those of one state; several that belong to one conversation of the service stand as one. */
export function listLocalSessions(scope: Scope, state: LocalAgentSession['status'] = 'active') {
  // The first session met supplies name and time, and later ones add only their turns: 3 and 2
  // turns under one cloud id become one entry with 5.
  const listed = new Map<string, ReturnType<typeof entryOf>>()
  for (const session of readLocalSessions(scope).filter(({ status }) => status === state)) {
    const entry = entryOf(session)
    const first = listed.get(entry.id)
    if (first) first.totalTurns += session.totalTurns
    else listed.set(entry.id, entry)
  }
  return [...listed.values()]
}

const entryOf = (session: LocalAgentSession) => ({
  id: listedSessionId(session),
  cloudSessionId: session.cloudSessionId,
  sessionName: session.sessionName,
  customName: null,
  pinned: false,
  activeModule: session.activeModule,
  totalTurns: session.totalTurns,
  lastActivityAt: session.lastActivityAt,
  source: 'local' as const,
})

export function findLocalSession(
  scope: Scope,
  id: string,
  chatId?: string | null,
): (LocalAgentSession & { id: string }) | null {
  // Sessions that share a cloud id are told apart by the chat id; without one the first stored
  // match wins.
  const found = readLocalSessions(scope).find(
    (session) => isNamed(session, id) && (!chatId || session.cloudChatId === chatId),
  )
  return found ? { ...found, id: listedSessionId(found) } : null
}

/** False when no conversation has the id; nothing is stored then. */
function change(scope: Scope, id: string, next: (session: LocalAgentSession) => LocalAgentSession[]): boolean {
  // The callback returns a list so that flatMap can replace a session with one item or delete it
  // with none. Sessions that share the id are all changed, just as the list shows them as one.
  const sessions = readLocalSessions(scope)
  if (!sessions.some((session) => isNamed(session, id))) return false
  writeLocalSessions(
    scope,
    sessions.flatMap((session) => (isNamed(session, id) ? next(session) : [session])),
  )
  return true
}

/**
 * Without a scope this returns false rather than throwing, because the empty list holds no match
 * and the writer isn't reached.
 */
export const archiveLocalSession = (scope: Scope, id: string): boolean =>
  change(scope, id, (session) => [{ ...session, status: 'archived' }])
export const restoreLocalSession = (scope: Scope, id: string): boolean =>
  change(scope, id, (session) => [{ ...session, status: 'active' }])
export const deleteLocalSession = (scope: Scope, id: string): boolean => change(scope, id, () => [])
