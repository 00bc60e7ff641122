/*
 * Sends requests to the service and turns each unsuccessful answer into a thrown error. `apiFetch`
 * fixes headers and company once through `settle`, then loops over `attemptOnce`, which adds the
 * current token, renews it after a 401 and reports maintenance or changed access. The loop decides
 * from the error whether to pause and send again: reads after server or network failures, keyed
 * writes only after a lost answer. Headers settled at the start are shared by all attempts, while
 * the token is read anew for each.
 */
import { MAINTENANCE } from '#domain/access-denials.ts'
import { browserNetworkFailures, MAYBE_DONE } from '#domain/failures.ts'
import { currentWorkspaceId } from '../company/current-id.ts'
import { appLogger } from '../logger.ts'
import { detectPlatform } from '../platform/platform.ts'
import { apiBaseUrl, apiUrl } from '../settings.ts'
import { ApiError, errorFromAnswer, refreshUnavailable, sessionExpired, workspaceMissing } from './api-error.ts'
import { fetchWithTimeout, type Sent } from './fetch-with-timeout.ts'
import { setMaintenance } from './maintenance.ts'
import { noteOwnWrite } from './own-writes.ts'
import { isSessionPath, isSessionRefreshUnavailable, refreshSession } from './refresh-session.ts'
import { needsWorkspace, workspaceIdFromRequest } from './request-workspace.ts'
import { getTokens, userOfToken } from './tokens.ts'

export interface ApiOptions extends Sent {
  /** Whether failed attempts are repeated; on for reads, off for writes. */
  retry?: boolean
  /**
   * Counts attempts with the first one included: 3 means at most two repeats.
   */
  maxRetries?: number
  /**
   * Multiplied by the number of the attempt that failed, so the default waits 1000 ms, then 2000
   * ms.
   */
  retryDelay?: number
  /**
   * Limits each single fetch, not the whole call. The fetch after a token renewal gets the full
   * time again.
   */
  timeoutMs?: number
  /** The request is meant for the user, whatever the company. */
  isWorkspaceOptional?: boolean
}

/**
 * Matched anywhere in the path, query included. `/ai/` needs both slashes, so `/api/accounts`
 * doesn't fall under it.
 */
const slowPaths = [
  '/ai/',
  '/ocr',
  '/smart-fill',
  '/ai-parse',
  '/api/agent/chat',
  '/api/contracts/ingestion',
  '/trial-balance-ai-explain',
  '/ai-analysis',
]

export const requestTimeoutFor = (path: string): number =>
  slowPaths.some((part) => path.includes(part)) ? 180_000 : 15_000

/** Tokens stand in a few addresses, and are longer than any name or id. */
const withoutSecrets = (path: string): string => path.replace(/[\w-]{40,}/g, '***')

/**
 * The first text is the beginning of the message that `fetchWithTimeout` throws; changing it there
 * would stop time-outs from being repeated. Entries must be in lower case, as they are compared
 * with a lowered message.
 */
const networkFailures = ['请求超时', ...browserNetworkFailures]

export function isRetryableNetworkError(error: unknown): boolean {
  if (!(error instanceof Error)) return false
  const message = error.message.toLowerCase()
  return error.name === 'AbortError' || networkFailures.some((text) => message.includes(text))
}

/**
 * 503 and 408 qualify, 404 doesn't. An `ApiError` without a status, or with `skipRetry`, is final.
 */
const isWorthRepeating = (error: unknown): boolean =>
  error instanceof ApiError
    ? !error.skipRetry && error.status !== undefined && (error.status >= 500 || error.status === 408)
    : isRetryableNetworkError(error)

/** The connection broke, or a proxy lost the process behind it: another one may answer by now. */
const isCutOff = (error: unknown): boolean =>
  error instanceof ApiError ? error.status === 502 : error instanceof TypeError && navigator.onLine

/**
 * Answers only with a success; everything else rejects, mostly with an `ApiError`. A write with a key whose answer was
 * lost is sent again, and refused where the service can't tell that it was there before.
 */
export async function apiFetch(path: string, options: ApiOptions = {}): Promise<Response> {
  const { retry, maxRetries = 3, retryDelay = 1000, timeoutMs, isWorkspaceOptional, ...init } = options
  const method = init.method ?? 'GET'
  const isRepeated = retry ?? method === 'GET'
  // Settled once: a repeat after a switch of company or user must not ask the old question there.
  const user = userOfToken(getTokens().access)
  const settled = settle(path, init, isWorkspaceOptional)
  // An explicit `retry`, even `true`, leaves the key out of account. Without a known user the
  // later check for a change of user couldn't be made.
  const isKeyed = retry === undefined && user && settled.headers.has('idempotency-key')
  // The latest cut-off error. After a 502 answered on repeat by `MAYBE_DONE`, the caller gets this
  // 502, since the outcome of the write is still unknown.
  let lost: unknown

  for (let attempt = 1; ; attempt += 1) {
    try {
      return await attemptOnce(path, settled, timeoutMs ?? requestTimeoutFor(path), attempt)
    } catch (error) {
      // Comes first, so that a call given up by its caller is neither logged as a failure nor sent
      // again.
      if (init.signal?.aborted) throw error
      const errorName = error instanceof Error ? error.name : typeof error
      appLogger.error('[api-client] request failed', error, {
        url: withoutSecrets(path),
        method,
        attempt,
        errorName,
        apiBaseUrl,
      })
      if (error instanceof ApiError && error.code === MAYBE_DONE) throw lost
      const isLost = isKeyed && isCutOff(error)
      // A keyed write that gets a 503 stops here: the service did answer, so nothing was lost, and
      // writes aren't repeated by default.
      if (attempt >= maxRetries || !(isLost || (isRepeated && isWorthRepeating(error)))) throw error
      if (isLost) {
        lost = error
        // Set on the shared headers, so it goes with every later attempt.
        settled.headers.set('x-sent-before', '1')
      }
    }
    // Stands outside the `try`, so an abort during the wait leaves the loop at once.
    await pause(retryDelay * attempt, init.signal)
    // Compares users, not tokens: a token renewed for the same user during the pause may go on, a
    // sign-out or another user may not.
    if (user && userOfToken(getTokens().access) !== user) throw sessionExpired()
  }
}

