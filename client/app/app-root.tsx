/*
 * Stacks the providers and background helpers that surround the routed pages. Providers run from
 * the outside in: script conversion, theme, query cache, the reading-again callback, error
 * boundary, address, session and workspace. Helpers that draw nothing or only a dialog stand
 * beside the pages, at the depth where the contexts they read exist. Dialogs and the connection
 * notice load as separate scripts, so the first page doesn't carry them.
 */
import { QueryClientProvider } from '@tanstack/react-query'
import { ThemeProvider } from 'next-themes'
import { lazy, type ReactNode, Suspense, useDeferredValue, useEffect } from 'react'
import { useNavigate } from 'react-router'
import { AuthProvider, useAuth } from '#client/core/auth/auth-provider.tsx'
import { queryClient, readAgain } from '#client/core/cache/client.ts'
import { isAlwaysLight } from '#client/core/page-paths.ts'
import { followAppLinks } from '#client/core/platform/app-links.ts'
import { useDesktopUpdater } from '#client/core/platform/desktop-updater.ts'
import { syncPreferencesFromServer } from '#client/core/preferences/index.ts'
import { ScriptConversionBootstrap } from '#client/core/preferences/script-variant.tsx'
import { StorageKeys } from '#client/core/storage.ts'
import { WorkspaceProvider } from '#client/core/workspace/workspace-provider.tsx'
import { AddressProvider, useAddress } from '#client/shell/address.tsx'
import { ErrorBoundary } from '#client/shell/recovery/error-boundary.tsx'
import { ReadAgain } from '#client/ui/slow-note.tsx'
import { Toaster } from '#client/ui/toaster.tsx'
import { whenIdle } from '#client/ui/when-idle.ts'
import { AppRoutes } from './app-routes.tsx'
import { ThemeSyncListener } from './theme-sync-listener.tsx'

const fetchIndicator = () => import('#client/core/offline/offline-indicator.tsx')

/** No page waits for it, unless the connection is gone already. */
const OfflineIndicator = lazy(async () => {
  // While online, the script waits for an idle moment; started offline, the wait is skipped,
  // because then the notice is what people need first.
  if (navigator.onLine) await new Promise<void>((idle) => whenIdle(idle))
  return fetchIndicator().catch(async () => {
    // React keeps the outcome of a lazy import, so a rejection would stay for good. The promise
    // therefore stays pending until the browser reports a connection, and then the script is asked
    // for once more.
    await new Promise((isBack) => window.addEventListener('online', isBack, { once: true }))
    return fetchIndicator()
  })
})
const TermsUpdateDialog = lazy(() => import('./terms-update-dialog.tsx'))
const SignInAgainDialog = lazy(() => import('./sign-in-again-dialog.tsx'))

function TermsConsent() {
  const { user, needsTermsConsent } = useAuth()
  if (!user || !needsTermsConsent) return null
  return (
    <Suspense fallback={null}>
      <TermsUpdateDialog />
    </Suspense>
  )
}

/**
 * Stands next to the pages instead of replacing them, so they stay mounted under the dialog. Its
 * own Suspense keeps the wait for the script from blanking what surrounds it.
 */
function SignInAgain() {
  const { isInterrupted } = useAuth()
  return (
    isInterrupted && (
      <Suspense fallback={null}>
        <SignInAgainDialog />
      </Suspense>
    )
  )
}

function OwnPreferences() {
  const userId = useAuth().user?.id
  // Depends on the id and not on the user object: a refreshed object for the same account causes
  // no second sync, while another account does.
  useEffect(() => {
    if (userId) void syncPreferencesFromServer()
  }, [userId])
  return null
}

/** Only for people at work: the sign-in page says by itself when the service can't be reached. */
function ConnectionNotice() {
  const { user } = useAuth()
  return (
    user && (
      <Suspense fallback={null}>
        <OfflineIndicator />
      </Suspense>
    )
  )
}

function AppLinks() {
  const navigate = useNavigate()
  useEffect(() => followAppLinks((path) => void navigate(path)), [navigate])
  return null
}

/** Changes together with the page, which stays on the screen until the next one has been fetched. */
function Theme({ children }: { children: ReactNode }) {
  const address = useDeferredValue(useAddress())
  return (
    <ThemeProvider
      attribute="class"
      storageKey={StorageKeys.THEME_MODE}
      enableColorScheme={false}
      {...(isAlwaysLight(address) && { forcedTheme: 'light' })}
    >
      {children}
    </ThemeProvider>
  )
}

/**
 * Components that call useAuth have to stay below AuthProvider. The Toaster stands outside the
 * error boundary, so messages can still appear after a page has thrown.
 */
export function AppRoot() {
  useDesktopUpdater()
  return (
    <ScriptConversionBootstrap>
      <Theme>
        <ThemeSyncListener />
        <QueryClientProvider client={queryClient}>
          <ReadAgain value={() => void readAgain()}>
            <Toaster />
            <ErrorBoundary>
              <AddressProvider>
                <AppLinks />
                <AuthProvider>
                  <OwnPreferences />
                  <TermsConsent />
                  <SignInAgain />
                  <WorkspaceProvider>
                    <ConnectionNotice />
                    <AppRoutes />
                  </WorkspaceProvider>
                </AuthProvider>
              </AddressProvider>
            </ErrorBoundary>
          </ReadAgain>
        </QueryClientProvider>
      </Theme>
    </ScriptConversionBootstrap>
  )
}
