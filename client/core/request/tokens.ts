import { phoneBridge } from '../platform/bridges.ts'
import { productDomain } from '../settings.ts'
import { readStored, removeStored, StorageKeys, writeStored } from '../storage.ts'

export interface Tokens {
  access: string | null
  refresh: string | null
}

const none: Tokens = { access: null, refresh: null }
const rememberedEmail = 'remembered_email'
/** Stands in storage until the service has heard of a sign-out: till then its cookie lets the same user in again. */
export const UNTOLD_SIGN_OUT = 'zelm_untold_sign_out'

/**
 * The page keeps its own tokens: local storage belongs to all tabs, and after somebody else has signed in there,
 * this page must not write in their name. Undefined until the first look into storage.
 */
let tokens: Tokens | undefined
let session = 0

const storedTokens = (): Tokens => ({
  access: readStored(StorageKeys.ACCESS_TOKEN) || null,
  refresh: readStored(StorageKeys.REFRESH_TOKEN) || null,
})

export function getTokens(): Tokens {
  tokens ??= storedTokens()
  return tokens
}

/** Counts the sessions of this page. Work that began under an older number must not store what it brings home. */
export const sessionNumber = (): number => session

export interface TokenPayload {
  sub?: string
  exp?: number
}

export function decodeJwtPayload(token: string): TokenPayload | null {
  try {
    const part = token.split('.')[1] ?? ''
    const bytes = Uint8Array.from(atob(part.replace(/-/g, '+').replace(/_/g, '/')), (char) => char.charCodeAt(0))
    const payload: unknown = JSON.parse(new TextDecoder().decode(bytes))
    return typeof payload === 'object' && payload !== null ? (payload as TokenPayload) : null
  } catch {
    return null
  }
}

export const userOfToken = (token: string | null): string | null => (token && decodeJwtPayload(token)?.sub) || null

/** A token without an expiry counts as lasting. */
export function isTokenValidFor(token: string | null, milliseconds: number): boolean {
  const payload = token ? decodeJwtPayload(token) : null
  if (!payload?.sub) return false
  return typeof payload.exp !== 'number' || payload.exp * 1000 > Date.now() + milliseconds
}

/** Stores a renewed access token; without a new refresh token the present one stays. */
export function storeTokens(access: string, refresh?: string): void {
  void keepTokens(access, refresh || getTokens().refresh)
}

/** Stores the tokens of a new sign-in, and waits for the phone shell's copy. */
export async function saveTokens(access: string, refresh?: string): Promise<void> {
  session += 1
  removeStored(UNTOLD_SIGN_OUT)
  await keepTokens(access, refresh || null)
}

async function keepTokens(access: string, refresh: string | null): Promise<void> {
  tokens = { access, refresh }
  writeStored(StorageKeys.ACCESS_TOKEN, access)
  if (refresh) writeStored(StorageKeys.REFRESH_TOKEN, refresh)
  else removeStored(StorageKeys.REFRESH_TOKEN)
  writeSignedInCookie('1', new Date(Date.now() + 720 * 3600 * 1000))
  await mirror(async (preferences) => {
    await preferences.set(StorageKeys.ACCESS_TOKEN, access)
    if (refresh) await preferences.set(StorageKeys.REFRESH_TOKEN, refresh)
    else await preferences.remove(StorageKeys.REFRESH_TOKEN)
  })
}

export function clearTokens(): void {
  session += 1
  tokens = none
  removeStored(StorageKeys.ACCESS_TOKEN)
  removeStored(StorageKeys.REFRESH_TOKEN)
  writeSignedInCookie('', new Date(0))
  void mirror(async ({ remove }) => {
    await remove(StorageKeys.ACCESS_TOKEN)
    await remove(StorageKeys.REFRESH_TOKEN)
  })
}

type Preferences = NonNullable<ReturnType<typeof phoneBridge>>['preferences']

/** The phone shell's own store outlives the web view's; a failure there never stops the page. */
async function mirror(work: (preferences: Preferences) => Promise<void>): Promise<void> {
  const preferences = phoneBridge()?.preferences
  if (!preferences) return
  await work(preferences).catch(() => undefined)
}

export async function restoreNativeTokens(): Promise<void> {
  await mirror(async (preferences) => {
    const [access, refresh, email] = await Promise.all(
      [StorageKeys.ACCESS_TOKEN, StorageKeys.REFRESH_TOKEN, rememberedEmail].map((key) => preferences.get(key)),
    )
    if (access) writeStored(StorageKeys.ACCESS_TOKEN, access)
    if (refresh) writeStored(StorageKeys.REFRESH_TOKEN, refresh)
    if (email) writeStored(rememberedEmail, email)
    tokens = storedTokens()
  })
}

/** Tells the product's other sites that somebody is signed in; it opens nothing. */
function writeSignedInCookie(value: string, expires: Date): void {
  const host = location.hostname
  const isProductHost = productDomain !== '' && (host === productDomain || host.endsWith(`.${productDomain}`))
  const domain = isProductHost ? `; domain=.${productDomain}` : ''
  // biome-ignore lint/suspicious/noDocumentCookie: the Cookie Store API is missing in web views that the shells use
  document.cookie = `has_auth=${value}; expires=${expires.toUTCString()}; path=/; SameSite=Lax; Secure${domain}`
}

export type ForeignChange = 'ended' | 'other-user'

const listeners = new Set<(change: ForeignChange) => void>()

/**
 * Takes over what another tab has done to the tokens: a renewal silently, the end of the session or another user
 * with a word to the listeners. False when this page's session is no longer the one it was.
 */
export function followOtherTabs(): boolean {
  const mine = getTokens()
  const stored = storedTokens()
  if (stored.access === mine.access && stored.refresh === mine.refresh) return true
  // Two keys are written one after the other; a lone refresh token is half of a change.
  if (!stored.access && stored.refresh) return true
  const isSameUser = stored.access !== null && userOfToken(stored.access) === userOfToken(mine.access)
  tokens = stored
  if (isSameUser && mine.access) return true
  session += 1
  for (const listener of listeners) listener(stored.access ? 'other-user' : 'ended')
  return false
}

export function onForeignChange(listener: (change: ForeignChange) => void): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}
