import { preferencesApi } from '#domain/account/api.ts'
import type { UserPreferences } from '#domain/preferences.ts'
import { type CallAnswer, call } from '../request/call.ts'
import { getTokens, sessionNumber, userOfToken } from '../request/tokens.ts'

const sharedFor = 3000
let shared: { session: number; until: number; answer: Promise<CallAnswer<typeof preferencesApi.read>> } | undefined

/** At the start the look and the choice of company both need them, a moment apart, and share one answer. */
export function readPreferences() {
  const [session, now] = [sessionNumber(), performance.now()]
  if (shared?.session === session && now < shared.until) return shared.answer
  const own = { session, until: now + sharedFor, answer: call(preferencesApi.read) }
  own.answer.catch(() => {
    own.until = 0
  })
  shared = own
  return own.answer
}

let last: Promise<unknown> = Promise.resolve()

/**
 * Writes one preference of the signed-in user; the service keeps the others. All writes wait in one line, so two
 * quick choices arrive in their order.
 */
export function savePreference<Key extends keyof UserPreferences>(
  key: Key,
  value: UserPreferences[Key],
): Promise<void> {
  const user = userOfToken(getTokens().access)
  const write = last.then(async () => {
    // Whoever has signed in meanwhile must not inherit it.
    if (userOfToken(getTokens().access) !== user) return
    try {
      await call(preferencesApi.save, { body: { preferences: { [key]: value } } })
      console.info(`[Preferences] Synced ${key} to backend`)
    } catch (error) {
      console.error(`[Preferences] Failed to sync ${key}:`, error)
      throw error
    } finally {
      shared = undefined
    }
  })
  last = write.catch(() => undefined)
  return write
}

/** For choices that already hold on this device. Visitors have no profile to keep them in. */
export function pushPreference<Key extends keyof UserPreferences>(
  key: Key,
  value: UserPreferences[Key],
  name: string,
): void {
  if (!getTokens().access) return
  savePreference(key, value).catch((error: unknown) =>
    console.warn(`[Preferences] Failed to sync ${name} to backend:`, error),
  )
}
