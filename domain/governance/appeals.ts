/*
 * Defines objections to what the AI has produced: their categories, states and priorities, the
 * shapes of answers and two groups of endpoints. A company submits and lists its appeals through
 * `algorithmAppealsApi`; operators work through them with `appealQueueApi`, where an appeal can be
 * taken up, given another priority and finally decided. Types and schemas are both derived from
 * the option lists and label objects, so a new value is added there first.
 */
import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'
import { PageSize } from '../inputs.ts'
import { keysOf, labelIn, valuesOf } from '../options.ts'
import { type LimitedPage, limited } from '../pagination.ts'

export const AppealCategoryOptions = [
  { value: 'ocr_error', label: 'OCR 识别错误' },
  { value: 'bookkeeping_incorrect', label: '智能记账错误' },
  { value: 'ai_chat_inappropriate', label: 'AI 咨询回复不当' },
  { value: 'other', label: '其他问题' },
] as const
export type AppealCategory = (typeof AppealCategoryOptions)[number]['value']
export const appealCategoryLabel = labelIn(AppealCategoryOptions, '')

export const AppealStatusLabels = {
  pending: '待处理',
  investigating: '处理中',
  resolved: '已解决',
  rejected: '已驳回',
} as const
export type AppealStatus = keyof typeof AppealStatusLabels
export const AppealStatuses = keysOf(AppealStatusLabels)

export const AppealPriorityLabels = { urgent: '紧急', high: '高', medium: '中', low: '低' } as const
export type AppealPriority = keyof typeof AppealPriorityLabels
const AppealPriorities = keysOf(AppealPriorityLabels)

/** What is still to be answered; a decided appeal stays decided. */
export const OpenAppealStatuses = ['pending', 'investigating'] as const satisfies AppealStatus[]
/**
 * Asks for nothing but the status, so it takes either shape of an appeal. `investigating` is still
 * open, `rejected` isn't.
 */
export const isAppealOpen = ({ status }: { status: AppealStatus }): boolean =>
  OpenAppealStatuses.some((open) => open === status)

/** Somebody acts on an answer at once; a wrong reading or entry is seen before it is posted. */
const priorities: Record<AppealCategory, AppealPriority> = {
  ocr_error: 'medium',
  bookkeeping_incorrect: 'medium',
  ai_chat_inappropriate: 'high',
  other: 'low',
}
/**
 * The table behind it is a `Record` over all categories, so a new category doesn't compile until
 * it has a priority. `other` gives `low`; operators can change the priority later through
 * `changeStatus`.
 */
export const priorityOfAppeal = (category: AppealCategory): AppealPriority => priorities[category]

/** An objection to something that the AI has read, drafted or answered, as its company sees it. */
export interface AlgorithmAppeal {
  id: string
  workspace_id: string
  appeal_type: AppealCategory
  subject: string
  description: string
  expected_result?: string
  actual_result?: string
  related_conversation_id?: string
  related_entry_id?: string
  status: AppealStatus
  priority: AppealPriority
  resolution?: string
  resolved_at?: string
  created_at: string
}

/** An appeal as operators see it. */
export interface QueuedAppeal extends AlgorithmAppeal {
  workspace_name: string
  /** Empty once the account is gone. */
  user_name: string
  user_email: string
  /**
   * Meant for operators: `AlgorithmAppeal` lacks it. A `QueuedAppeal` still fits wherever the
   * smaller type is asked for, so the compiler won't notice if the notes go along in an answer to
   * a company.
   */
  admin_notes?: string
}

/**
 * `result` limits both the expected and the actual result, `reply` both the resolution and the
 * internal notes. The schemas below read these numbers, and a form can use the same ones.
 */
export const longestAppeal = { subject: 200, description: 2000, result: 500, reply: 2000 } as const

/**
 * One message serves for text that is missing, too short or too long: for a subject it names 5 and
 * 200. Trimming comes before measuring, so five spaces count as none and are refused.
 */
