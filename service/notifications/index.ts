/*
 * Joins the notification, push token and announcement routes into one array, and passes on the
 * announcement job, the socket and the tools.
 */
import type { Served } from '../core/http/serve.ts'
import { announcementRoutes } from './announcements.ts'
import { notificationRoutes, pushTokenRoutes } from './routes.ts'

export { spreadAnnouncement, spreadLater, toAnnouncement } from './announcements.ts'
export { workspaceSocket } from './socket.ts'
export { notificationTools } from './tools.ts'

export const newsRoutes: Served[] = [...notificationRoutes, ...pushTokenRoutes, ...announcementRoutes]
