import { startTransition, useEffect, useState } from 'react'
import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { getDefaultLandingPage, useSyncedPreference } from '#client/core/preferences/index.ts'
import { getTokens } from '#client/core/request/tokens.ts'
import { isMarketingLandingHost } from '#client/core/sites.ts'
import { readStored, StorageKeys } from '#client/core/storage.ts'
import { hasPage } from '#client/shell/pages.ts'
import { isDesktopShell, isNativeShellPlatform } from '#client/shell/site-links.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { openPageAt } from './pages.ts'

function usePreferredPage(): string {
  const [preferred, setPreferred] = useState(getDefaultLandingPage)
  useSyncedPreference('landing', ({ path }) => {
    if (typeof path === 'string') setPreferred(path)
  })
  return hasPage(preferred) ? preferred : '/dashboard'
}

/** Whoever comes from a page of the website has seen what the product is, and wants to go in. */
const comesFromWebsite = () =>
  URL.canParse(document.referrer) && isMarketingLandingHost(new URL(document.referrer).hostname)

/** Inside the shells the sign-in page comes first, also for those who are signed in: it lets them pass. */
function startingPage(preferred: string | undefined): string {
  const isFirstVisit = !readStored(StorageKeys.HAS_VISITED) && !comesFromWebsite()
  if (isMarketingLandingHost(location.hostname)) return '/landing'
  if (isDesktopShell() || isNativeShellPlatform()) return '/auth'
  return preferred ?? (isFirstVisit ? '/landing' : '/auth')
}

/** Decides where the bare address leads. */
export function RootRedirect() {
  const navigate = useNavigate()
  const { user, loading } = useAuth()
  const preferred = usePreferredPage()

  const target = loading ? undefined : startingPage(user ? preferred : undefined)

  // Fetched while the service is asked whether somebody is signed in.
  useEffect(() => {
    if (!getTokens().access)
      openPageAt(startingPage(undefined))
        ?.load()
        .catch(() => undefined)
  }, [])
  useEffect(() => {
    if (target) startTransition(() => void navigate(target, { replace: true }))
  }, [target, navigate])

  return <LoadingIndicator size="large" tone="primary" className="h-dvh bg-background" />
}
