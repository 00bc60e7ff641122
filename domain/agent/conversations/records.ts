import type { CategorySuggestion, ReceiptReading } from '../../expenses/recognition.ts'
import type { StoredFile } from '../../files.ts'
import { isRecord } from '../../records.ts'
import { type ActionPlan, isActionPlan } from '../plans/plans.ts'
import type { AgentRunEvent } from './stream.ts'

export type AgentMode = 'ask' | 'plan' | 'agent'
export type AgentSurface = 'workspace' | 'copilot'

export interface AgentSession {
  id: string
  chatId?: string
  sessionName: string | null
  customName: string | null
  pinned: boolean
  folderId: string | null
  sortOrder: number
  activeModule: string
  totalTurns: number
  lastActivityAt: string
  status: 'active' | 'archived'
  source: 'cloud' | 'local' | 'external'
  jurisdiction?: 'CN' | 'HK' | 'MO' | 'US'
  runState: 'active' | 'completed' | 'idle'
  preview: string | null
  createdAt: string | null
}

/** One branch of messages inside a conversation. A closed one can be read, and written to again once it is reopened. */
export interface AgentChat {
  id: string
  title: string | null
  status: 'active' | 'closed'
}

const RunStatusLabels = {
  queued: '等待中',
  running: '运行中',
  interrupted: '连接中断',
  cancelled: '已取消',
  failed: '失败',
  completed: '已完成',
} as const
export type RunStatus = keyof typeof RunStatusLabels

export const LiveRunStatuses = ['queued', 'running'] as const satisfies readonly RunStatus[]
export const isLiveRun = ({ status }: { status: RunStatus }): boolean => LiveRunStatuses.some((live) => live === status)

export const runStatusLabel = (status: string): string | undefined =>
  Object.hasOwn(RunStatusLabels, status) ? RunStatusLabels[status as RunStatus] : undefined

export interface VoucherLineProposal {
  account_id?: string
  account_code: string
  account_name?: string
  debit_amount: number
  credit_amount: number
  description?: string
}

/** What somebody has said of a payment, and answered about it since. */
export interface SpokenPayment {
  text: string
  amount?: string | undefined
  way?: 'in' | 'out' | undefined
  /** By its code or name. */
  account?: string | undefined
  bank?: string | undefined
  /** The account on which the company owes it. */
  owedOn?: string | undefined
  /** To be deducted, where its invoice is a special one. */
  asksTax?: boolean | undefined
  tax?: string | undefined
  /** Its person has been told which words weren't understood. */
  isAsked?: boolean | undefined
}

export interface VoucherProposal {
  entryDate?: string
  description?: string
  attachmentCount?: number
  /** The files that it was read from. */
  attachmentUrls?: string[]
  /** While rules can't make lines of it. */
  said?: SpokenPayment
}

/** One of several vouchers that a reply proposes. */
export interface DraftVoucher {
  draft_entry_id: string
  voucher: VoucherProposal
  entries: VoucherLineProposal[]
}

export interface QueryResultCard {
  kind: 'query_result'
  id: string
  title: string
  summary: string
  /** A path inside the application. */
  href?: string
}

export interface PendingSwitch {
  intent: string
  confidence: number
}

export interface CitedSource {
  title: string
  url?: string
  [detail: string]: unknown
}

/** What an answer says beside its text. A stored message, a run's answer and a streamed reply all carry it. */
export interface ReplyFields extends ReceiptReading, CategorySuggestion {
  intent?: string
  /** A level; of what was read from a receipt, a share of one. */
  confidence?: string | number
  sources?: CitedSource[]
  diagnostic_id?: string | null
  entries?: VoucherLineProposal[]
  reasoning?: string
  voucher?: VoucherProposal
  risks?: unknown[]
  missing_clauses?: unknown[]
  contract_type?: string
  review_id?: string
  result_cards?: QueryResultCard[]
  structured_events?: AgentRunEvent[]
  context_mode?: 'full' | 'derived'
  context_metadata?: Record<string, unknown>
  dialogue_act?: string
  workflow_action?: string
  active_workflow?: string
  pending_slots?: string[]
  pending_switch?: PendingSwitch
  clarification_reason?: string
  draft_session_id?: string
  /** The voucher of the draft session that this reply gives or corrects: the same one for a correction. */
  draft_entry_id?: string
  /** Several vouchers of one draft session, in place of the one above. */
  draft_vouchers?: DraftVoucher[]
  page_context?: unknown
  page_contexts?: unknown
}

/** What a question consisted of, to be asked again. */
export interface RetriedQuestion {
  run_id: string
  question: string
  module: string
  attachments: StoredFile[]
}

/** To one question. */
export const MostAttachments = 5

