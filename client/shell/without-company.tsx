import { Suspense } from 'react'
import { Link, Navigate, Route, Routes } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { TooltipProvider } from '#client/ui/tooltip.tsx'
import { useAddress } from './address.tsx'
import { BrandMark } from './brand-mark.tsx'
import { hasConsole } from './menus/console-pages.ts'
import { pageAt } from './pages.ts'
import { ErrorBoundary } from './recovery/error-boundary.tsx'
import { FrozenRouter } from './tabs/frozen-router.tsx'

/**
 * Operators of the platform begin in its console. The first company is founded, or an invitation accepted, where companies are chosen. Only one's own account is open
 * without any: whoever has left the last company must be able to take their data along and close it.
 */
export function WithoutCompany() {
  const address = useAddress()
  const { user } = useAuth()
  const found = pageAt(address.pathname)
  const beginning = user?.is_operator && hasConsole() ? '/admin' : '/workspace/select'
  if (!found?.pattern.startsWith('/settings/account')) return <Navigate replace to={beginning} />
  return (
    <TooltipProvider>
      <div className="flex h-dvh flex-col bg-background">
        <header className="flex items-center justify-between gap-4 border-b px-4 py-2 sm:px-6">
          <BrandMark showName />
          <Button asChild variant="ghost" size="sm">
            <Link to="/workspace/select">选择工作区</Link>
          </Button>
        </header>
        <main className="min-h-0 flex-1 overflow-y-auto">
          <FrozenRouter location={address}>
            <ErrorBoundary>
              <Suspense fallback={<LoadingIndicator size="large" tone="primary" className="h-64" />}>
                <Routes>
                  <Route path={found.pattern} element={<found.page.Page />} />
                </Routes>
              </Suspense>
            </ErrorBoundary>
          </FrozenRouter>
        </main>
      </div>
    </TooltipProvider>
  )
}
