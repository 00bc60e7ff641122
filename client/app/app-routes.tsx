import { Activity, lazy, Suspense, useState } from 'react'
import { type Location, Navigate, Route, Routes, useLocation, useParams } from 'react-router'
import { RequireAuth } from '#client/core/auth/require-auth.tsx'
import { hasPage, homePath, pageAt } from '#client/shell/pages.ts'
import { FrozenRouter } from '#client/shell/tabs/frozen-router.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { isPublicPage } from '#domain/pages.ts'
import { NotFoundPage } from './not-found-page.tsx'
import { RootRedirect } from './root-redirect.tsx'

const loadShell = () => import('./signed-in-shell.tsx')
const SignedInShell = lazy(loadShell)

const PageLoadingFallback = () => <LoadingIndicator size="large" tone="primary" className="h-dvh" />

const workspaceChoice = '/workspace/select'
const isInShell = (pathname: string) => hasPage(pathname) && !isPublicPage(pathname) && pathname !== workspaceChoice

/** Choosing a company leads to the first page of its site, which this build may lack. */
const firstPages = ['/dashboard', '/hk-profits-tax-workpapers', '/mo-complementary-tax-workpapers']

function VoucherRedirect() {
  const id = useParams().id ?? ''
  return <Navigate replace to={`/journal-entries?id=${encodeURIComponent(id)}`} />
}

function PageOutsideShell() {
  const { pathname } = useLocation()
  const Page = pageAt(pathname)?.page.Page
  if (!Page) return <NotFoundPage />
  const page = (
    <Suspense fallback={<PageLoadingFallback />}>
      <Page />
    </Suspense>
  )
  return isPublicPage(pathname) ? page : <RequireAuth requireWorkspace={false}>{page}</RequireAuth>
}

/**
 * The shell stays, hidden, while a page outside it is on the screen: on the way to another workspace and back nothing
 * that was typed in its tabs is lost.
 */
export function AppRoutes() {
  const location = useLocation()
  const isShown = isInShell(location.pathname)
  const [lastInShell, setLastInShell] = useState<Location | null>(null)
  if (isShown && location !== lastInShell) setLastInShell(location)
  const shellLocation = isShown ? location : lastInShell

  return (
    <>
      {shellLocation && (
        <Activity mode={isShown ? 'visible' : 'hidden'}>
          <FrozenRouter location={shellLocation}>
            <RequireAuth>
              <Suspense fallback={<PageLoadingFallback />}>
                <SignedInShell />
              </Suspense>
            </RequireAuth>
          </FrozenRouter>
        </Activity>
      )}
      {!isShown && (
        <Routes>
          <Route path="/" element={<RootRedirect />} />
          {firstPages.map((path) => (
            <Route key={path} path={path} element={<Navigate replace to={homePath()} />} />
          ))}
          <Route path="/journal-entries/:id" element={<VoucherRedirect />} />
          <Route path="*" element={<PageOutsideShell />} />
        </Routes>
      )}
    </>
  )
}
