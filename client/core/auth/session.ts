import { createStore } from 'zustand/vanilla'
import {
  type OwnPasswordWanted,
  profileApi,
  type SecondFactorWanted,
  type SessionTokens,
  secondFactorApi,
  sessionApi,
} from '#domain/account/api.ts'
import { CURRENT_TERMS_VERSION } from '#domain/account/terms.ts'
import { failureFrom } from '#domain/failures.ts'
import { forgetCachedData } from '../cache/client.ts'
import { leaveWorkspace } from '../company/current-id.ts'
import { forgetDrafts } from '../kept-drafts.ts'
import { appLogger } from '../logger.ts'
import { unregisterPush } from '../native/push.ts'
import { call } from '../request/call.ts'
import { isSessionRefreshUnavailable, refreshSession } from '../request/refresh-session.ts'
import {
  clearTokens,
  decodeJwtPayload,
  type ForeignChange,
  getTokens,
  isTokenValidFor,
  restoreNativeTokens,
  saveTokens,
  sessionNumber,
  UNTOLD_SIGN_OUT,
  userOfToken,
} from '../request/tokens.ts'
import { readStored, removeStored, writeStored } from '../storage.ts'
import { type AuthUser, isSameRecord, userFromProfile } from './user.ts'

const RENEW_AHEAD = 60_000
const RETRY_AFTER = 30_000
const LONGEST_TIMER = 2 ** 31 - 1

export interface AuthState {
  user: AuthUser | null
  /** Until the start has decided whether somebody is signed in. */
  loading: boolean
  needsTermsConsent: boolean
  /** There are credentials, but the service can't be asked whose they are. Tried again every half minute. */
  isUnreachable: boolean
  /** The session ended by itself, and the user hasn't been told yet. */
  hasExpired: boolean
  /** The session ended over unsaved work: the page stays until its user has signed in again in another window. */
  isInterrupted: boolean
}

const signedOut: AuthState = {
  user: null,
  loading: false,
  needsTermsConsent: false,
  isUnreachable: false,
  hasExpired: false,
  isInterrupted: false,
}

export const authStore = createStore<AuthState>(() => ({ ...signedOut, loading: true }))

let timer: ReturnType<typeof setTimeout> | undefined
let lastRenewal = Number.NEGATIVE_INFINITY

export const stopRenewals = (): void => clearTimeout(timer)

function planRenewal(): void {
  stopRenewals()
  const { access } = getTokens()
  const expiry = access ? decodeJwtPayload(access)?.exp : undefined
  if (typeof expiry !== 'number') return
  const due = expiry * 1000 - Date.now() - RENEW_AHEAD
  // On a computer whose clock runs fast each new token looks spent.
  const soonest = lastRenewal + RETRY_AFTER - Date.now()
  timer = setTimeout(
    () => {
      if (getTokens().refresh) void resumeSession()
    },
    Math.min(Math.max(0, due, soonest), LONGEST_TIMER),
  )
}

function retryShortly(): void {
  stopRenewals()
  timer = setTimeout(() => void resumeSession(), RETRY_AFTER)
}

const FAREWELL = 'zelm_farewell'

/** Stands in storage from when somebody signs out or closes their account: in no tab is the session's end then news. */
export const expectFarewell = (isExpected: boolean): void => {
  if (isExpected) writeStored(FAREWELL, '1')
  else removeStored(FAREWELL)
}

function forgetUser(next: Partial<AuthState>): void {
  stopRenewals()
  leaveWorkspace()
  authStore.setState({ ...signedOut, ...next, ...(readStored(FAREWELL) && { hasExpired: false }) })
  forgetCachedData()
}

let holdsWork = (): boolean => false

/** Tells from now on whether this page would lose something with its user. */
export const keepPageWhile = (holds: () => boolean): void => {
  holdsWork = holds
}

/** Whether the page waits for its user to come back. */
function interrupt(): boolean {
  const isAwaited = authStore.getState().user !== null && !readStored(FAREWELL) && holdsWork()
  if (isAwaited) {
    stopRenewals()
    authStore.setState({ isInterrupted: true })
  }
  return isAwaited
}

/** The session is over without the user's doing; the guard of the page leads on to the sign-in page. */
export function endSession(): void {
  clearTokens()
  if (!interrupt()) forgetUser({ hasExpired: true })
}

/** For the user who would rather lose what isn't saved. */
export const leaveInterruptedPage = (): void => forgetUser({ hasExpired: true })

/** True once for each ended session, so that the user hears of it once. */
export function takeExpiry(): boolean {
  const { hasExpired } = authStore.getState()
  if (hasExpired) authStore.setState({ hasExpired: false })
  return hasExpired
}

/** Another tab has signed out or let in somebody else. */
export function followForeignChange(change: ForeignChange): void {
  const { user, isInterrupted } = authStore.getState()
  const hadUser = user !== null
  if (change === 'ended' && interrupt()) return
  if (isInterrupted && userOfToken(getTokens().access) === user?.id) return void resumeSession()
  forgetUser(change === 'ended' ? { hasExpired: hadUser } : { loading: hadUser })
  if (change === 'other-user') void resumeSession()
}

