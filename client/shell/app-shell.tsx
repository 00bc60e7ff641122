/*
 * Puts together the frame around the application's pages: menu, header, tabs, the hosted pages and
 * the assistant beside them. Without a current company a substitute is shown and none of this is
 * mounted. Otherwise the work that draws nothing runs in a component next to the layout, while the
 * layout picks menu, header and tab bar for the kind of device. Parts for phones and tablets are
 * loaded on demand, with placeholders where they take up room, so the page does not jump when they
 * arrive.
 */
import { Activity, lazy, type ReactNode, Suspense, useEffect } from 'react'
import { usePushRegistration } from '#client/core/native/push.ts'
import { phoneBridge } from '#client/core/platform/bridges.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace, useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { BlockerFixDialog } from '#client/core/workspace-changes/blocker-fix-dialog.tsx'
import { cn } from '#client/ui/cn.ts'
import { PagePlace } from '#client/ui/page-place.tsx'
import { SidebarInset, SidebarProvider } from '#client/ui/sidebar.tsx'
import { skipTarget } from '#client/ui/skip-link.tsx'
import { TooltipProvider } from '#client/ui/tooltip.tsx'
import { accountsApi } from '#domain/bookkeeping/api.ts'
import { headerFor } from '#domain/pages.ts'
import { useAddress } from './address.tsx'
import { AppHeader } from './header/app-header.tsx'
import { HeaderActionsProvider } from './header/header-actions.tsx'
import { NotFoundPage } from './not-found-page.tsx'
import { useColleaguesChanges } from './notifications/colleagues-changes.ts'
import { useNewsBehind } from './notifications/news-behind.ts'
import { useNotificationInvalidation } from './notifications/notifications.ts'
import { PinnedAnnouncement } from './notifications/pinned-announcement.tsx'
import { useRealtimeConnection } from './notifications/use-realtime.ts'
import { type Frame, useFrame } from './phone/use-frame.ts'
import { idlePreloadRoutes, preloadAccounts } from './preload.ts'
import { GlobalSearch } from './search/global-search.tsx'
import { AppSidebar } from './sidebar/app-sidebar.tsx'
import { useFoldingSidebar } from './sidebar/use-folding-sidebar.ts'
import { SiteBranding } from './site-branding.ts'
import { TabBar } from './tabs/tab-bar.tsx'
import { TabPageHost } from './tabs/tab-page-host.tsx'
import { useRouteTabSync } from './tabs/use-route-tab-sync.ts'
import { useOwnBeginning } from './use-own-beginning.ts'
import { useWindowTitle } from './use-window-title.ts'
import { WithoutCompany } from './without-company.tsx'

/**
 * Declared outside the components: a `lazy` made during a render would be a new type each time,
 * and React would mount it anew.
 */
const PushTaps = lazy(() => import('./notifications/push-taps.ts'))
const MobileHeader = lazy(() => import('./phone/mobile-header.tsx'))
const MobileDrawer = lazy(() => import('./phone/drawer.tsx'))
const MobileNavRail = lazy(() => import('./phone/nav-rail.tsx'))
const MobileTabBar = lazy(() => import('./phone/tab-bar.tsx'))

/**
 * The elements are made once, so a new render of the layout hands React the same ones and need not
 * by itself render the menus again. The rail's fallback has its place in the row; the drawer's is
 * empty.
 */
const menus: Readonly<Record<Frame, ReactNode>> = {
  desktop: <AppSidebar />,
  tablet: (
    <Suspense fallback={<div className="w-52 shrink-0 border-r bg-sidebar" />}>
      <MobileNavRail />
    </Suspense>
  ),
  phone: (
    <Suspense>
      <MobileDrawer />
    </Suspense>
  ),
}

