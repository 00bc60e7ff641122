import { createHmac, hkdfSync } from 'node:crypto'
import { and, eq, notExists, sql } from 'drizzle-orm'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { logError } from '../../core/log.ts'
import { seal, unseal } from '../../core/secrets.ts'
import type { Settings } from '../../core/settings.ts'
import { aiKeys, aiProviders } from '../tables.ts'

export type StoredKey = typeof aiKeys.$inferSelect

const secretFor = ({ AI_KEY_SECRET }: Settings, use: string): Buffer =>
  Buffer.from(hkdfSync('sha256', AI_KEY_SECRET, '', `ai key: ${use}`, 32))

const fingerprintOf = (settings: Settings, key: string): string =>
  `key:${createHmac('sha256', secretFor(settings, 'fingerprint')).update(key).digest('base64url')}`

const isFingerprint = (text: string): boolean => text.startsWith('key:')

/** Sealed for its origin: moved to another row it opens nothing. */
function opened(settings: Settings, { origin, sealed, id }: StoredKey): string | undefined {
  try {
    return unseal(secretFor(settings, origin), Buffer.from(sealed, 'base64')).toString()
  } catch (error) {
    logError(error, { key: id, origin })
    return undefined
  }
}

export const sameOrigin = (one: string, other: string): boolean => new URL(one).origin === new URL(other).origin

/** What opens an address: nothing, where the key was entered for another origin. */
export const keyFor = (settings: Settings, address: string, stored: StoredKey | null): string | undefined =>
  stored && sameOrigin(stored.origin, address) ? opened(settings, stored) : undefined

const storedKey = async (db: Db, address: string, fingerprint: string): Promise<StoredKey | undefined> => {
  const isThis = and(eq(aiKeys.fingerprint, fingerprint), eq(aiKeys.origin, new URL(address).origin))
  return (await db.select().from(aiKeys).where(isThis))[0]
}

/** The key that somebody has typed, or means by the fingerprint of a stored one. */
export async function keyMeant(
  db: Db,
  settings: Settings,
  address: string,
  given: string,
): Promise<string | undefined> {
  if (!isFingerprint(given)) return given || undefined
  return keyFor(settings, address, (await storedKey(db, address, given)) ?? null)
}

/** Stores a typed key for the address; undefined where a fingerprint belongs to another origin. */
export async function keepKey(
  db: Db,
  settings: Settings,
  address: string,
  given: string,
): Promise<StoredKey | undefined> {
  if (isFingerprint(given)) return storedKey(db, address, given)
  const { origin } = new URL(address)
  const sealed = seal(secretFor(settings, origin), Buffer.from(given)).toString('base64')
  const row = { id: newId(), fingerprint: fingerprintOf(settings, given), origin, sealed }
  const [kept] = await db
    .insert(aiKeys)
    .values(row)
    .onConflictDoUpdate({ target: [aiKeys.fingerprint, aiKeys.origin], set: { sealed } })
    .returning()
  return kept
}

/** A key that nobody uses any more isn't kept either. */
export const forgetUnusedKeys = (db: Db) =>
  db
    .delete(aiKeys)
    .where(notExists(db.select({ one: sql`1` }).from(aiProviders).where(eq(aiProviders.keyId, sql`ai_keys.id`))))
