/*
 * Records a decision on whether the agent may do something, allowed or denied, together with the
 * site its company belongs to. The row is written through the `db` passed in, so within a
 * transaction it is kept or lost with the rest.
 */
import { eq } from 'drizzle-orm'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { workspaces } from '../../core/tables.ts'
import { agentAuditEvents } from '../tables.ts'

interface Decision {
  workspaceId: string
  userId: string
  action: string
  resourceType: string
  resourceId?: string
  isAllowed: boolean
  reasonCode?: string | undefined
  runId?: string | null | undefined
  authChannel?: string | null | undefined
}

/** Rises when the rules change by which the agent is let do something. */
const policyVersion = '1'

/**
 * A jurisdiction that isn't listed, or a workspace that isn't found, gives 'unresolved', and the
 * event is still written.
 */
const sites: Record<string, string> = { CN: 'main', HK: 'hk', MO: 'mo', US: 'us' }

export async function noteDecision(db: Db, { isAllowed, ...decision }: Decision, now: Date): Promise<void> {
  const [company] = await db
    .select({ profile: workspaces.jurisdictionProfile })
    .from(workspaces)
    .where(eq(workspaces.id, decision.workspaceId))
  await db.insert(agentAuditEvents).values({
    ...decision,
    id: newId(now.getTime()),
    siteKey: sites[company?.profile.jurisdiction ?? ''] ?? 'unresolved',
    decision: isAllowed ? 'allow' : 'deny',
    policyVersion,
    createdAt: now,
  })
}