/** The pages stand at one place of the tree for every device: a turned phone or a narrower window keeps what was typed. */
function WorkspaceLayout({ assistant, isLost }: AppShellProps) {
  const { currentWorkspace } = useWorkspace()
  // The ref for the assistant's column is taken out, and what remains goes to `SidebarProvider` as
  // its props.
  const { assistant: beside, ...sidebar } = useFoldingSidebar()
  const frame = useFrame()
  useRouteTabSync(currentWorkspace?.id)
  useOwnBeginning()
  // `useLocation` would not do here: the router's own location stands still, so title and header
  // name would keep to the first address.
  const { pathname } = useAddress()
  // People who keep the books of several companies have a window for each, and must not book into the wrong one.
  useWindowTitle(isLost ? '页面不存在' : headerFor(pathname).name, currentWorkspace?.name, SiteBranding.main.name)

  // For an address without a page the tabs are hidden by `Activity`, not removed. React keeps
  // their state and DOM but ends their effects, so what was typed is there again when the address
  // is a known one. The not-found page stands beside them for that time.
  return (
    <SidebarProvider {...sidebar}>
      {menus[frame]}
      {phoneBridge() && (
        <Suspense>
          <PushTaps />
        </Suspense>
      )}
      <SidebarInset
        className={cn(
          'h-[calc(100svh-var(--notice-height,0px))]',
          frame !== 'desktop' && 'safe-edges pt-(--frame-inset-top)',
        )}
      >
        {frame === 'desktop' && <TabBar />}
        <PagePlace className="flex min-h-0 flex-1 flex-col">
          {frame === 'desktop' ? (
            <AppHeader />
          ) : (
            <Suspense fallback={<div className="h-14 shrink-0 border-b sideways:h-12" />}>
              <MobileHeader />
            </Suspense>
          )}
          <PinnedAnnouncement />
          <div {...skipTarget} className="relative isolate min-h-0 flex-1 overflow-hidden outline-none">
            <Activity mode={isLost ? 'hidden' : 'visible'}>
              <TabPageHost />
            </Activity>
            {isLost && <NotFoundPage isFramed />}
          </div>
        </PagePlace>
        {frame === 'phone' && (
          <Suspense fallback={<div className="h-14 shrink-0 border-t" />}>
            <MobileTabBar />
          </Suspense>
        )}
      </SidebarInset>
      <div ref={beside} className="h-[calc(100svh-var(--notice-height,0px))] shrink-0">
        {assistant}
      </div>
    </SidebarProvider>
  )
}

/**
 * Renders nothing. As a component of its own it can render again, when one of these hooks changes,
 * without drawing the layout anew.
 */
function ShellBackgroundEffects() {
  const workspaceId = useWorkspaceId()
  const mayReadAccounts = usePermissions().may(accountsApi.list)
  // Runs again for another company or when the permission arrives. Whoever may not read the
  // accounts causes no request for them from here.
  useEffect(() => {
    if (mayReadAccounts) preloadAccounts(workspaceId)
  }, [mayReadAccounts, workspaceId])
  useRealtimeConnection()
  useNotificationInvalidation()
  useNewsBehind()
  useColleaguesChanges(workspaceId)
  usePushRegistration()
  return null
}

/**
 * Both are passed on to the layout unchanged.
 */
interface AppShellProps {
  /** Stands beside every page. */
  assistant?: ReactNode
  /** The address has no page. */
  isLost?: boolean | undefined
}

export function AppShell({ assistant, isLost }: AppShellProps) {
  const { currentWorkspace } = useWorkspace()
  // Stands above the early return because hooks must run in the same order at each render. So the
  // routes are preloaded even while there is no company. The empty list limits it to once per
  // mount.
  useEffect(idlePreloadRoutes, [])
  // Below this line a current company is certain, which the layout and the background work build
  // on.
  if (!currentWorkspace) return <WithoutCompany />
  return (
    <TooltipProvider>
      <HeaderActionsProvider>
        <ShellBackgroundEffects />
        <GlobalSearch />
        <BlockerFixDialog />
        <WorkspaceLayout assistant={assistant} isLost={isLost} />
      </HeaderActionsProvider>
    </TooltipProvider>
  )
}
