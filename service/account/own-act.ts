import type { AuditAction } from '#domain/audit/labels.ts'
import { recordAct } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import type { Origin } from '../core/service.ts'

/**
 * Logs what people do to their own account, where the handler's `record` can't: its transactions are its own, or the
 * person has only just proved who they are.
 */
export const recordOwnAct = (db: Db, userId: string, action: AuditAction, origin: Origin, now: Date): Promise<void> =>
  recordAct(db, { ...origin, userId, workspaceId: undefined }, { action, entityType: 'user', entityId: userId }, now)
