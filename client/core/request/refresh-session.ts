import { appLogger } from '../logger.ts'
import { isAuthPagePath } from '../page-paths.ts'
import { apiUrl } from '../settings.ts'
import { isWebsiteHost } from '../sites.ts'
import { readStored } from '../storage.ts'
import {
  clearTokens,
  followOtherTabs,
  getTokens,
  isTokenValidFor,
  sessionNumber,
  storeTokens,
  UNTOLD_SIGN_OUT,
  userOfToken,
} from './tokens.ts'

const TIME_LIMIT = 15_000

/** The session may well live on; there is just no telling for now. */
export class SessionRefreshUnavailableError extends Error {
  override name = 'SessionRefreshUnavailableError'
  constructor(message = '暂时无法刷新登录状态') {
    super(message)
  }
}

export const isSessionRefreshUnavailable = (error: unknown): boolean =>
  error instanceof Error && error.name === 'SessionRefreshUnavailableError'

/** Paths on which a 401 speaks of the credentials sent, not of the access token. */
export const isSessionPath = (path: string): boolean =>
  path.startsWith('/api/auth/login') ||
  path.startsWith('/api/auth/refresh') ||
  (path.startsWith('/api/auth/') && (path.endsWith('/register') || path.includes('send-register-code')))

export const shouldAnnounceSessionExpiry = (path: string): boolean =>
  !isAuthPagePath(location) && !isWebsiteHost() && !isSessionPath(path)

/** `isWished` when the user has asked for the sign-in page. */
export const announceSessionExpiry = ({ isWished = false } = {}): void => {
  window.dispatchEvent(new CustomEvent('auth:session-expired', { detail: { isWished } }))
}

let running: { session: number; renewal: Promise<string | null> } | undefined

/**
 * A new access token, or null when the session is over. `refused` is the token that the service has just turned
 * down: an answer that arrives after the renewal it would ask for finds the new token here at once.
 */
export function refreshSession(path = '', refused?: string | null): Promise<string | null> {
  const session = sessionNumber()
  if (running?.session === session) return running.renewal
  const present = getTokens().access
  if (refused && present && present !== refused) {
    return Promise.resolve(userOfToken(present) === userOfToken(refused) ? present : null)
  }
  const renewal = onlyOneTab(() => renew(path, present, session)).finally(() => {
    if (running?.renewal === renewal) running = undefined
  })
  running = { session, renewal }
  return renewal
}

/** A refresh token is good for one renewal, and all tabs share it. */
async function onlyOneTab(work: () => Promise<string | null>): Promise<string | null> {
  if (!navigator.locks) return work()
  const patience = AbortSignal.timeout(3 * TIME_LIMIT)
  let hasBegun = false
  try {
    return await navigator.locks.request('zelm-session-renewal', { signal: patience }, () => {
      hasBegun = true
      return work()
    })
  } catch (error) {
    throw hasBegun ? error : new SessionRefreshUnavailableError()
  }
}

async function renew(path: string, spent: string | null, session: number): Promise<string | null> {
  if (!followOtherTabs() || sessionNumber() !== session) return null
  const { access, refresh } = getTokens()
  if (access !== spent && isTokenValidFor(access, 0)) return access

  const shared = await sharedSession()
  if (!isStillOurs(session)) return null
  // The cookie is shared with the product's other sites, where somebody else may have signed in.
  if (shared.access && (!access || userOfToken(shared.access) === userOfToken(access))) {
    storeTokens(shared.access)
    appLogger.debug('[api-client] Shared session refresh success')
    return shared.access
  }
  if (refresh) return spendRefreshToken(refresh, session)
  if (!shared.isAnswered) {
    appLogger.debug('[api-client] Session check unavailable and no refresh token')
    throw new SessionRefreshUnavailableError()
  }
  appLogger.debug('[api-client] No refresh token available (not logged in)')
  clearTokens()
  // Whoever was never signed in has no session to lose.
  if (access && shouldAnnounceSessionExpiry(path)) announceSessionExpiry()
  return null
}

/** Signed out or signed in anew while an answer was under way: then the answer must not be stored. */
const isStillOurs = (session: number): boolean => followOtherTabs() && sessionNumber() === session

interface TokenAnswer {
  access?: string
  refresh?: string
}

async function readTokens(response: Response): Promise<TokenAnswer> {
  const body = (await response.json()) as Record<string, unknown> | null
  const text = (...names: string[]) =>
    names.map((name) => body?.[name]).find((value): value is string => typeof value === 'string' && value !== '')
  return { access: text('accessToken', 'access_token'), refresh: text('refreshToken', 'refresh_token') }
}

async function sharedSession(): Promise<{ isAnswered: boolean; access?: string }> {
  if (readStored(UNTOLD_SIGN_OUT)) return { isAnswered: true }
  try {
    const signal = AbortSignal.timeout(TIME_LIMIT)
    const response = await fetch(apiUrl('/api/auth/session'), { credentials: 'include', signal })
    if (response.ok) return { isAnswered: true, access: (await readTokens(response)).access }
    return { isAnswered: response.status === 401 || response.status === 403 }
  } catch {
    return { isAnswered: false }
  }
}

async function spendRefreshToken(token: string, session: number): Promise<string | null> {
  appLogger.debug('[api-client] Attempting token refresh...')
  const response = await askForTokens(token)
  if (!isStillOurs(session)) return null
  const { status, statusText } = response
  if (status === 401 || status === 403) {
    appLogger.error('[api-client] Token refresh failed', undefined, { status, statusText })
    clearTokens()
    announceSessionExpiry()
    return null
  }
  if (!response.ok) {
    appLogger.error('[api-client] Token refresh unavailable', undefined, { status, statusText })
    throw new SessionRefreshUnavailableError()
  }
  // The sign-in page of a hotel network also answers 200.
  const { access, refresh } = await readTokens(response).catch((): TokenAnswer => ({}))
  if (!isStillOurs(session)) return null
  if (!access) throw new SessionRefreshUnavailableError()
  storeTokens(access, refresh)
  appLogger.debug('[api-client] Token refresh success')
  return access
}

async function askForTokens(token: string): Promise<Response> {
  try {
    return await fetch(apiUrl('/api/auth/refresh'), {
      method: 'POST',
      credentials: 'include',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ token }),
      signal: AbortSignal.timeout(TIME_LIMIT),
    })
  } catch (error) {
    appLogger.error('[api-client] Token refresh unreachable', error)
    throw new SessionRefreshUnavailableError()
  }
}
