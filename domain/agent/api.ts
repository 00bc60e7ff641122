import { z } from 'zod'
import { endpoint, reply, stream } from '../endpoint.ts'
import type { ChatGoal, SessionStats } from './conversations/goals.ts'
import { AgentModes } from './conversations/mode.ts'
import {
  type AgentChat,
  type AgentSession,
  type AgentSessionDetail,
  MostAttachments,
  type ReplyFields,
  type RetriedQuestion,
  type ServerRun,
  type ToolEnvelope,
} from './conversations/records.ts'
import { ContextSlots, normalizeContextProfile } from './page/context-profile.ts'
import type { ActionPlan } from './plans/plans.ts'

const Id = z.uuid()
const Text = (most: number) => z.string().max(most)
/** Whatever the client tells of its page or profile is a hint: it is kept as it came, within reason. */
const Hint = z.record(z.string(), z.unknown())

const RuntimeContext = z.looseObject({
  surface: z.enum(['workspace', 'copilot']).catch('workspace'),
  mode: z.enum(AgentModes).catch('agent'),
})

const ContextEnvelope = z.object({
  enabled_slots: z.array(z.enum(ContextSlots)).catch([]),
  skills: z
    .array(z.object({ id: Text(100), source: z.enum(['cloud', 'local']), version: Text(50).optional() }))
    .catch([]),
})

/** A stored file as its upload told of it. What counts is its address: who may open it is asked anew. */
const Attachment = z.object({
  url: Text(2000),
  fileId: Text(100),
  sha256: Text(100),
  name: Text(500),
  mimeType: Text(200).optional(),
  sizeBytes: z.number().optional(),
})
const tooMany = `每次最多上传 ${MostAttachments} 个文件`

export const AgentQuestion = z.object({
  question: z.string('请输入问题').trim().min(1, '请输入问题').max(20_000, '问题过长，请缩短后重试'),
  session_id: Id.nullish(),
  chat_id: Id.nullish(),
  new_conversation: z.boolean().optional(),
  /** Of the send, and so of its run: what is sent again is answered, not asked again. */
  idempotency_key: Id.optional(),
  module: Text(50).optional(),
  attachment_urls: z.array(Text(2000)).max(MostAttachments, tooMany).optional(),
  attachments: z.array(Attachment).max(MostAttachments, tooMany).optional(),
  /** Of a contract's review: for whom it is read, and what to look at besides. */
  review_perspective: z.enum(['party_a', 'neutral', 'party_b']).optional(),
  review_custom_prompt: Text(4000).optional(),
  playbook_id: Text(100).optional(),
  /** The review that a question follows up. */
  review_id: Text(100).optional(),
  /** Of an expense, for which a heading is wanted. */
  mime_type: Text(200).optional(),
  expense_amount: z.union([z.number(), Text(50)]).nullish(),
  expense_seller: Text(500).nullish(),
  /** What a form of the conversation was filled with. */
  structured_input: z.looseObject({ kind: Text(100) }).nullish(),
  legal_context: Hint.nullish(),
  page_context: Hint.nullish(),
  runtime_context: RuntimeContext.nullish(),
  context_profile: Hint.transform(normalizeContextProfile).nullish(),
  context_envelope: ContextEnvelope.nullish(),
})
export type AgentQuestion = z.output<typeof AgentQuestion>

/** A page's snapshot and the descriptors of all tabs stay far below this. */
const largestBody = 512 * 1024

export interface AgentChatReply extends ReplyFields {
  /** None of the three where the question began no conversation. */
  session_id?: string
  chat_id?: string
  run_id?: string
  answer: string
  module?: string
  action_plan?: ActionPlan
}

export const agentChatApi = {
  stream: endpoint('POST /api/agent/chat/stream', 'ai:use', {
    act: ['create', 'agent_run'],
    body: AgentQuestion,
    reply: stream(),
    largestBody,
  }),
  /** Screens ask here too, each in its own module, and the module's permission counts. */
  send: endpoint('POST /api/agent/chat', ['ai:use', 'contracts:view', 'contracts:review', 'expense:create'], {
    act: ['create', 'agent_run'],
    body: AgentQuestion,
    reply: reply<AgentChatReply>(),
    largestBody,
  }),
}

export const agentRunsApi = {
  one: endpoint('GET /api/agent/runs/:id', 'ai:use', { reply: reply<{ run: ServerRun }>(), isBackground: true }),
  cancel: endpoint('POST /api/agent/runs/:id/cancel', 'ai:use', {
    act: ['cancel', 'agent_run'],
    reply: reply<{ run: ServerRun }>(),
  }),
}

/** Screens of people who never use the assistant save through tools too: the tool's own permission counts. */
export const agentToolsApi = {
  invoke: endpoint('POST /api/agent/tools/:tool/invoke', 'member', {
    act: ['execute', 'agent_tool'],
    body: z.object({ arguments: Hint, idempotency_key: Text(100).optional() }),
    reply: reply<ToolEnvelope>(),
    largestBody: 2 * 1024 * 1024,
  }),
}