export interface AgentMessage extends ReplyFields {
  role: 'user' | 'assistant'
  content: string
  module: string
  timestamp: string
  /** The run that asked or answered. */
  run_id?: string
  /** What was sent along. */
  attachments?: StoredFile[]
  actionPlan?: ActionPlan
  action_plan?: ActionPlan
}

export type RunAnswer = ReplyFields & { answer: string; module?: string; action_plan?: ActionPlan }

/** As the service tells of a run. */
export interface ServerRun {
  id: string
  session_id: string
  chat_id: string
  question: string
  module: string
  mode: AgentMode
  surface: AgentSurface
  status: RunStatus
  response_data: RunAnswer | null
  error_code: string | null
  error_message: string | null
  created_at: string
  started_at: string | null
  completed_at: string | null
  cancelled_at: string | null
}

export interface AgentRun {
  id: string
  sessionId: string
  question: string
  module: string
  mode: string
  surface: string
  status: RunStatus
  statusLabel: string | undefined
  responseData: unknown
  errorCode: string | null
  errorMessage: string | null
  createdAt: string
  startedAt: string | null
  completedAt: string | null
  cancelledAt: string | null
}

export interface AgentSessionDetail {
  id: string
  chatId: string | null
  forkOrigin: { sessionId: string; chatId: string } | null
  chats: AgentChat[]
  messagesHistory: AgentMessage[]
  pending_runs: ServerRun[]
  last_run_id: string | null
}

type Fields = Record<string, unknown>
const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined)
const isOneOf = <const T extends string>(value: unknown, values: readonly T[]): value is T =>
  values.includes(value as T)

export const normalizeAgentRun = (run: ServerRun): AgentRun => ({
  id: run.id,
  sessionId: run.session_id,
  question: run.question,
  module: run.module,
  mode: run.mode,
  surface: run.surface,
  status: run.status,
  statusLabel: runStatusLabel(run.status),
  responseData: run.response_data,
  errorCode: run.error_code,
  errorMessage: run.error_message,
  createdAt: run.created_at,
  startedAt: run.started_at,
  completedAt: run.completed_at,
  cancelledAt: run.cancelled_at,
})

export const normalizePendingSwitch = (value: unknown): PendingSwitch | undefined =>
  isRecord(value) && typeof value.intent === 'string' && typeof value.confidence === 'number'
    ? { intent: value.intent, confidence: value.confidence }
    : undefined

const texts = [
  'intent',
  'confidence',
  'contract_type',
  'review_id',
  'reasoning',
  'dialogue_act',
  'workflow_action',
  'active_workflow',
  'clarification_reason',
  'draft_session_id',
  'draft_entry_id',
]
const lists = ['sources', 'entries', 'risks', 'missing_clauses', 'result_cards', 'structured_events', 'draft_vouchers']
const objects = ['voucher', 'context_metadata']

/** Of whatever an answer carries, the fields that have their type. */
export function replyFieldsOf(reply: Fields): ReplyFields {
  const kept = (names: string[], isRight: (value: unknown) => boolean) =>
    names.filter((name) => isRight(reply[name])).map((name) => [name, reply[name]])
  const { context_mode: contextMode, pending_slots: slots } = reply
  const pendingSwitch = normalizePendingSwitch(reply.pending_switch)
  return {
    ...Object.fromEntries([
      ...kept(texts, (value) => typeof value === 'string'),
      ...kept(lists, Array.isArray),
      ...kept(objects, isRecord),
    ]),
    ...(isOneOf(contextMode, ['derived', 'full']) && { context_mode: contextMode }),
    ...(Array.isArray(slots) && { pending_slots: slots.filter((slot) => typeof slot === 'string') }),
    ...(pendingSwitch && { pending_switch: pendingSwitch }),
  }
}

/** The answer of a run that has ended, as a message of the conversation. */
export function assistantMessageFromRun(run: ServerRun): AgentMessage | undefined {
  const data: unknown = run.response_data
  if (!isRecord(data) || typeof data.answer !== 'string') return undefined
  const plan = data.action_plan as ActionPlan | undefined
  return {
    role: 'assistant',
    content: data.answer,
    module: textOf(data.module) ?? run.module,
    timestamp: run.completed_at ?? run.created_at,
    run_id: run.id,
    ...replyFieldsOf(data),
    diagnostic_id: textOf(data.diagnostic_id) ?? null,
    ...(plan && { actionPlan: plan, action_plan: plan }),
  }
}

/** The result of an agent tool. */
export interface ToolEnvelope {
  tool_name?: string
  action_plan?: ActionPlan
  data?: unknown
  /** What the data says, as people read it. */
  text?: string
  error?: string
}

/** The plan inside a refusal of the service, which tells how it stands by now. */
export function actionPlanFromToolResult(value: unknown): ActionPlan | undefined {
  const data = isRecord(value) ? value.data : undefined
  const plan = isRecord(data) ? data.action_plan : undefined
  return isActionPlan(plan) ? plan : undefined
}
