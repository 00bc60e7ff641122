import { and, eq, inArray } from 'drizzle-orm'
import { isAlive } from '../access/sessions.ts'
import { sessions } from '../access/tables.ts'
import type { Db } from '../database/database.ts'
import { apart } from '../http/serve.ts'
import { enqueue, job } from '../jobs/jobs.ts'
import type { Notice } from './notify.ts'
import { pushTokens } from './tables.ts'

interface PushMessage {
  token: string
  platform: 'ios' | 'android'
  title: string
  body: string
  data: Record<string, string>
}

const timeLimit = 15_000

/** The gateway knows the phone makers' own services; it answers 404 or 410 for a phone that has gone. */
export const sendPush = job<PushMessage>(
  'push',
  apart(async ({ input, transact, service }) => {
    const { PUSH_URL, PUSH_KEY } = service.settings
    if (!PUSH_URL) return
    const { status, ok } = await fetch(PUSH_URL, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(PUSH_KEY ? { authorization: `Bearer ${PUSH_KEY}` } : {}) },
      body: JSON.stringify(input),
      signal: AbortSignal.timeout(timeLimit),
    })
    if (status === 404 || status === 410) {
      await transact((db) => db.delete(pushTokens).where(eq(pushTokens.token, input.token)))
    } else if (!ok) throw new Error(`the push gateway answered ${status}`)
  }),
)

/** One job for each phone, so that one that fails is tried again without the others hearing twice. */
export async function pushLater(db: Db, people: string[], notice: Notice, now: Date): Promise<void> {
  const phones = await db
    .select({ token: pushTokens.token, platform: pushTokens.platform })
    .from(pushTokens)
    .innerJoin(sessions, eq(sessions.id, pushTokens.sessionId))
    .where(and(inArray(pushTokens.userId, people), isAlive(now)))
  const { type, title, content = '', workspaceId, metadata } = notice
  const data = { type, ...(workspaceId ? { workspace_id: workspaceId } : {}), ...metadata }
  for (const phone of phones) await enqueue(db, sendPush, { ...phone, title, body: content, data }, { now })
}
