import { lt, or } from 'drizzle-orm'
import { attempts, sessions } from '../core/access/tables.ts'
import type { Db } from '../core/database/database.ts'
import { outbox } from '../core/news/tables.ts'
import { mailCodes, mfaChallenges, oauthCodes, passwordResets, qrLogins } from './tables.ts'

const day = 86_400_000

/** Nobody needs what has run out; of mails and sessions a while is kept to look back at. */
export async function removeExpired(db: Db, now: Date): Promise<void> {
  for (const table of [mailCodes, passwordResets, mfaChallenges, qrLogins, oauthCodes]) {
    await db.delete(table).where(lt(table.expiresAt, now))
  }
  await db.delete(attempts).where(lt(attempts.until, now))
  await db.delete(outbox).where(lt(outbox.createdAt, new Date(now.getTime() - 30 * day)))
  const aQuarterAgo = new Date(now.getTime() - 90 * day)
  await db.delete(sessions).where(or(lt(sessions.endedAt, aQuarterAgo), lt(sessions.expiresAt, aQuarterAgo)))
}