function settle(path: string, init: Sent, isWorkspaceOptional?: boolean): Sent & { headers: Headers } {
  // A copy, which leaves the caller's headers unchanged when marks are added later.
  const headers = new Headers(init.headers)
  // For a form the browser writes this header itself, with the boundary that separates the parts.
  if (init.body instanceof FormData) headers.delete('Content-Type')
  else headers.set('Content-Type', 'application/json')
  if (!headers.has('x-workspace-id')) {
    const workspaceId = workspaceIdFromRequest(path, init.body) ?? currentWorkspaceId()
    if (workspaceId) headers.set('x-workspace-id', workspaceId)
    else if (!isWorkspaceOptional && needsWorkspace(path)) throw workspaceMissing()
  }
  // The caller may override `credentials`, but the settled headers come last and win.
  return { credentials: 'include', ...init, headers }
}

/**
 * Copies the headers for each send, so a renewed token replaces the refused one and the settled
 * headers stay free of tokens.
 */
function withToken(init: Sent, token: string | null): Sent {
  const headers = new Headers(init.headers)
  if (token) headers.set('Authorization', `Bearer ${token}`)
  headers.set('x-zelm-channel', detectPlatform().isPhoneShell ? 'mobile_chat' : 'web_chat')
  return { ...init, headers }
}

async function attemptOnce(path: string, init: Sent, limit: number, attempt: number): Promise<Response> {
  const { access } = getTokens()
  const log = { url: apiUrl(withoutSecrets(path)), method: init.method ?? 'GET', attempt }
  appLogger.debug('[api-client] request', {
    ...log,
    hasAccessToken: access !== null,
    workspaceId: currentWorkspaceId(),
  })
  let response = await fetchWithTimeout(apiUrl(path), withToken(init, access), limit)
  appLogger.debug('[api-client] response', { ...log, status: response.status, ok: response.ok })
  // Renews once only: a second 401 falls through to the error below instead of looping. The
  // refused token is passed on so that `refreshSession` can tell whether it has been replaced
  // meanwhile.
  if (response.status === 401 && !isSessionPath(path)) {
    const renewed = await renewedToken(path, access)
    response = await fetchWithTimeout(apiUrl(path), withToken(init, renewed), limit)
  }
  // Also noted for failed writes. It reads only headers, so the body is left for
  // `errorFromAnswer`.
  if (log.method !== 'GET') noteOwnWrite(response)
  if (response.ok) return response
  const error = await errorFromAnswer(response)
  if (error.code === MAINTENANCE) setMaintenance(true)
  if (path !== ownMembership && showsChangedAccess(error, log.method)) {
    // Taken from the request, because the current company may have changed while the answer was on
    // its way.
    const workspaceId = new Headers(init.headers).get('x-workspace-id')
    window.dispatchEvent(new CustomEvent('workspace:access-changed', { detail: { workspaceId } }))
  }
  throw error
}

/**
 * Compared as a whole, so the same address with a query would not count as this one.
 */
const ownMembership = '/api/workspace-members/me'

/** A list may be closed to somebody for good, but no screen offers a write that its user may not make. */
const showsChangedAccess = ({ reasonCode }: ApiError, method: string): boolean =>
  reasonCode !== undefined && (reasonCode !== 'PERMISSION_NOT_GRANTED' || method !== 'GET')

/**
 * Translates the results of `refreshSession`: no token means that the session is over, a renewal
 * that couldn't be tried becomes its own error, and other errors pass unchanged.
 */
async function renewedToken(path: string, refused: string | null): Promise<string> {
  appLogger.debug('[api-client] Got 401, attempting token refresh')
  const token = await refreshSession(path, refused).catch((error: unknown) => {
    throw isSessionRefreshUnavailable(error) ? refreshUnavailable() : error
  })
  if (!token) throw sessionExpired()
  appLogger.debug('[api-client] Retry with new access token')
  return token
}

/**
 * Needs a signal that hasn't aborted yet, as its event comes only once. `apiFetch` checks that
 * just before, with no `await` in between.
 */
function pause(milliseconds: number, signal?: AbortSignal | null): Promise<void> {
  return new Promise((resolve, reject) => {
    const giveUp = () => {
      clearTimeout(timer)
      reject(new DOMException('The caller gave up the request', 'AbortError'))
    }
    const timer = setTimeout(() => {
      // Without this, each pause would leave a listener on a signal that may outlive the call.
      signal?.removeEventListener('abort', giveUp)
      resolve()
    }, milliseconds)
    signal?.addEventListener('abort', giveUp, { once: true })
  })
}