async function loadProfile(): Promise<void> {
  const number = sessionNumber()
  try {
    const answer = await call(profileApi.own)
    if (sessionNumber() !== number) return
    const { user: previous } = authStore.getState()
    const user = userFromProfile(answer)
    if (previous && previous.id !== user.id) forgetUser({ loading: true })
    if (!previous) expectFarewell(false)
    authStore.setState({
      ...signedOut,
      user: previous && isSameRecord(previous, user) ? previous : user,
      needsTermsConsent: answer.terms_accepted_version !== CURRENT_TERMS_VERSION,
    })
  } catch (error) {
    const isSuperseded = sessionNumber() !== number && getTokens().access !== null
    if (!isSuperseded) stayOrLeave(error)
    throw error
  }
}

function leaveSession(): void {
  if (getTokens().access || authStore.getState().user) endSession()
  else authStore.setState({ loading: false })
}

/** Only a refused token ends a session; anything else may pass. */
function stayOrLeave(error: unknown): void {
  if (failureFrom(error).status === 401) {
    leaveSession()
    return
  }
  appLogger.debug('[auth] profile fetch unavailable, keeping session')
  authStore.setState(({ user }) => ({ loading: false, isUnreachable: user === null }))
  retryShortly()
}

/** Brings the session up to date: a valid token, the user's record, the next renewal. */
export async function resumeSession(): Promise<void> {
  stopRenewals()
  const number = sessionNumber()
  if (!isTokenValidFor(getTokens().access, RENEW_AHEAD)) {
    lastRenewal = Date.now()
    const token = await refreshSession(profileApi.own.path).catch((error: unknown) => {
      if (!isSessionRefreshUnavailable(error)) throw error
      appLogger.debug('[auth] token refresh unavailable, retrying shortly')
      return undefined
    })
    const { access, refresh } = getTokens()
    if (!access && !refresh) return leaveSession()
    // Signed in anew meanwhile. Without an answer, though, the offline worker may still know the user.
    if (token === null || sessionNumber() !== number) return
  }
  await loadProfile().then(planRenewal, () => undefined)
}

/** For the user who doesn't want to wait for the next try. */
export function retrySession(): void {
  authStore.setState({ loading: true, isUnreachable: false })
  void resumeSession()
}

export async function restoreSession(): Promise<void> {
  await restoreNativeTokens()
  if (readStored(UNTOLD_SIGN_OUT)) await tellSignOut()
  await resumeSession()
}

/** Every finished sign-in comes here. Rejects when the user's record can't be read. */
export async function completeSignIn(
  tokens: Pick<SessionTokens, 'accessToken'> & Partial<SessionTokens>,
): Promise<void> {
  void saveTokens(tokens.accessToken, tokens.refreshToken)
  await loadProfile()
  planRenewal()
}

/** Reads the user's record anew; a failure leaves the present one. */
export const refreshUser = (): Promise<void> => loadProfile().catch(() => undefined)

type SignInResult = { error: Error | null } & Partial<SecondFactorWanted & OwnPasswordWanted>

const asError = (error: unknown): Error => (error instanceof Error ? error : new Error(String(error)))

export async function signIn(email: string, password: string): Promise<SignInResult> {
  try {
    const answer = await call(sessionApi.login, { body: { email, password } })
    if ('mfa_required' in answer) return { error: null, mfa_required: true, mfa_token: answer.mfa_token }
    if ('reset_token' in answer) return { error: null, ...answer }
    await completeSignIn(answer)
    return { error: null }
  } catch (error) {
    const emailDomain = email.split('@')[1] ?? null
    appLogger.error('[auth] sign-in failed', error, { endpoint: sessionApi.login.path, emailDomain })
    return { error: asError(error) }
  }
}

/** The second step of a sign-in. A spent backup code comes back replaced by a new one, even if what follows fails. */
export async function verifyMfa(
  mfaToken: string,
  code: string,
): Promise<{ error: Error | null; replacement_backup_code?: string }> {
  let replacement: string | undefined
  try {
    const answer = await call(secondFactorApi.verify, { body: { mfa_token: mfaToken, code } })
    replacement = answer.replacement_backup_code
    await completeSignIn(answer)
    return { error: null, replacement_backup_code: replacement }
  } catch (error) {
    return { error: asError(error), replacement_backup_code: replacement }
  }
}

const tellSignOut = (token?: string): Promise<void> =>
  call(sessionApi.logout, { body: { token }, timeoutMs: 5000 }).then(
    () => removeStored(UNTOLD_SIGN_OUT),
    (error: unknown) => appLogger.warn('Logout API call failed', { error: asError(error).message }),
  )

export async function signOut(): Promise<{ error: null }> {
  expectFarewell(true)
  await unregisterPush()
  writeStored(UNTOLD_SIGN_OUT, '1')
  await tellSignOut(getTokens().refresh ?? undefined)
  clearTokens()
  forgetDrafts()
  forgetUser({})
  return { error: null }
}

export async function acceptTerms(): Promise<void> {
  await call(profileApi.acceptTerms)
  authStore.setState({ needsTermsConsent: false })
}
