/*
 * Declares the HTTP endpoints of notifications, push tokens and announcements, for signed-in
 * callers only. An entry joins a method and path to the type of its reply and, where it takes
 * input, to a zod schema for the query or body. The schemas hold the limits on what a caller may
 * send. The lists of announcement types and targets are values first, and their types are derived
 * from them.
 */
import { z } from 'zod'
import type { Done } from '../account/api.ts'
import { endpoint, longBody, reply } from '../endpoint.ts'
import type { AppNotification } from './notification.ts'

/**
 * Query values arrive as text, and coercing to a boolean would make the text "false" true.
 * Comparing the words gives false for "false", while "1" fails validation.
 */
const Flag = z.enum(['true', 'false']).transform((text) => text === 'true')

/** One's own: those of the company that the request names, and those without a company. */
export const notificationsApi = {
  /** `limit` counts groups, not their members. */
  list: endpoint('GET /api/notifications', 'signed-in', {
    query: z.object({
      limit: z.coerce.number().int().min(1).max(100).default(20),
      unread: Flag.optional(),
      grouped: Flag.optional(),
    }),
    isBackground: true,
    reply: reply<{ notifications: AppNotification[] }>(),
  }),
  unreadCount: endpoint('GET /api/notifications/unread-count', 'signed-in', {
    isBackground: true,
    reply: reply<{ count: number }>(),
  }),
  markRead: endpoint('PATCH /api/notifications/:id/read', 'signed-in', { isLogged: false, reply: reply<Done>() }),
  markBatchRead: endpoint('PATCH /api/notifications/read-batch', 'signed-in', {
    largestBody: longBody,
    body: z.object({ ids: z.array(z.string().max(100)).max(10_000) }),
    isLogged: false,
    reply: reply<Done>(),
  }),
  markAllRead: endpoint('PATCH /api/notifications/read-all', 'signed-in', { isLogged: false, reply: reply<Done>() }),
}

/**
 * Shared by `register` and `remove`, so a token that could be registered also passes when it is to
 * be removed.
 */
const PushToken = z.string().min(1).max(4096)

/** A token belongs to whoever sent it last: phones change hands. */
export const pushTokensApi = {
  register: endpoint('POST /api/push-tokens', 'signed-in', {
    body: z.object({
      token: PushToken,
      platform: z.enum(['ios', 'android']),
      device_info: z.object({ platform: z.string().max(50), version: z.string().max(50) }).optional(),
    }),
    isBackground: true,
    isLogged: false,
    reply: reply<Done>(),
  }),
  remove: endpoint('DELETE /api/push-tokens', 'signed-in', {
    body: z.object({ token: PushToken }),
    isBackground: true,
    isLogged: false,
    reply: reply<Done>(),
  }),
}

/**
 * `as const` keeps the literals, so an entry added here widens the type below as well.
 */
export const AnnouncementTypes = ['info', 'warning', 'maintenance', 'update'] as const
export type AnnouncementType = (typeof AnnouncementTypes)[number]
export const AnnouncementTargets = ['all', 'workspace_owners', 'admins'] as const
export type AnnouncementTarget = (typeof AnnouncementTargets)[number]

export interface Announcement {
  id: string
  title: string
  content: string
  type: AnnouncementType
  target: AnnouncementTarget
  is_active: boolean
  is_pinned: boolean
  created_at: string
}

/**
 * The query takes `active=true` or no `active` at all; `active=false` fails validation.
 */
export const announcementsApi = {
  /** Those in force that are meant for the reader. */
  list: endpoint('GET /api/announcements', 'signed-in', {
    query: z.object({ active: z.literal('true').optional() }),
    isBackground: true,
    reply: reply<{ announcements: Announcement[] }>(),
  }),
}
