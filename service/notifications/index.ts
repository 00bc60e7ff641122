import type { Served } from '../core/http/serve.ts'
import { announcementRoutes, notificationRoutes, pushTokenRoutes } from './routes.ts'

export { workspaceSocket } from './socket.ts'

export const newsRoutes: Served[] = [...notificationRoutes, ...pushTokenRoutes, ...announcementRoutes]
