import { startTransition, useEffect, useState } from 'react'
import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { getDefaultLandingPage } from '#client/core/preferences/index.ts'
import { readStored, StorageKeys } from '#client/core/storage.ts'
import { hasPage, homePath } from '#client/shell/pages.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { publicPages } from './pages.ts'

function usePreferredPage(): string {
  const [preferred, setPreferred] = useState(getDefaultLandingPage)
  useEffect(() => {
    const follow = (event: Event) => {
      const path = (event as CustomEvent<{ path?: unknown } | null>).detail?.path
      if (typeof path === 'string') setPreferred(path)
    }
    window.addEventListener('zelm:preferences-landing-synced', follow)
    return () => window.removeEventListener('zelm:preferences-landing-synced', follow)
  }, [])
  return hasPage(preferred) ? preferred : homePath()
}

/** Decides where the bare address leads. */
export function RootRedirect() {
  const navigate = useNavigate()
  const { user, loading } = useAuth()
  const preferred = usePreferredPage()

  const entrance = publicPages['/landing'] && !readStored(StorageKeys.HAS_VISITED) ? '/landing' : '/auth'
  const target = loading ? undefined : user ? preferred : entrance

  useEffect(() => {
    if (target) startTransition(() => void navigate(target, { replace: true }))
  }, [target, navigate])

  return <LoadingIndicator size="large" tone="primary" className="h-dvh bg-background" />
}
