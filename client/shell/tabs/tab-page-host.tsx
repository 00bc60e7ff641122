import { Activity, memo, Suspense, useLayoutEffect, useRef, useState } from 'react'
import { type Location, Route, Routes, useLocation } from 'react-router'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { routeTabInfoFor } from '#domain/pages.ts'
import { resolveRegisteredPage } from '../pages.ts'
import { ErrorBoundary } from '../recovery/error-boundary.tsx'
import { FrozenRouter } from './frozen-router.tsx'
import { TabContextProvider } from './tab-context.ts'
import { pathWithContext, splitAppPath } from './tab-path.ts'
import { isSameTab, useTabStore, type WorkspaceTab } from './tab-store.ts'

export const PageLoadingPlaceholder = () => <Skeleton className="m-4 h-canvas" />

function TabPageUnavailable() {
  return (
    <div role="alert" className="m-4 rounded-alert border border-destructive/40 bg-destructive/5 p-4 text-sm">
      <p className="font-medium">无法打开此页面</p>
      <p className="mt-1 text-muted-foreground">请关闭此标签后，从左侧导航重新进入所需功能。</p>
    </div>
  )
}

const TabPage = memo(function TabPage({ tabId, location }: { tabId: string; location: Location }) {
  const found = resolveRegisteredPage(location.pathname)
  return (
    <TabContextProvider value={{ tabId }}>
      <FrozenRouter location={location}>
        <ErrorBoundary>
          <Suspense fallback={<PageLoadingPlaceholder />}>
            {found ? (
              <Routes>
                <Route path={found.pattern} element={<found.page.Page />} />
              </Routes>
            ) : (
              <TabPageUnavailable />
            )}
          </Suspense>
        </ErrorBoundary>
      </FrozenRouter>
    </TabContextProvider>
  )
})

/** A scrolling box that some browsers would send back to its top while it is hidden. */
function ScrollingPage({ tabId, location }: { tabId: string; location: Location }) {
  const box = useRef<HTMLDivElement>(null)
  const position = useRef(0)
  useLayoutEffect(() => {
    if (box.current) box.current.scrollTop = position.current
  }, [])
  return (
    <div
      ref={box}
      className="h-full overflow-y-auto overscroll-contain"
      onScroll={(event) => {
        if (event.target === box.current) position.current = box.current.scrollTop
      }}
    >
      <TabPage tabId={tabId} location={location} />
    </div>
  )
}

const startOf = (path: string): Location => ({ ...splitAppPath(path), hash: '', state: null, key: 'tab' })

/** The page follows the browser's address while that is the address of its tab, and keeps the last one otherwise. */
function TabSurface({ tab, active, address }: { tab: WorkspaceTab; active: boolean; address: Location | null }) {
  const [location, setLocation] = useState(() => address ?? startOf(tab.path))
  if (address && address !== location) setLocation(address)
  return (
    <div
      className="h-full"
      hidden={!active}
      data-agent-page-surface={active ? 'active' : 'inactive'}
      data-tab-id={tab.id}
      data-agent-pathname={tab.path.split('?', 1)[0]}
    >
      <Activity mode={active ? 'visible' : 'hidden'}>
        <ScrollingPage tabId={tab.id} location={address ?? location} />
      </Activity>
    </div>
  )
}

function useMountedTabs(tabs: WorkspaceTab[], activeTabId: string | null) {
  const [shown, setShown] = useState<readonly string[]>([])
  const kept = shown.filter((id) => tabs.some((tab) => tab.id === id))
  const next = activeTabId === null || kept.includes(activeTabId) ? kept : [...kept, activeTabId]
  if (next.length !== shown.length || next.some((id, i) => id !== shown[i])) setShown(next)
  return next
}

export function TabPageHost() {
  const tabs = useTabStore((state) => state.tabs)
  const activeTabId = useTabStore((state) => state.activeTabId)
  const location = useLocation()
  const mounted = useMountedTabs(tabs, activeTabId)

  const type = routeTabInfoFor(location.pathname)?.type
  const matchPath = pathWithContext(location.pathname, location.search)
  const owner = type && tabs.find((tab) => isSameTab(tab, type, matchPath))

  if (tabs.length === 0) return <PageLoadingPlaceholder />
  return tabs
    .filter((tab) => !tab.suspended && mounted.includes(tab.id))
    .map((tab) => (
      <TabSurface key={tab.id} tab={tab} active={tab.id === activeTabId} address={tab === owner ? location : null} />
    ))
}
