import { Activity, memo, type RefObject, Suspense, useEffect, useInsertionEffect, useRef, useState } from 'react'
import { createPath, type Location, Route, Routes, useNavigate } from 'react-router'
import { cn } from '#client/ui/cn.ts'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { isMobile, useIsMobile } from '#client/ui/use-is-mobile.ts'
import { hasCoarsePointer } from '#client/ui/use-layout-class.ts'
import { pageAround, tabFor } from '#domain/pages.ts'
import { pathnameOf } from '#domain/paths.ts'
import { useAddress } from '../address.tsx'
import { isWholePage, resolveMobilePage, resolveRegisteredPage } from '../pages.ts'
import { ErrorBoundary } from '../recovery/error-boundary.tsx'
import { FrozenRouter } from './frozen-router.tsx'
import { LeaveQuestion } from './leave-question.tsx'
import { OwnNavigator } from './own-navigator.tsx'
import { TabContextProvider } from './tab-context.ts'
import { splitAppPath } from './tab-path.ts'
import { findTab, useTabStore, type WorkspaceTab } from './tab-store.ts'
import { isPageUnsaved, isSectionUnsaved } from './unsaved-changes.ts'

export const PageLoadingPlaceholder = () => <Skeleton className="m-4 h-96" />

function TabPageUnavailable() {
  return (
    <div role="alert" className="m-4 rounded-alert border border-destructive/40 bg-destructive/5 p-4 text-sm">
      <p className="font-medium">无法打开此页面</p>
      <p className="mt-1 text-muted-foreground">请关闭此标签后，从左侧导航重新进入所需功能。</p>
    </div>
  )
}

interface PageProps {
  tabId: string
  location: Location
  /** The phone's own screen, in place of the page. */
  isPhone: boolean
}

const TabPage = memo(function TabPage({ tabId, location, isPhone }: PageProps) {
  const found = resolveRegisteredPage(location.pathname)
  const screen = isPhone && found?.page.phone ? found.page.phone : found?.page
  return (
    <TabContextProvider value={{ tabId, isPhone }}>
      <OwnNavigator location={location} isWholePage={!isPhone && found?.page.phone !== undefined && isMobile()}>
        <FrozenRouter location={location}>
          <ErrorBoundary>
            <Suspense fallback={<PageLoadingPlaceholder />}>
              {found && screen ? (
                <Routes>
                  <Route path={found.pattern} element={<screen.Page />} />
                </Routes>
              ) : (
                <TabPageUnavailable />
              )}
            </Suspense>
          </ErrorBoundary>
        </FrozenRouter>
      </OwnNavigator>
    </TabContextProvider>
  )
})

const canKeepLayout = globalThis.CSS?.supports('content-visibility', 'hidden')

/**
 * Activity takes a hidden page out of the layout, and a long list then needs a second to come back. So the page keeps
 * its place in the layout, and the surface around it keeps the browser from drawing it.
 */
function useKeptLayout(surface: RefObject<HTMLElement | null>, isHidden: boolean) {
  useInsertionEffect(() => {
    const page = surface.current?.firstElementChild
    if (!isHidden || !canKeepLayout || !(page instanceof HTMLElement)) return
    const keep = () => {
      if (page.style.display) page.style.removeProperty('display')
    }
    keep()
    // A page that changes while it is hidden is taken out again.
    const observer = new MutationObserver(keep)
    observer.observe(page, { attributeFilter: ['style'] })
    return () => observer.disconnect()
  }, [surface, isHidden])
}

const startOf = (path: string): Location => ({ ...splitAppPath(path), hash: '', state: null, key: 'tab' })

/** Some pages name their section in the path, others after it. */
const sectionOf = ({ pathname, search }: Location): string =>
  `${pathname} ${new URLSearchParams(search).get('tab') ?? ''}`

const namesSection = ({ search }: Location): boolean => /[?&](tab|view)=/.test(search)

/** For whoever comes back to a page, its bare address means the section that was left open. */
const meansOpenSection = ({ pathname, search }: Location, open: Location): boolean =>
  search === '' && (pathname === open.pathname ? namesSection(open) : pathname === pageAround(open.pathname))

/**
 * The page follows the browser's address while that is the address of its tab, and keeps the last one otherwise. Another
 * section takes the place of the present one, so with typed text in it the present one stays until its user lets it go.
 */
function useOwnLocation(tab: WorkspaceTab, address: Location | null, isPhone: boolean) {
  const navigate = useNavigate()
  const isDirty = useTabStore((state) => state.dirtyTabs.has(tab.id))
  const [location, setLocation] = useState(() => address ?? startOf(tab.path))
  // Coming back to a tab makes a new location of the same address: no reason for its page to render again.
  const isElsewhere =
    address !== null && (createPath(address) !== createPath(location) || address.state !== location.state)
  // A phone's menus stand at the bare address.
  const isBack = isElsewhere && !isPhone && meansOpenSection(address, location)
  useEffect(() => {
    if (isBack) void navigate(location, { replace: true, state: location.state })
  }, [isBack, location, navigate])
  if (!isElsewhere || isBack) return { location }
  if (isDirty && isSectionUnsaved(tab.id, isPhone) && sectionOf(address) !== sectionOf(location)) {
    const stay = () => void navigate(location, { replace: true, state: location.state })
    return { location, question: <LeaveQuestion onStay={stay} onLeave={() => setLocation(address)} /> }
  }
  setLocation(address)
  return { location: address }
}

