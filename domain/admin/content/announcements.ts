/*
 * Declares how operators list, publish, switch, pin and delete platform announcements, with the
 * Chinese labels for their types and audiences. NewAnnouncement is exported apart from the
 * endpoint that takes it, so a form can check its input by the same rules.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { PageNumber, requiredText } from '../../inputs.ts'
import { type Announcement, AnnouncementTargets, AnnouncementTypes } from '../../notifications/api.ts'

/**
 * A type added to AnnouncementTypes needs a label here too, as nothing in this file ties the two
 * lists together.
 */
export const AnnouncementTypeLabels = { info: '通知', warning: '警告', maintenance: '维护', update: '更新' } as const
export const AnnouncementTargetLabels = {
  all: '全部用户',
  workspace_owners: '工作区所有者',
  admins: '管理员',
} as const

export const NewAnnouncement = z.object({
  title: requiredText('标题'),
  content: requiredText('内容', 5000),
  type: z.enum(AnnouncementTypes, '请选择类型'),
  target: z.enum(AnnouncementTargets, '请选择目标'),
})

/**
 * An update carries the two flags alone, and either may be left out: { is_pinned: true } says
 * nothing of is_active. Title, content, type and target are set at creation.
 */
export const platformAnnouncementsApi = {
  /** Whoever looks after users tells them what has been announced. */
  list: endpoint('GET /api/admin/announcements', ['content:read', 'users:read'], {
    query: z.object({ page: PageNumber, status: z.enum(['active', 'expired']).optional() }),
    reply: reply<{ announcements: Announcement[]; total: number; limit: number }>(),
  }),
  create: endpoint('POST /api/admin/announcements', 'content:manage', {
    act: ['create', 'announcement'],
    body: NewAnnouncement,
    reply: reply<{ announcement: Announcement }>(),
  }),
  update: endpoint('PATCH /api/admin/announcements/:id', 'content:manage', {
    act: ['update', 'announcement'],
    body: z.object({ is_active: z.boolean(), is_pinned: z.boolean() }).partial(),
    reply: reply<{ announcement: Announcement }>(),
  }),
  remove: endpoint('DELETE /api/admin/announcements/:id', 'content:manage', {
    act: ['delete', 'announcement'],
    reply: reply<{ id: string }>(),
  }),
}
