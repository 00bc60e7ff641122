import { createHmac } from 'node:crypto'
import { promisify } from 'node:util'
import { gunzipSync, gzip } from 'node:zlib'
import { and, eq, lt } from 'drizzle-orm'
import { acrossWorkspaces, type Db, within } from '../database/database.ts'
import { refuse } from '../refusal.ts'
import { hashOf, seal, unseal } from '../secrets.ts'
import type { Settings } from '../settings.ts'
import { noWorkspace } from '../tables.ts'
import { idempotencyKeys } from './tables.ts'

export interface StoredAnswer {
  status: number
  body: unknown
}

interface Repeatable {
  key: string
  route: string
  body: string
  settings: Settings
}

const longestKey = 200

/**
 * Does the work of a repeated request once. The key is taken in the same transaction as the work, so a second request
 * waits for the first and then gets its answer; when the first fails, the key is free again.
 */
export async function once(
  db: Db,
  owner: { userId: string; workspaceId: string | undefined },
  request: Repeatable,
  work: () => Promise<StoredAnswer>,
): Promise<StoredAnswer> {
  const row = { userId: owner.userId, workspaceId: owner.workspaceId ?? noWorkspace, key: request.key }
  if (request.key.length > longestKey) throw refuse(422, 'VALIDATION_ERROR', '提交的编号过长，请刷新页面后重新提交')
  const requestHash = hashOf(`${request.route}\n${request.body}`)
  const taken = await db
    .insert(idempotencyKeys)
    .values({ ...row, requestHash })
    .onConflictDoNothing()
  const same = and(
    eq(idempotencyKeys.workspaceId, row.workspaceId),
    eq(idempotencyKeys.userId, row.userId),
    eq(idempotencyKeys.key, row.key),
  )
  if (taken.rowCount === 0) {
    const [earlier] = await db.select().from(idempotencyKeys).where(same)
    const isSame = earlier?.requestHash === requestHash
    const answer = isSame ? opened(request, earlier.answer) : undefined
    if (answer) return answer
    const message = isSame ? '这次提交已经处理，请刷新页面查看结果' : '这次提交的内容与上次不同，请刷新页面后重新提交'
    throw refuse(409, 'IDEMPOTENCY_KEY_REUSED', message)
  }
  const answer = await work()
  await db
    .update(idempotencyKeys)
    .set({ answer: await sealed(request, answer) })
    .where(same)
  return answer
}

const sealingKey = ({ TOKEN_SECRET }: Settings): Buffer =>
  createHmac('sha256', TOKEN_SECRET).update('answers to repeated requests').digest()

/** Packed, so that only what holds thousands of rows or foreign text is too long to be kept for a month. */
const longestAnswer = 32 * 1024

/** An answer may hold what is told only once, such as recovery codes. Null for one that isn't kept. */
async function sealed({ settings }: Repeatable, answer: StoredAnswer): Promise<string | null> {
  const packed = await promisify(gzip)(JSON.stringify(answer))
  return packed.length > longestAnswer ? null : seal(sealingKey(settings), packed).toString('base64')
}

const firstOfPacked = 0x1f

function opened({ settings }: Repeatable, answer: StoredAnswer | string | null): StoredAnswer | undefined {
  // Those of earlier releases stand there as they are.
  if (typeof answer !== 'string') return answer ?? undefined
  try {
    const content = unseal(sealingKey(settings), Buffer.from(answer, 'base64'))
    // Earlier releases didn't pack them.
    return JSON.parse((content[0] === firstOfPacked ? gunzipSync(content) : content).toString())
  } catch {
    // Sealed under another secret.
    return undefined
  }
}

const keptFor = 30 * 86_400_000

/** A request that comes back after a month is a new one. */
export async function forgetOldKeys(db: Db, now: Date): Promise<void> {
  const isOld = lt(idempotencyKeys.createdAt, new Date(now.getTime() - keptFor))
  const found = await acrossWorkspaces(db, () =>
    db.selectDistinct({ workspaceId: idempotencyKeys.workspaceId }).from(idempotencyKeys).where(isOld),
  )
  for (const { workspaceId } of found) await within(db, workspaceId, () => db.delete(idempotencyKeys).where(isOld))
}
