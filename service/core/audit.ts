import type { Db } from './database.ts'
import { newId } from './ids.ts'
import { auditLogs, noWorkspace } from './tables.ts'

/** What a handler tells about its write; the pipeline adds who, when and from where. */
export interface Act {
  action: string
  entityType: string
  entityId?: string
  entityDescription?: string
  oldValues?: Record<string, unknown>
  newValues?: Record<string, unknown>
}

export interface Actor {
  userId: string | undefined
  workspaceId: string | undefined
  address: string
  requestId: string
}

export async function recordAct(
  db: Db,
  actor: Actor,
  act: Act,
  now: Date,
  outcome: { status: 'success' } | { status: 'failed'; errorMessage: string } = { status: 'success' },
): Promise<void> {
  await db.insert(auditLogs).values({
    ...act,
    ...outcome,
    id: newId(now.getTime()),
    workspaceId: actor.workspaceId ?? noWorkspace,
    userId: actor.userId,
    address: actor.address,
    requestId: actor.requestId,
    createdAt: now,
  })
}
