/*
 * Keeps the replies of models for an hour, sealed under keys derived for the company. A caller
 * first looks a request up with keptReply and, where no text comes back, asks the model and hands
 * the answer to `keep`, which still holds the hash and sealing key of that lookup. Storing a reply
 * also enqueues the job that deletes it after its hour.
 */
import { createHmac, hkdfSync, randomBytes } from 'node:crypto'
import { and, asc, eq, gt, lte } from 'drizzle-orm'
import { learningChoicesOf } from '#domain/learning/choices.ts'
import { type Db, standingOf } from '../core/database/database.ts'
import type { Transact } from '../core/http/serve.ts'
import { enqueue, job } from '../core/jobs/jobs.ts'
import { seal, unseal } from '../core/secrets.ts'
import type { Settings } from '../core/settings.ts'
import { workspaces } from '../core/tables.ts'
import { aiReplyCache } from './tables.ts'

const lifetime = 3_600_000
/** Each company has keys of its own, so that a row is of no use anywhere else. */
const keyFor = ({ TOKEN_SECRET }: Settings, workspaceId: string, use: 'seal' | 'name'): Buffer =>
  Buffer.from(hkdfSync('sha256', TOKEN_SECRET, workspaceId, `ai reply cache: ${use}`, 32))

async function isWanted(db: Db): Promise<boolean> {
  // There is no condition here, so the transaction must show no company but its own.
  const [company] = await db.select({ settings: workspaces.settings }).from(workspaces)
  const { enabled, response_cache_enabled: isCaching } = learningChoicesOf(company?.settings)
  return enabled && isCaching
}

interface KeptReply {
  /**
   * Undefined when nothing usable is stored, though the company does keep replies; `keep` can then
   * fill the gap.
   */
  text: string | undefined
  keep: (text: string) => Promise<void>
}

/** What a model has answered to the very same request within the hour; undefined where the company keeps no answers. */
export const keptReply = (settings: Settings, transact: Transact, request: object): Promise<KeptReply | undefined> =>
  transact(async (db) => {
    const { workspaceId, now = new Date() } = standingOf(db)
    if (!workspaceId || !(await isWanted(db))) return undefined
    const sealing = keyFor(settings, workspaceId, 'seal')
    // The hash covers the JSON text, so the order of properties counts: callers must build equal
    // requests in the same order.
    const hash = createHmac('sha256', keyFor(settings, workspaceId, 'name'))
      .update(JSON.stringify(request))
      .digest('base64url')
    // A reply stored at 10:00 is found until just before 11:00; at 11:00 sharp it is expired here
    // and due for deletion in the job.
    const [row] = await db
      .select()
      .from(aiReplyCache)
      .where(and(eq(aiReplyCache.hash, hash), gt(aiReplyCache.expiresAt, now)))
    const keep = (text: string) =>
      transact(async (db) => {
        // It may have been switched off while the model was thinking.
        if (!(await isWanted(db))) return
        // The hour runs from the answer, not from the question, which may lie minutes back.
        const { now: answeredAt = new Date() } = standingOf(db)
        const key = randomBytes(32)
        const sealed = {
          key: seal(sealing, key).toString('base64'),
          reply: seal(key, Buffer.from(text)).toString('base64'),
          expiresAt: new Date(answeredAt.getTime() + lifetime),
        }
        // Key, reply and expiry are replaced together, as the old key could not open the new
        // reply.
        await db
          .insert(aiReplyCache)
          .values({ ...sealed, workspaceId, hash })
          .onConflictDoUpdate({ target: [aiReplyCache.workspaceId, aiReplyCache.hash], set: sealed })
        await forgetLater(db, workspaceId, answeredAt, sealed.expiresAt)
      })
    return { text: row && textOf(sealing, row), keep }
  })

function textOf(sealing: Buffer, { key, reply }: typeof aiReplyCache.$inferSelect): string | undefined {
  try {
    return unseal(unseal(sealing, Buffer.from(key, 'base64')), Buffer.from(reply, 'base64')).toString()
  } catch {
    // Sealed under another secret: the model is asked again.
    return undefined
  }
}

export const forgetReplies = (db: Db) => db.delete(aiReplyCache)

const forgetLater = (db: Db, workspaceId: string, now: Date, dueAt: Date): Promise<void> =>
  enqueue(db, forgetOldReplies, {}, { now, workspaceId, dueAt, key: workspaceId })

/**
 * Deletes what has expired, then enqueues itself for the earliest expiry left. With rows due at
 * 11:00 and 11:20, the run at 11:00 removes one and plans the next for 11:20; with no rows left
 * the chain ends.
 */
export const forgetOldReplies = job<object>('old AI replies', async ({ db, workspaceId = '', now }) => {
  await db.delete(aiReplyCache).where(lte(aiReplyCache.expiresAt, now))
  const [next] = await db.select().from(aiReplyCache).orderBy(asc(aiReplyCache.expiresAt)).limit(1)
  if (next) await forgetLater(db, workspaceId, now, next.expiresAt)
})
