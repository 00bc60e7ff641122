import type { Served } from '../core/serve.ts'
import { auditLogRoutes } from './log-routes.ts'

export const auditRoutes: Served[] = [...auditLogRoutes]
