/*
 * Names the types of notifications, finds the screen that each leads to, and works out what is
 * unread in single and grouped ones. A notification carries its type as plain text, not as
 * `NotificationType`, so both lookups answer for a type they don't know: the label falls back to
 * the type itself, and the route says that there is nowhere to go. The functions keep no state and
 * change nothing that they are given.
 */
import { addressOfClaim } from '../expenses/address.ts'
import { addressOfContract } from '../legal/address.ts'

const labels = {
  journal_entry_created: '凭证创建',
  journal_entry_approved: '凭证审批',
  journal_entry_rejected: '凭证驳回',
  ai_bookkeeping_complete: 'AI 记账完成',
  expense_claim_submitted: '报销待审批',
  expense_claim_approved: '报销通过',
  expense_claim_rejected: '报销驳回',
  expense_claim_reimbursed: '报销付款',
  contract_reminder: '合同提醒',
  period_closed: '期间结账',
  member_invited: '成员邀请',
  member_joined: '成员加入',
  appeal_decided: '申诉处理结果',
  inquiry_received: '新合作需求',
  appeal_received: '新算法申诉',
  verification_received: '新企业认证申请',
  help_ticket_received: '新帮助留言',
  policy_submission_received: '新政策线索',
  tax_filing_reminder: '申报提醒',
  announcement: '系统公告',
  workspace_updated: '工作区更新',
  verification_decided: '企业认证',
  policy_submission_rejected: '政策线索驳回',
} as const

export type NotificationType = keyof typeof labels

/** The record that a notification speaks of. */
export interface NotificationMetadata {
  entry_id?: string
  claim_id?: string
  taskId?: string
  contract_id?: string
  obligation_id?: string
  conversation_id?: string
  announcement_id?: string
}

/** One notification, or several of a day that are shown as one. */
export interface AppNotification {
  id: string
  type: string
  title: string
  content?: string
  created_at: string
  is_read: boolean
  workspace_id?: string
  metadata?: NotificationMetadata
  is_group?: boolean
  group_count?: number
  /**
   * For a group, `unreadIn` counts this and ignores `is_read`; when it is absent the group adds 0,
   * even if `is_read` is false.
   */
  unread_count?: number
  details?: AppNotification[]
  notification_ids?: string[]
}

/**
 * A map, because the type may be any text: looking up "toString" in the plain object would find an
 * inherited function instead of nothing.
 */
const labelOf: ReadonlyMap<string, string> = new Map(Object.entries(labels))

export const notificationTypeLabel = (type: string): string => labelOf.get(type) ?? type

export interface NotificationTarget {
  canNavigate: boolean
  path?: string
  state?: Record<string, string>
}

/**
 * `state` is left out unless both name and value are non-empty. So a missing `metadata.taskId`
 * still opens `/tax-calendar`, only with nothing to highlight.
 */
const to = (path: string, name?: string, value?: string): NotificationTarget => ({
  canNavigate: true,
  path,
  ...(name && value ? { state: { [name]: value } } : {}),
})

/** The screen that shows what a notification speaks of. */
export function notificationRoute({
  type,
  metadata = {},
}: Pick<AppNotification, 'type' | 'metadata'>): NotificationTarget {
  switch (type) {
    case 'journal_entry_created':
      // Without an entry to open, the list is narrowed to those pending review; the approved and
      // rejected cases below open the plain list instead.
      if (!metadata.entry_id) return to('/journal-entries?status=pending_review')
      return to('/journal-entries', 'openEntryId', metadata.entry_id)
    case 'journal_entry_approved':
    case 'journal_entry_rejected':
      return to('/journal-entries', 'openEntryId', metadata.entry_id)
    case 'tax_filing_reminder':
      return to('/tax-calendar', 'highlightTaskId', metadata.taskId)
    case 'ai_bookkeeping_complete':
      // The id becomes part of a query, so it is encoded: "a&b" turns into "a%26b" and stays one
      // value.
      return to(metadata.conversation_id ? `/agent?session=${encodeURIComponent(metadata.conversation_id)}` : '/agent')
    case 'expense_claim_submitted':
    case 'expense_claim_approved':
    case 'expense_claim_rejected':
    case 'expense_claim_reimbursed':
      return to(metadata.claim_id ? addressOfClaim(metadata.claim_id) : '/expense-claims')
    case 'contract_reminder':
      return to(addressOfContract(metadata.contract_id, metadata.obligation_id))
    case 'policy_submission_rejected':
      return to('/legal?tab=compliance')
    case 'period_closed':
      return to('/period-end')
    case 'verification_decided':
      return to('/settings/workspace/view')
    case 'member_invited':
    case 'member_joined':
      return to('/settings?tab=members')
    case 'workspace_updated':
      return to('/settings/workspace/general')
    case 'appeal_decided':
      return to('/appeals')
    case 'inquiry_received':
      return to('/admin/inquiries')
    case 'appeal_received':
      return to('/admin/appeals')
    case 'verification_received':
      return to('/admin/workspace-verifications')
    case 'help_ticket_received':
      return to('/admin/help')
    case 'policy_submission_received':
      return to('/admin/policy-submissions')
    // Types without a case end here, "announcement" among them, although it has a label.
    default:
      return { canNavigate: false }
  }
}

/** It has no screen but its own text. */
export const isAnnouncement = ({ type }: AppNotification): boolean => type === 'announcement'

/** How many of a list nobody has read yet, those of a group one by one. */
export const unreadIn = (list: readonly AppNotification[]): number =>
  list.reduce((total, { is_group, unread_count = 0, is_read }) => total + (is_group ? unread_count : +!is_read), 0)

/** What marking a group as read has to name. */
export function unreadNotificationIds({ id, details = [], notification_ids }: AppNotification): string[] {
  // With details a (read) and b (unread) the result is ['b']. When no detail is unread, or none
  // were sent, it is `notification_ids`, and for a notification without those its own id. An empty
  // `notification_ids` is returned as it is, since `??` replaces only null and undefined.
  const unread = details.filter(({ is_read }) => !is_read).map((detail) => detail.id)
  return unread.length > 0 ? unread : (notification_ids ?? [id])
}
