/*
 * Reads and changes what a person prefers of the assistant. A row keeps the fields that were set,
 * not the defaults; both functions lay the row over the defaults on the way out, so a default
 * changed here also reaches people whose row lacks that field.
 */
import { eq } from 'drizzle-orm'
import type { AgentPreferences } from '#domain/agent/api.ts'
import type { Db } from '../../core/database/database.ts'
import { agentPreferences } from '../tables.ts'
import type { Person } from './conversations.ts'

export const defaultPreferences: AgentPreferences = {
  response_detail: 'balanced',
  streaming_enabled: true,
  auto_resume_runs: true,
  memory_enabled: true,
  confirm_business_actions: true,
  history_retention_days: 365,
}

export async function preferencesOf(db: Db, userId: string): Promise<AgentPreferences> {
  const [row] = await db.select().from(agentPreferences).where(eq(agentPreferences.userId, userId))
  return withDefaults(row?.preferences)
}

/** Files of strangers speak to the model, so what it wants to write is always confirmed, whatever was once stored. */
const withDefaults = (stored: Partial<AgentPreferences> = {}): AgentPreferences => ({
  ...defaultPreferences,
  ...stored,
  confirm_business_actions: true,
})

export async function changePreferences(
  db: Db,
  { workspaceId, userId }: Person,
  changes: Partial<AgentPreferences>,
  now: Date,
): Promise<AgentPreferences> {
  // Inside a transaction the lock holds until its end, so a second change to the same row merges
  // with what the first one wrote.
  const [row] = await db.select().from(agentPreferences).where(eq(agentPreferences.userId, userId)).for('update')
  // Fields that aren't among the changes keep their stored value: `{ streaming_enabled: false }`
  // changed by `{ history_retention_days: 30 }` holds both.
  const preferences = { ...row?.preferences, ...changes }
  await db
    .insert(agentPreferences)
    .values({ workspaceId, userId, preferences, updatedAt: now })
    .onConflictDoUpdate({
      target: [agentPreferences.workspaceId, agentPreferences.userId],
      set: { preferences, updatedAt: now },
    })
  return withDefaults(preferences)
}
