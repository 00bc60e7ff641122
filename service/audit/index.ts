/*
 * Joins the routes for the log, the agent's events and the snapshots into one list, and passes on
 * what other modules need for snapshots and tools.
 */
import type { Served } from '../core/http/serve.ts'
import { agentEventRoutes } from './event-routes.ts'
import { auditLogRoutes } from './log-routes.ts'
import { snapshotRoutes } from './snapshot-routes.ts'

export { named, person, time } from './columns.ts'
export { makeSnapshot, sealSnapshot, snapshotScope, snapshotSealed } from './seal.ts'
export { auditTools } from './tools.ts'

export const auditRoutes: Served[] = [...auditLogRoutes, ...agentEventRoutes, ...snapshotRoutes]
