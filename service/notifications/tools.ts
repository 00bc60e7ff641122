/*
 * Gives the agent two tools over a member's notifications: one reads the newest, the other marks
 * unread ones as read. Both build their reader from the working context, which refuses a local
 * connection. Marking goes in steps: the preview turns the request into a fixed list of ids, the
 * card shows the titles behind them, and apply marks from that list alone.
 */
import { and, desc, inArray, isNull } from 'drizzle-orm'
import { z } from 'zod'
import { notificationTypeLabel } from '#domain/notifications/notification.ts'
import { type AgentTool, fieldsOf, tool, type Working } from '../agent/index.ts'
import { denied } from '../core/access/access.ts'
import { companyClock } from '../core/companies/company-day.ts'
import { notifications } from '../core/news/tables.ts'
import { refuse } from '../core/refusal.ts'
import { listNotifications, type Reader, visibleTo } from './list.ts'
import { markRead } from './routes.ts'

const shown = 30
const most = 100

/** Nobody can grant a local tool to read them. */
function readerOf({ member, userId, channel }: Working): Reader {
  if (channel === 'local_connection') throw denied('TOKEN_SCOPE_MISSING')
  return { userId, companyId: member.workspaceId }
}

const query = tool({
  name: 'notifications.query',
  title: '查询通知',
  description: '查询用户收到的通知，最新的在前',
  permission: 'member',
  risk: 'read',
  input: z.object({ unread: z.boolean().optional().describe('只要未读的') }),
  read: async ({ input, ...working }) => {
    const timeOf = await companyClock(working.db)
    const found = await listNotifications(working.db, readerOf(working), { ...input, limit: shown })
    const news = found.map(({ id, type, title, content, created_at, is_read }) => ({
      id,
      time: timeOf(created_at).slice(0, 16),
      type: notificationTypeLabel(type),
      title,
      content,
      is_read,
    }))
    const lines = news.map(({ time, title, is_read }) => `- ${time} ${title}${is_read ? '' : '（未读）'}`)
    // No rows join to an empty string, which is falsy, so the text becomes a sentence saying that
    // there are none; it speaks of unread ones only if the filter was on.
    return { data: { notifications: news }, text: lines.join('\n') || `没有${input.unread ? '未读' : ''}通知。` }
  },
})

/**
 * The payload requires between 1 and 100 ids, while the input may leave them out; the preview
 * closes that gap by supplying them.
 */
const Chosen = z.object({ notification_ids: z.array(z.uuid()).min(1).max(most) })

/** For the card; what has been read or withdrawn meanwhile no longer counts. */
const unreadAmong = (working: Working, ids?: string[]): Promise<{ id: string; title: string }[]> =>
  working.db
    .select({ id: notifications.id, title: notifications.title })
    .from(notifications)
    .where(and(visibleTo(readerOf(working)), isNull(notifications.readAt), ids && inArray(notifications.id, ids)))
    .orderBy(desc(notifications.createdAt), desc(notifications.id))
    .limit(most)

const markAsRead = tool({
  name: 'notifications.mark_read',
  title: '把通知标为已读',
  description: `把通知标为已读；不给 notification_ids 时为全部未读的，一次最多 ${most} 条。用户确认后才标记。`,
  permission: 'member',
  risk: 'write',
  plan: 'mark_notifications_read',
  input: Chosen.partial(),
  payload: Chosen,
  // Without ids the `inArray` condition drops out and the newest 100 unread are taken: of 130, 30
  // remain for another run. Ids that are already read or not visible to the reader fall away.
  preview: async ({ input, ...working }) => {
    const unread = await unreadAmong(working, input.notification_ids)
    if (unread.length === 0) throw refuse(409, 'NOTHING_UNREAD', '没有需要标为已读的通知')
    return { input: { notification_ids: unread.map(({ id }) => id) } }
  },
  card: async ({ input, ...working }) => {
    const titles = (await unreadAmong(working, input.notification_ids)).map(({ title }) => ({ title }))
    return {
      title: `把 ${titles.length} 条通知标为已读`,
      fields: fieldsOf({ all: { label: '通知', words: { title: '标题' } } }, { all: titles }),
    }
  },
  apply: async ({ input, ...working }) => {
    // Visibility is checked again, because an id alone doesn't show that its notification is meant
    // for this reader.
    const chosen = and(visibleTo(readerOf(working)), inArray(notifications.id, input.notification_ids))
    await markRead(working.db, working.userId, chosen, working.clock())
    return { read: input.notification_ids.length }
  },
})

export const notificationTools: AgentTool[] = [query, markAsRead]
