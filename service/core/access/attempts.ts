import { and, eq, gt, sql } from 'drizzle-orm'
import type { Db } from '../database/database.ts'
import { refuse } from '../refusal.ts'
import { hashOf } from '../secrets.ts'
import { attempts } from './tables.ts'

/** Subjects name people by their address, which must stand nowhere once an account is closed. */
const rowOf = (subject: string) => eq(attempts.subject, hashOf(subject))

/** A household or a server has 2^64 addresses of its own, which must count as one. */
export function networkOf(address: string): string {
  if (!address.includes(':')) return address
  const [before = [], after] = address.split('::').map((part) => part.split(':').filter(Boolean))
  const left = after ? Array<string>(Math.max(0, 8 - before.length - after.length)).fill('0') : []
  const groups = [...before, ...left, ...(after ?? [])].slice(0, 4)
  return `${groups.map((group) => Number.parseInt(group, 16).toString(16)).join(':')}::/64`
}

interface Limit {
  most: number
  minutes: number
}

/** Counts what is about to happen, so that many at once don't slip through, and says how long to wait if it is too much. */
export async function countUse(
  db: Db,
  subject: string,
  limit: Limit,
  now: Date,
  amount = 1,
): Promise<string | undefined> {
  const until = new Date(now.getTime() + limit.minutes * 60_000)
  const [row] = await db
    .insert(attempts)
    .values({ subject: hashOf(subject), count: amount, until })
    .onConflictDoUpdate({
      target: attempts.subject,
      set: {
        count: sql`case when ${attempts.until} <= ${now} then ${amount}::int else ${attempts.count} + ${amount}::int end`,
        until: sql`case when ${attempts.until} <= ${now} then ${until} else ${attempts.until} end`,
      },
    })
    .returning()
  if (!row || row.count <= limit.most) return undefined
  const minutes = Math.ceil((row.until.getTime() - now.getTime()) / 60_000)
  return minutes > 90 ? `${Math.ceil(minutes / 60)} 小时` : `${minutes} 分钟`
}

/** Run it in a transaction of its own: the count must outlive the failure of the try. An `amount` of 0 only looks. */
export async function countAttempt(db: Db, subject: string, limit: Limit, now: Date, amount = 1): Promise<void> {
  const wait = await countUse(db, subject, limit, now, amount)
  if (wait) throw refuse(429, 'TOO_MANY_ATTEMPTS', `尝试次数过多，请在 ${wait}后重试`)
}

/** Whether a try still counts against somebody, so that what all have used up together may hold them back. */
export const hasTried = async (db: Db, subject: string, now: Date): Promise<boolean> =>
  (await db.$count(attempts, and(rowOf(subject), gt(attempts.count, 0), gt(attempts.until, now)))) > 0

/** A try that succeeded doesn't count against anybody. */
export const forgiveAttempt = (db: Db, subject: string) =>
  db
    .update(attempts)
    .set({ count: sql`greatest(${attempts.count} - 1, 0)` })
    .where(rowOf(subject))

export const clearAttempts = (db: Db, subject: string) => db.delete(attempts).where(rowOf(subject))
