/*
 * Declares what operators see of the help centre's feedback: tickets, votes on questions and
 * search terms. Tickets can be filtered by status and handled; votes and searches are read only.
 * The label tables are the source of the category and status types, and the status table also
 * feeds the schema used by the filter and by the handling of a ticket.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { keysOf } from '../../options.ts'
import { Seen } from '../../seen.ts'
import type { HelpSite } from './help.ts'

export const TicketCategoryLabels = {
  question: '使用咨询',
  bug: '问题报告',
  suggestion: '功能建议',
  ai_improvement: 'AI 改进',
  other: '其他',
} as const
export type TicketCategory = keyof typeof TicketCategoryLabels

/**
 * A status added here becomes valid in the type, the filter and the handling body at once.
 */
export const TicketStatusLabels = {
  open: '待处理',
  in_progress: '处理中',
  resolved: '已解决',
  closed: '已关闭',
} as const
export type TicketStatus = keyof typeof TicketStatusLabels

const Status = z.enum(keysOf(TicketStatusLabels), '请选择状态')

/** What somebody has written to us in the help centre. */
export interface HelpTicket {
  id: string
  site_key: HelpSite
  category: TicketCategory
  subject: string
  description: string
  contact_email?: string
  /** The help centre knows no accounts. */
  user_email?: string
  status: TicketStatus
  admin_reply?: string
  created_at: string
}

/**
 * Votes outlive the question they were cast on, so code that groups them by site or question must
 * cope with both being absent.
 */
export interface HelpFaqVote {
  id: string
  /** These two are gone with their question. */
  site_key?: HelpSite
  question?: string
  is_helpful: boolean
  comment?: string
  created_at: string
}

export interface HelpSearchTerm {
  site_key: HelpSite
  query: string
  /**
   * May arrive as text. Convert it before adding or comparing, since '9' sorts after '10' as a
   * string.
   */
  search_count: number | string
}

export interface HelpSearchAnalytics {
  top_queries: HelpSearchTerm[]
  zero_result_queries: HelpSearchTerm[]
}

/**
 * The status must be sent even when just the reply changes. The reply is trimmed before its length
 * is checked, so '   ' is refused and can't be used to clear an earlier one.
 */
export const TicketHandling = z.object({
  status: Status,
  /** Without one, that which stands stays. */
  admin_reply: z.string().trim().min(1, '请填写回复').max(10_000, '回复最多10000个字符').optional(),
})

export const helpFeedbackApi = {
  tickets: endpoint('GET /api/admin/help/tickets', 'content:read', {
    query: z.object({ status: Status.optional() }),
    reply: reply<{ tickets: HelpTicket[] }>(),
  }),
  handleTicket: endpoint('PUT /api/admin/help/tickets/:id', 'content:manage', {
    act: ['update', 'help_ticket'],
    body: TicketHandling.extend({ seen: Seen }),
    reply: reply<{ ticket: HelpTicket }>(),
  }),
  votes: endpoint('GET /api/admin/help/feedback', 'content:read', { reply: reply<{ feedback: HelpFaqVote[] }>() }),
  searches: endpoint('GET /api/admin/help/search-analytics', 'content:read', { reply: reply<HelpSearchAnalytics>() }),
}
