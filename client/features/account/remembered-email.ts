import { phoneBridge } from '#client/core/platform/bridges.ts'
import { readStored, removeStored, writeStored } from '#client/core/storage.ts'

const key = 'remembered_email'
const legacyPassword = 'remembered_password'

/** The phone shell's copy outlives the web view's; without it the address is merely typed again. */
const mirror = (work: (preferences: NonNullable<ReturnType<typeof phoneBridge>>['preferences']) => Promise<void>) => {
  const preferences = phoneBridge()?.preferences
  if (preferences) work(preferences).catch(() => undefined)
}

export const rememberedEmail = (): string => readStored(key) ?? ''

export function rememberEmail(email: string): void {
  writeStored(key, email)
  mirror((preferences) => preferences.set(key, email))
}

export function forgetEmail(): void {
  removeStored(key)
  mirror((preferences) => preferences.remove(key))
}

/** Old versions kept the password too. */
export function forgetStoredPassword(): void {
  removeStored(legacyPassword)
  mirror((preferences) => preferences.remove(legacyPassword))
}