interface SurfaceProps {
  tab: WorkspaceTab
  active: boolean
  address: Location | null
}

function TabSurface({ tab, active, address, isPhone }: SurfaceProps & { isPhone: boolean }) {
  const surface = useRef<HTMLDivElement>(null)
  useKeptLayout(surface, !active)
  const { location, question } = useOwnLocation(tab, address, isPhone)
  return (
    <div
      ref={surface}
      // What is fixed in a page stays in the page's place: a phone's frame has bars around it.
      className={cn(
        'absolute inset-0 contain-layout',
        !active && 'pointer-events-none -z-10 [content-visibility:hidden]',
      )}
      data-agent-page-surface={active ? 'active' : 'inactive'}
      data-tab-id={tab.id}
      data-agent-pathname={pathnameOf(tab.path)}
    >
      <Activity mode={active ? 'visible' : 'hidden'}>
        {/* What takes the focus is scrolled out from below the buttons at the lower edge. */}
        <div className="h-full touch-pan-y touch-pinch-zoom overflow-y-auto overscroll-contain has-data-[mobile-action-bar=true]:scroll-pb-24">
          <TabPage tabId={tab.id} location={location} isPhone={isPhone} />
        </div>
      </Activity>
      {active && question}
    </div>
  )
}

/**
 * Phones have screens of their own for some pages; the page itself opens from there, and both stay with what was typed
 * in them. A window that has become narrower, or a mouse at a tablet, exchanges none that holds unsaved input.
 */
function TabPages({ tab, active, address }: SurfaceProps) {
  const hasFingers = useIsMobile()
  useTabStore((state) => state.dirtyTabs.has(tab.id))
  const wanted = hasFingers && resolveMobilePage(address ?? startOf(tab.path)) !== undefined
  const place = address && `${createPath(address)} ${isWholePage(address.state)}`
  const [shown, setShown] = useState({ isPhone: wanted, place })
  const [mounted, setMounted] = useState<readonly boolean[]>([wanted])

  const isHeld = (place === shown.place || !hasFingers) && isPageUnsaved(tab.id, shown.isPhone)
  const isPhone = isHeld || address === null ? shown.isPhone : wanted
  if (address !== null && (isPhone !== shown.isPhone || place !== shown.place)) setShown({ isPhone, place })
  if (!mounted.includes(isPhone)) setMounted([...mounted, isPhone])
  return mounted.map((kind) => (
    <TabSurface
      key={String(kind)}
      tab={tab}
      active={active && kind === isPhone}
      address={kind === isPhone ? address : null}
      isPhone={kind}
    />
  ))
}

/** A phone has little memory, and no tab strip on which pages could be closed. */
const keptOnPhones = 3

/**
 * A page is mounted when its tab is first in front, and stays until the tab is closed. Phones keep the last few, and
 * those that hold unsaved input; a desktop's window drawn narrow keeps all.
 */
function useMountedTabs(tabs: WorkspaceTab[], activeTabId: string | null) {
  const [shown, setShown] = useState<readonly string[]>([])
  const dirtyTabs = useTabStore((state) => state.dirtyTabs)
  const open = shown.filter((id) => id !== activeTabId && tabs.some((tab) => tab.id === id))
  const recent = activeTabId === null ? open : [...open, activeTabId]
  const oldest = hasCoarsePointer() ? recent.length - keptOnPhones : 0
  const next = recent.filter((id, place) => place >= oldest || dirtyTabs.has(id))
  if (next.length !== shown.length || next.some((id, i) => id !== shown[i])) setShown(next)
  return next
}

export function TabPageHost() {
  const tabs = useTabStore((state) => state.tabs)
  const activeTabId = useTabStore((state) => state.activeTabId)
  const location = useAddress()
  const type = tabFor(location.pathname)?.type
  const owner = type && findTab(tabs, type, location.pathname + location.search)
  // After a reload another tab may be in front for a moment, until the address has put its own there.
  const mounted = useMountedTabs(tabs, type && owner?.id !== activeTabId ? null : activeTabId)

  if (tabs.length === 0) return <PageLoadingPlaceholder />
  return tabs
    .filter((tab) => !tab.suspended && mounted.includes(tab.id))
    .map((tab) => (
      <TabPages key={tab.id} tab={tab} active={tab.id === activeTabId} address={tab === owner ? location : null} />
    ))
}