const ranged = (what: string, shortest: number, longest: number) => {
  const message = `${what}需为 ${shortest} 至 ${longest} 个字符`
  return z.string(message).trim().min(shortest, message).max(longest, message)
}

/**
 * The key may be left out, but null is refused. Text of spaces alone passes and becomes an empty
 * string.
 */
const optional = (what: string, longest: number) =>
  z.string().trim().max(longest, `${what}最多${longest}个字符`).optional()

/**
 * `submit` has no field for a priority, and zod drops unknown keys, so one that is sent along
 * doesn't reach the handler. In `list`, `offset` arrives as text: '20' becomes 20, and without it
 * the list starts at 0.
 */
export const algorithmAppealsApi = {
  /** One's own; whoever may decide in the company sees all of it. The newest first. */
  list: endpoint('GET /api/algorithm-appeals', 'appeal:view', {
    query: z.object({
      workspace_id: z.uuid().optional(),
      status: z.enum(AppealStatuses).optional(),
      limit: PageSize(100, 50),
      offset: z.coerce.number().int().min(0).default(0),
    }),
    reply: reply<{ appeals: AlgorithmAppeal[]; total: number }>(),
  }),
  submit: endpoint('POST /api/algorithm-appeals', 'appeal:manage', {
    act: ['create', 'algorithm_appeal'],
    body: z.object({
      workspace_id: z.uuid().optional(),
      appeal_type: z.enum(valuesOf(AppealCategoryOptions), '请选择问题类型'),
      subject: ranged('问题标题', 5, longestAppeal.subject),
      description: ranged('详细描述', 10, longestAppeal.description),
      expected_result: optional('期望的正确结果', longestAppeal.result),
      actual_result: optional('实际的错误结果', longestAppeal.result),
      related_conversation_id: z.uuid('找不到相关对话').optional(),
      related_entry_id: z.uuid('找不到相关凭证').optional(),
    }),
    reply: reply<AlgorithmAppeal>(),
  }),
}

/**
 * Each state needs its key, so one without appeals is counted as 0 rather than left out.
 */
export type AppealCounts = Record<AppealStatus, number>

/**
 * The permission `appeals:manage` differs by one letter from the company's `appeal:manage`; mixing
 * them up changes who may call. `changeStatus` accepts only `investigating` as a status and
 * refuses an empty body, while a decision has to go through `resolve`, which demands a text for
 * the person who appealed.
 */
export const appealQueueApi = {
  /** Of all companies: what is undecided first, and of that the oldest. */
  list: endpoint('GET /api/algorithm-appeals/admin/all', 'appeals:manage', {
    query: z.object({
      status: z.enum(AppealStatuses).optional(),
      priority: z.enum(AppealPriorities).optional(),
      ...limited(50),
    }),
    /** The counts are those of the priority asked for, whatever the status. */
    reply: reply<{ appeals: QueuedAppeal[]; counts: AppealCounts } & LimitedPage>(),
  }),
  changeStatus: endpoint('PATCH /api/algorithm-appeals/:id/status', 'appeals:manage', {
    act: ['update', 'algorithm_appeal'],
    body: z
      .object({
        status: z.literal('investigating', '申诉只能改为“处理中”').optional(),
        priority: z.enum(AppealPriorities, '请选择优先级').optional(),
      })
      .refine(({ status, priority }) => status || priority, '请选择状态或优先级'),
    reply: reply<QueuedAppeal>(),
  }),
  resolve: endpoint('PATCH /api/algorithm-appeals/:id/resolve', 'appeals:manage', {
    act: ['update', 'algorithm_appeal'],
    body: z.object({
      status: z.enum(['resolved', 'rejected'], '请选择处理结果'),
      resolution: z
        .string('请填写处理结果')
        .trim()
        .min(1, '请填写处理结果')
        .max(longestAppeal.reply, `回复内容最多${longestAppeal.reply}个字符`),
      admin_notes: optional('内部备注', longestAppeal.reply),
    }),
    reply: reply<QueuedAppeal>(),
  }),
}
