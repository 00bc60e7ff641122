import type { ToolEnvelope } from '#domain/agent/conversations/records.ts'
import type {
  LocalDirectoryGrant,
  LocalRunRequest,
  LocalRunResult,
  OpenCodePermissionRequest,
  OpenCodeStatus,
} from '#domain/agent/local/desktop.ts'
import type { AgentOpening, AgentToolDescription } from '#domain/agent/local/local-runs.ts'

export interface Turn {
  request: LocalRunRequest
  /** The folder in which the agent works, and what it may do there. */
  grant: LocalDirectoryGrant
  /** What the service tells before the question. */
  messages: readonly AgentOpening[]
  tools: readonly AgentToolDescription[]
  /** Runs a tool in the service, with the person's own rights. It can look things up and propose; nobody confirms here. */
  use: (tool: string, given: object) => Promise<ToolEnvelope>
  signal: AbortSignal
}

export interface Answered {
  text: string
  /** Set where no model has answered. */
  intent?: LocalRunResult['intent']
  nativeSessionId?: string
  nativeTurnId?: string
}

/** Whoever answers questions on this machine. */
export interface LocalAgent {
  status: () => OpenCodeStatus
  start: () => Promise<void>
  stop: () => Promise<void>
  answer: (turn: Turn) => Promise<Answered>
  /** Acts that wait for the person's word. */
  permissions: () => Promise<OpenCodePermissionRequest[]>
  decide: (requestId: string, reply: 'once' | 'reject', message: string) => Promise<void>
  /** Of the program that answers, if it is one. */
  version: () => string | undefined
}
