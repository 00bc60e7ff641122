import {
  Activity,
  lazy,
  type ReactNode,
  Suspense,
  useDeferredValue,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import {
  type Location,
  matchRoutes,
  Navigate,
  type RouteObject,
  useLocation,
  useNavigate,
  useParams,
  useRoutes,
} from 'react-router'
import { useStore } from 'zustand'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { currentWorkspaceId } from '#client/core/company/current-id.ts'
import { hasLegalSite, isEmbeddedShell, LegalSiteRedirect } from '#client/core/legal-site.tsx'
import { maintenanceStore } from '#client/core/request/maintenance.ts'
import { isUsSite, isWebsiteHost, RegionalSites, urlOnSite } from '#client/core/sites.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { usTaxIntake } from '#client/features/tax/pages.ts'
import { CreateFlowHost } from '#client/features/workspaces/create/create-flow-host.tsx'
import { workspaceChoice } from '#client/features/workspaces/pages.ts'
import { useAddress } from '#client/shell/address.tsx'
import { NotFoundPage } from '#client/shell/not-found-page.tsx'
import { hasPage, homePath, isBeginning, type LoadablePage, screenAt } from '#client/shell/pages.ts'
import { clientCapabilities, docsPageUrl, docsUrlForHash, openExternalUrl, siteUrl } from '#client/shell/site-links.ts'
import { FrozenRouter } from '#client/shell/tabs/frozen-router.tsx'
import { hasUnsavedWork } from '#client/shell/unsaved-work.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { awaitedNow, whenIdle } from '#client/ui/when-idle.ts'
import { consolePages, publicPages } from './pages.ts'
import { RootRedirect } from './root-redirect.tsx'

const loadShell = () => awaitedNow(import('./signed-in-shell.tsx'))
const SignedInShell = lazy(loadShell)
const SignedIn = lazy(() => import('./signed-in.tsx'))
const AdminConsole = lazy(() => import('#client/shell/admin/admin-console.tsx'))
const MaintenancePage = lazy(() => import('#client/shell/maintenance-page.tsx'))
const SuspendedPage = lazy(() => import('#client/shell/suspended-page.tsx'))
const LeaveWorkDialog = lazy(() => import('#client/shell/tabs/leave-work.tsx'))

const PageLoadingFallback = () => <LoadingIndicator size="large" tone="primary" className="h-dvh" />

const shown = ({ Page }: LoadablePage) => (
  <Suspense fallback={<PageLoadingFallback />}>
    <Page />
  </Suspense>
)

function VoucherRedirect() {
  const id = useParams().id ?? ''
  return <Navigate replace to={`/journal-entries?id=${encodeURIComponent(id)}`} />
}

/** For addresses that belong to another site. */
function GoTo({ url }: { url: string }) {
  const navigate = useNavigate()
  useEffect(() => {
    if (!hasUnsavedWork()) return location.replace(url)
    // Whoever would rather stay with what they have typed can't be left before an empty page.
    openExternalUrl(url)
    void navigate(-1)
  }, [url, navigate])
  return <PageLoadingFallback />
}

/** Earlier addresses of a page. */
function MovedTo({ path }: { path: string }) {
  return <Navigate replace to={path + useLocation().search} />
}

const entrances = ['/auth', '/register']
const leaflets = ['/landing', '/download', '/small-business-accounting']

/** The marketing website has no accounts: who wants to sign in there goes on to the app. */
function OnAppHost({ children }: { children: ReactNode }) {
  const { pathname, search } = useLocation()
  const url = siteUrl('app', pathname + search)
  // On one machine both may have the same address.
  const isElsewhere = new URL(url).origin !== location.origin
  return isWebsiteHost() && isElsewhere ? <GoTo url={url} /> : children
}

/** Where the app only accompanies an account, nothing is on offer. */
const Leaflet = ({ children }: { children: ReactNode }) =>
  clientCapabilities().companionMode ? <Navigate replace to="/auth" /> : children

function openPage(path: string, page: LoadablePage): RouteObject {
  const screen = shown(page)
  if (entrances.includes(path)) return { path, element: <OnAppHost>{screen}</OnAppHost> }
  return { path, element: leaflets.includes(path) ? <Leaflet>{screen}</Leaflet> : screen }
}

/** Belongs to the site for the United States. Without one, or in a shell, it opens like any other page. */
function UsIntake() {
  const { pathname, search, hash } = useLocation()
  const { origin } = RegionalSites.us
  const isHere = isUsSite() || !origin || isEmbeddedShell()
  const url = () => urlOnSite(origin, pathname + search + hash, currentWorkspaceId())
  return <Leaflet>{isHere ? shown(usTaxIntake) : <GoTo url={url()} />}</Leaflet>
}

/** Reports are for companies elsewhere: on the site for the United States their address leads to its own first page. */
const leadsToUsIntake = (pathname: string) => isUsSite() && pathname === '/reports'

/** One's own page: phones have all that belongs to it on one. */
const Me = () => <Navigate replace to={useIsMobile() && hasPage('/more') ? '/more' : '/settings/account/profile'} />

const DocsRedirect = () => <GoTo url={docsUrlForHash(useLocation().hash)} />

const Console = () => (
  <Suspense fallback={<PageLoadingFallback />}>
    <SignedIn requireWorkspace={false}>
      <AdminConsole />
    </SignedIn>
  </Suspense>
)

/** Only what people see changes: the pages behind keep all that was typed. */
export function AppRoutes() {
  const { user } = useAuth()
  const { isOn } = useStore(maintenanceStore)
  const isClosed = isOn && user !== null && !user.is_operator
  return (
    <>
      <Activity mode={isClosed ? 'hidden' : 'visible'}>
        <Routes />
      </Activity>
      {isClosed && (
        <Suspense fallback={<PageLoadingFallback />}>
          <MaintenancePage />
        </Suspense>
      )}
    </>
  )
}
const firstScreen = () => screenAt({ pathname: homePath(), search: '', state: null })

/** Whoever types a password will see the shell next, and its first page. */
function useShellAhead(isEntrance: boolean) {
  useEffect(() => {
    if (isEntrance) return whenIdle(() => Promise.all([loadShell(), firstScreen()?.load()]), 'next-page')
  }, [isEntrance])
}

const outside: RouteObject[] = [
  { path: '/', element: <RootRedirect /> },
  ...Object.entries(publicPages).flatMap(([path, page]) => (page ? [openPage(path, page)] : [])),
  {
    path: '/workspace/select',
    element: (
      <Suspense fallback={<PageLoadingFallback />}>
        <SignedIn requireWorkspace={false}>{shown(workspaceChoice)}</SignedIn>
      </Suspense>
    ),
  },
  ...(Object.keys(consolePages).length > 0
    ? [
        {
          path: '/admin',
          element: <Console />,
          children: Object.entries(consolePages).map(([path, { Page }]) => ({ path, element: <Page /> })),
        },
      ]
    : []),
  { path: '/us-tax/intake', element: <UsIntake /> },
  { path: '/reports', element: <Navigate replace to="/us-tax/intake" /> },
  { path: '/journal-entries/:id', element: <VoucherRedirect /> },
  ...(hasLegalSite() ? [{ path: '/legal/*', element: <LegalSiteRedirect /> }] : []),
  ...['/algorithm-appeal', '/my/appeals', '/my/appeals/:id'].map((path) => ({
    path,
    element: <MovedTo path="/appeals" />,
  })),
  { path: '/chatbot', element: <MovedTo path="/agent" /> },
  { path: '/settings/tax-calendar', element: <MovedTo path="/settings/workspace/tax-calendar" /> },
  { path: '/me', element: <Me /> },
  { path: '/docs', element: <DocsRedirect /> },
  { path: '/help', element: <GoTo url={docsPageUrl('faq')} /> },
]

const stepInHistory = (): number => history.state?.idx ?? 0

/** A page that people go on to begins at its top; on the way back the browser finds the place that they left. */
function useTopOfPage() {
  const { pathname, hash } = useLocation()
  const last = useRef({ pathname, step: stepInHistory() })
  useLayoutEffect(() => {
    const step = stepInHistory()
    if (pathname !== last.current.pathname && step > last.current.step && !hash) scrollTo(0, 0)
    last.current = { pathname, step }
  }, [pathname, hash])
}

function OutsideShell() {
  useTopOfPage()
  return useRoutes(outside) ?? <NotFoundPage />
}

function Shell({ firstLocation, isLost }: { firstLocation: Location; isLost: boolean }) {
  // Fetched while the session is being restored, not after it.
  useEffect(() => {
    const page = (screenAt(firstLocation) ?? firstScreen())?.load()
    awaitedNow(Promise.all([loadShell(), page])).catch(() => undefined)
  }, [firstLocation])

  return (
    <FrozenRouter location={firstLocation}>
      <Suspense fallback={<PageLoadingFallback />}>
        <SignedIn>
          <SignedInShell isLost={isLost} />
        </SignedIn>
      </Suspense>
    </FrozenRouter>
  )
}

/**
 * The shell stays, hidden, while a page outside it is on the screen: on the way to another workspace and back nothing
 * that was typed in its tabs is lost.
 */
function Routes() {
  // A page outside the shell stays on the screen until the next one has been fetched.
  const address = useDeferredValue(useAddress())
  const { pathname } = address
  const { user } = useAuth()
  const hasScreen = (hasPage(pathname) || isBeginning(pathname)) && !leadsToUsIntake(pathname)
  // Whoever is at work keeps the menus and tabs around a wrong address.
  const isLost = user !== null && !hasScreen && matchRoutes(outside, pathname) === null
  const isInShell = hasScreen || isLost
  useShellAhead(entrances.includes(pathname))
  const [firstInShell, setFirstInShell] = useState(isInShell ? address : null)
  if (isInShell && !firstInShell) setFirstInShell(address)
  const { currentWorkspace } = useWorkspace()
  const isSuspended = isInShell && currentWorkspace?.is_suspended

  return (
    <>
      {firstInShell && (
        <>
          <Activity mode={isInShell && !isSuspended ? 'visible' : 'hidden'}>
            <Shell firstLocation={firstInShell} isLost={isLost} />
          </Activity>
          {isSuspended && (
            <Suspense fallback={<PageLoadingFallback />}>
              <SuspendedPage company={currentWorkspace} />
            </Suspense>
          )}
          <Suspense fallback={null}>
            <LeaveWorkDialog />
          </Suspense>
        </>
      )}
      {!isInShell && (
        <FrozenRouter location={address}>
          <OutsideShell />
        </FrozenRouter>
      )}
      <CreateFlowHost />
    </>
  )
}
