import { apiFetch } from '../request/api-fetch.ts'
import { getTokens, userOfToken } from '../request/tokens.ts'

let last: Promise<unknown> = Promise.resolve()

/**
 * Writes one preference of the signed-in user; the service keeps the others. All writes wait in one line, so two
 * quick choices arrive in their order.
 */
export function savePreference(key: string, value: unknown): Promise<void> {
  const user = userOfToken(getTokens().access)
  const write = last.then(async () => {
    // Whoever has signed in meanwhile must not inherit it.
    if (userOfToken(getTokens().access) !== user) return
    await apiFetch('/api/auth/profile/preferences', {
      method: 'PUT',
      body: JSON.stringify({ preferences: { [key]: value } }),
    })
  })
  last = write.catch(() => undefined)
  return write
}

/** For choices that already hold on this device. Visitors have no profile to keep them in. */
export function pushPreference(key: string, value: unknown, name: string): void {
  if (!getTokens().access) return
  savePreference(key, value).catch((error: unknown) =>
    console.warn(`[Preferences] Failed to sync ${name} to backend:`, error),
  )
}
