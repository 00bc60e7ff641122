/*
 * Hands the session held in authStore to the components below and ties it to the browser. On
 * mounting it listens for expiry, for changes by other tabs and for the page coming back into
 * view, then restores the stored session; unmounting undoes all of this. Components read the
 * result and the actions through useAuth.
 */
import { createContext, type ReactNode, useContext, useEffectEvent, useLayoutEffect, useMemo } from 'react'
import { useStore } from 'zustand'
import { followOtherTabs, getTokens, isTokenValidFor, onForeignChange } from '../request/tokens.ts'
import { isWebsiteHost } from '../sites.ts'
import {
  type AuthState,
  acceptTerms,
  authStore,
  completeSignIn,
  endSession,
  followForeignChange,
  refreshUser,
  restoreSession,
  resumeSession,
  signIn,
  signOut,
  stopRenewals,
  verifyMfa,
} from './session.ts'
import { useGoToSignIn } from './sign-in-address.ts'

const actions = { signIn, signOut, refreshUser, acceptTerms, verifyMfa, completeSignIn }

export type AuthContextValue = Pick<
  AuthState,
  'user' | 'loading' | 'needsTermsConsent' | 'isUnreachable' | 'isInterrupted'
> &
  typeof actions

const AuthContext = createContext<AuthContextValue | null>(null)

/** Pre-rendering passes and the marketing website have no use for a session. */
const isSessionWanted = (): boolean => new URLSearchParams(location.search).get('prerender') !== '1' && !isWebsiteHost()

/**
 * Adopts what other tabs have stored before it reads the tokens, so a token renewed elsewhere
 * isn't renewed again. It resumes the session only if there is a refresh token and the access
 * token won't hold for another 60,000 ms.
 */
function renewWhenSeen(): void {
  if (document.visibilityState !== 'visible') return
  followOtherTabs()
  const { access, refresh } = getTokens()
  if (refresh && !isTokenValidFor(access, 60_000)) void resumeSession()
}

/** Owns the signed-in user for everything below it; stands inside the router. */
export function AuthProvider({ children }: { children: ReactNode }) {
  const state = useStore(authStore)
  const goToSignIn = useGoToSignIn()

  // An effect event sees the present goToSignIn although the listener is registered just once.
  const endAsAnnounced = useEffectEvent((event: Event) => {
    endSession()
    if (event instanceof CustomEvent && event.detail?.isWished && !authStore.getState().isInterrupted) goToSignIn()
  })

  // Ahead of the effects below, which fetch scripts: whose session it is decides what is read next.
  useLayoutEffect(() => {
    // Nobody will restore a session here, so loading has to end at once or the page would go on
    // waiting.
    if (!isSessionWanted()) return authStore.setState({ loading: false })
    const controller = new AbortController()
    const { signal } = controller
    const unfollow = onForeignChange(followForeignChange)
    window.addEventListener('auth:session-expired', endAsAnnounced, { signal })
    window.addEventListener('storage', () => followOtherTabs(), { signal })
    document.addEventListener('visibilitychange', renewWhenSeen, { signal })
    // Comes after the listeners, so that an expiry announced during the restoring is heard.
    void restoreSession()
    return () => {
      controller.abort()
      unfollow()
      stopRenewals()
    }
  }, [])

  const { user, loading, needsTermsConsent, isUnreachable, isInterrupted } = state

  // The store also holds fields that aren't passed on, such as `hasExpired`; a change in those
  // alone leaves the value, and so its readers, untouched.
  const value = useMemo(
    () => ({ user, loading, needsTermsConsent, isUnreachable, isInterrupted, ...actions }),
    [user, loading, needsTermsConsent, isUnreachable, isInterrupted],
  )
  return <AuthContext value={value}>{children}</AuthContext>
}

export function useAuth(): AuthContextValue {
  const value = useContext(AuthContext)
  if (!value) throw new Error('useAuth must be used within AuthProvider')
  return value
}