const planReply = reply<{ action_plan: ActionPlan }>()
export const actionPlansApi = {
  confirm: endpoint('POST /api/agent/action-plans/:id/confirm', 'member', {
    act: ['confirm', 'action_plan'],
    reply: planReply,
  }),
  cancel: endpoint('POST /api/agent/action-plans/:id/cancel', 'member', {
    act: ['cancel', 'action_plan'],
    reply: planReply,
  }),
  confirmLocal: endpoint('POST /api/local-agent/action-plans/:id/confirm', 'member', {
    act: ['confirm', 'action_plan'],
    reply: planReply,
  }),
  cancelLocal: endpoint('POST /api/local-agent/action-plans/:id/cancel', 'member', {
    act: ['cancel', 'action_plan'],
    reply: planReply,
  }),
}

const ChatTitle = z.string().trim().min(1, '请填写聊天名称').max(120, '聊天名称最多120个字符')

export const agentSessionsApi = {
  one: endpoint('GET /api/agent/sessions/:id', 'ai:view', {
    query: z.object({ chat: Id.optional() }),
    reply: reply<{ session: AgentSessionDetail }>(),
  }),
  stats: endpoint('GET /api/agent/sessions/:id/stats', 'ai:view', {
    query: z.object({ chat: Id.optional() }),
    reply: reply<SessionStats>(),
    isBackground: true,
  }),
  fork: endpoint('POST /api/agent/sessions/:id/fork', 'ai:use', {
    act: ['create', 'agent_session'],
    body: z.object({ version: z.literal(1), chat_id: Id, request_id: Id, retry_run_id: Id.optional() }),
    reply: reply<{
      session: AgentSession & { chatId: string }
      retry_draft?: RetriedQuestion
    }>(),
  }),
  addChat: endpoint('POST /api/agent/sessions/:id/chats', 'ai:use', {
    act: ['update', 'agent_session'],
    reply: reply<{ chat: AgentChat }>(),
  }),
  updateChat: endpoint('PATCH /api/agent/sessions/:id/chats/:chat', 'ai:use', {
    act: ['update', 'agent_session'],
    body: z.object({ status: z.enum(['active', 'closed']).optional(), title: ChatTitle.optional() }),
    reply: reply<{ chats: AgentChat[] }>(),
  }),
}

const goalReply = reply<{ goal: ChatGoal | null }>()
const Objective = z.string().trim().min(1, '请填写目标内容').max(4000, '目标内容最多4000个字符')

export const chatGoalsApi = {
  read: endpoint('GET /api/agent/chats/:id/goal', 'ai:view', { reply: goalReply, isBackground: true }),
  create: endpoint('PUT /api/agent/chats/:id/goal', 'ai:use', {
    act: ['create', 'agent_session'],
    body: z.object({ objective: Objective, token_budget: z.number().int().min(1, '预算须大于0').max(1e9).nullish() }),
    reply: goalReply,
  }),
  change: endpoint('PATCH /api/agent/chats/:id/goal', 'ai:use', {
    act: ['update', 'agent_session'],
    body: z.object({ objective: Objective.optional(), status: z.enum(['active', 'paused']).optional() }),
    reply: goalReply,
  }),
  clear: endpoint('DELETE /api/agent/chats/:id/goal', 'ai:use', {
    act: ['update', 'agent_session'],
    reply: reply<{ cleared: boolean }>(),
  }),
}

const RetentionDays = z
  .number('请填写天数')
  .int('请填写整数天数')
  .min(30, '历史记录至少保留30天')
  .max(3650, '历史记录最多保留3650天')

const Preferences = z.object({
  response_detail: z.enum(['concise', 'balanced', 'detailed']),
  streaming_enabled: z.boolean(),
  auto_resume_runs: z.boolean(),
  memory_enabled: z.boolean(),
  /** Never off: files of strangers speak to the model, too. */
  confirm_business_actions: z.boolean().refine((isOn) => isOn, '业务操作前的确认始终开启，不能关闭'),
  history_retention_days: RetentionDays,
})
export type AgentPreferences = z.output<typeof Preferences>

const preferencesReply = reply<{ preferences: AgentPreferences }>()
export const agentPreferencesApi = {
  read: endpoint('GET /api/agent/preferences', 'ai:view', { reply: preferencesReply }),
  change: endpoint('PATCH /api/agent/preferences', 'ai:use', {
    act: ['update', 'agent_preference'],
    body: Preferences.partial(),
    reply: preferencesReply,
  }),
  /** How many conversations would go if they were kept for so many days. */
  countExpiring: endpoint('GET /api/agent/preferences/expiring-conversations', 'ai:use', {
    query: z.object({ history_retention_days: z.coerce.number().pipe(RetentionDays) }),
    reply: reply<{ count: number }>(),
  }),
}
