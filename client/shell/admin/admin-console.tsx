/*
 * Draws the operators' console: a sidebar with menu and footer, a header, and the page of the
 * current route in an outlet. The guard comes first, so the layout is mounted only once the
 * permissions are known. The address then decides the rest: the redirect from the bare console
 * address, the active link, the heading and who may read the page. Ways out through the menu and
 * the footer pass through one `leave` function, made in the layout and handed down, which asks
 * first if the page holds unsaved text.
 */
import type { Icon } from '@phosphor-icons/react'
import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { SignOutIcon } from '@phosphor-icons/react/SignOut'
import { type MouseEvent, Suspense, use } from 'react'
import { matchPath, Navigate, NavLink, Outlet, useLocation, useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { openOnes } from '#client/core/workspace/choose.ts'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PagePlace } from '#client/ui/page-place.tsx'
import { Separator } from '#client/ui/separator.tsx'
import {
  Sidebar,
  SidebarContent,
  SidebarFooter,
  SidebarGroupLabel,
  SidebarInset,
  SidebarMenu,
  SidebarMenuButton,
  SidebarMenuItem,
  SidebarProvider,
  SidebarTrigger,
  useSidebar,
} from '#client/ui/sidebar.tsx'
import { skipTarget } from '#client/ui/skip-link.tsx'
import { type ConsoleMenuPath, consoleMenuFor, firstPageFor, readersOf } from '#domain/admin/pages.ts'
import { BrandMark } from '../brand-mark.tsx'
import { useHeardPage } from '../header/use-heard-page.ts'
import { hasConsolePage } from '../menus/console-pages.ts'
import { PinnedAnnouncement } from '../notifications/pinned-announcement.tsx'
import { ErrorBoundary } from '../recovery/error-boundary.tsx'
import { useLeaveQuestion } from '../tabs/leave-question.tsx'
import { confirmSigningOut } from '../tabs/leave-work.tsx'
import { TabContextProvider } from '../tabs/tab-context.ts'
import { useTabStore } from '../tabs/tab-store.ts'
import { useWindowTitle } from '../use-window-title.ts'
import { AdminGuard, ReaderGuard } from './admin-guard.tsx'
import { consoleHeading } from './console-headings.ts'
import { consoleIcons } from './console-icons.ts'

/** The console's pages share one place, where what was typed is known as in a tab. */
const place = { tabId: 'console' }

/** Goes on at once, or after a question where the page would lose what was typed. */
type Leave = (go: () => void) => void

/**
 * Joins the mark for unsaved text with the question about it. The caller must render `question`
 * somewhere, or a held step would wait for an answer that nobody can give.
 */
function useLeavingPage() {
  const isDirty = useTabStore(({ dirtyTabs }) => dirtyTabs.has(place.tabId))
  const { leave, question } = useLeaveQuestion(isDirty)
  const leavePage: Leave = (go) =>
    leave(() => {
      // Cleared before the step is taken: all pages of the console share this one id, so the next
      // page would otherwise begin as if it held unsaved text.
      useTabStore.getState().setTabDirty(place.tabId, false)
      go()
    })
  return { leave: leavePage, question }
}

/**
 * A menu entry that stays a real link, with an address to copy or open elsewhere, while a plain
 * click goes through `leave`.
 */
function AdminMenuLink({ to, icon: Icon, label, leave }: { to: string; icon: Icon; label: string; leave: Leave }) {
  const { setOpenMobile } = useSidebar()
  const navigate = useNavigate()
  const follow = (event: MouseEvent) => {
    // With these keys the browser opens the link in another tab or window. This page stays where
    // it is, so there is nothing to ask.
    if (event.metaKey || event.ctrlKey || event.shiftKey) return
    // `NavLink` does not navigate when the event's default is prevented. Without this line it
    // would leave at once, whatever the answer to the question.
    event.preventDefault()
    leave(() => {
      // Closed only on the way out, so whoever chooses to stay finds the menu on a phone as it
      // was.
      setOpenMobile(false)
      void navigate(to)
    })
  }
  // With `end: false` the pages below count as well: at `/admin/tax-rules/new` the entry for
  // `/admin/tax-rules` is marked. Only whole parts of the path match, so `/admin/users` would not
  // be marked at `/admin/users-old`.
  const isActive = matchPath({ path: to, end: false }, useLocation().pathname) !== null
  return (
    <SidebarMenuItem>
      <SidebarMenuButton asChild isActive={isActive} tooltip={label} className="md:h-7">
        <NavLink to={to} onClick={follow}>
          <Icon aria-hidden weight={isActive ? 'fill' : 'regular'} />
          <span>{label}</span>
        </NavLink>
      </SidebarMenuButton>
    </SidebarMenuItem>
  )
}

function AdminMenu({ leave }: { leave: Leave }) {
  const operator = use(OperatorContext)
  // Until the operator is known the menu is empty. After that it depends on both the operator and
  // the pages that have been provided, so a page without code gets no entry.
  const groups = operator ? consoleMenuFor(hasConsolePage, operator) : []
  return (
    <nav aria-label="管理后台" className="flex min-h-0 flex-1 flex-col">
      <SidebarContent className="px-2">
        {groups.map(({ heading, pages }) => (
          <div key={heading ?? ''}>
            {heading && (
              <SidebarGroupLabel className="md:mt-1 md:h-6.5 group-data-[collapsible=icon]:-mt-6.5">
                {heading}
              </SidebarGroupLabel>
            )}
            <SidebarMenu className="md:gap-0">
              {pages.map(({ path, label }) => (
                <AdminMenuLink
                  key={path}
                  to={path}
                  icon={consoleIcons[path as ConsoleMenuPath]}
                  label={label}
                  leave={leave}
                />
              ))}
            </SidebarMenu>
          </div>
        ))}
      </SidebarContent>
    </nav>
  )
}

/**
 * Holds the two ways out of the console. Both go through `leave` first, so typed text is asked
 * about before anything else happens.
 */
function OperatorFooter({ leave }: { leave: Leave }) {
  const { user, signOut } = useAuth()
  const { workspaces } = useWorkspace()
  const navigate = useNavigate()
  // `||` and not `??`, because an empty email must give the dash too.
  const email = user?.email || '—'
  // The application would lead whoever has no company back to here.
  const application = openOnes(workspaces).length > 0 ? '/' : '/workspace/select'
  // Signing out has a confirmation of its own, after the question about typed text. A refusal ends
  // here, with the session and the page untouched.
  const goOut = async () => {
    if (!(await confirmSigningOut())) return
    // Awaited, so that the sign-in page opens only when signing out has finished. If it fails, the
    // step to `/auth` is not taken.
    await signOut()
    void navigate('/auth')
  }
  return (
    <SidebarFooter className="gap-0.5 border-sidebar-border border-t py-1.5">
      <p title={email} className="truncate px-2 text-muted-foreground text-xs group-data-[collapsible=icon]:hidden">
        {email}
      </p>
      <SidebarMenu className="flex-row justify-between group-data-[collapsible=icon]:flex-col md:gap-0">
        <SidebarMenuItem>
          <SidebarMenuButton
            type="button"
            tooltip="返回主应用"
            className="md:h-7"
            onClick={() => leave(() => void navigate(application))}
          >
            <ArrowLeftIcon aria-hidden />
            <span>返回主应用</span>
          </SidebarMenuButton>
        </SidebarMenuItem>
        <SidebarMenuItem>
          <SidebarMenuButton
            type="button"
            tooltip="退出登录"
            className="md:h-7"
            onClick={() => leave(() => void goOut())}
          >
            <SignOutIcon aria-hidden />
            <span>退出登录</span>
          </SidebarMenuButton>
        </SidebarMenuItem>
      </SidebarMenu>
    </SidebarFooter>
  )
}

/**
 * Heading and window title are worked out from the path at each render, so a page does not have to
 * report its own.
 */
function ConsoleHeader() {
  const { pathname } = useLocation()
  const { title, description } = consoleHeading(pathname)
  // This ref belongs on the `h1`, whose `outline-none` hides the ring it would show when focused.
  const heading = useHeardPage(pathname)
  useWindowTitle(title, 'Zelmora 管理后台')
  return (
    <header className="flex h-12 shrink-0 items-center gap-2 border-b bg-background pr-page-x pl-3 max-md:h-14 max-md:pl-1">
      <SidebarTrigger />
      <Separator orientation="vertical" className="mr-2 h-4 max-md:hidden" />
      <div className="flex min-w-0 flex-1 items-center gap-2.5 max-md:flex-col max-md:items-start max-md:gap-0">
        <h1
          ref={heading}
          className="truncate font-semibold text-sm outline-none max-md:order-last max-md:text-base max-md:leading-6 md:shrink-0"
        >
          {title}
        </h1>
        {description && <p className="truncate text-muted-foreground text-xs max-md:hidden">{description}</p>}
        <p className="text-muted-foreground text-xs leading-4 md:hidden">Zelmora 管理后台</p>
      </div>
    </header>
  )
}

/**
 * The guard for readers, the error boundary and the suspense boundary all stand inside the frame.
 * A page that is refused, fails or still loads therefore leaves menu and header in use.
 */
function AdminConsoleLayout() {
  const { pathname } = useLocation()
  const { leave, question } = useLeavingPage()
  const operator = use(OperatorContext)
  // The first two parts of the path: `/admin/tax-rules/7/versions` is split into an empty string,
  // `admin` and `tax-rules`, and joined to `/admin/tax-rules`. As the key of the page's place it
  // makes React build that place anew for another section, with its scroll position and error
  // boundary, but keep it for steps within one.
  const section = pathname.split('/', 3).join('/')
  // Empty while no operator is known or no page is open to them. Then there is no redirect and the
  // frame is drawn as usual.
  const first = operator && firstPageFor(hasConsolePage, operator)
  // `replace` keeps the bare address out of the history, where the way back would meet this
  // redirect again. `/Admin/` is matched too.
  if (first && /^\/admin\/?$/i.test(pathname)) return <Navigate replace to={first} />
  return (
    <SidebarProvider>
      <Sidebar collapsible="icon">
        <div className="dark flex min-h-0 flex-1 flex-col bg-sidebar text-sidebar-foreground">
          <BrandMark
            variant="dark"
            showName
            name="Zelmora 管理后台"
            className="h-12 px-4 group-data-[collapsible=icon]:px-2.5"
            imageClassName="size-7"
            nameClassName="group-data-[collapsible=icon]:hidden"
          />
          <AdminMenu leave={leave} />
          <OperatorFooter leave={leave} />
        </div>
      </Sidebar>
      <SidebarInset className="h-[calc(100svh-var(--notice-height,0px))]">
        <ConsoleHeader />
        <PinnedAnnouncement />
        <PagePlace key={section} {...skipTarget} className="min-h-0 flex-1 overflow-y-auto">
          <ReaderGuard readers={readersOf(pathname)}>
            <ErrorBoundary>
              <Suspense fallback={<LoadingIndicator size="large" tone="primary" className="h-full" />}>
                <TabContextProvider value={place}>
                  <Outlet />
                </TabContextProvider>
              </Suspense>
            </ErrorBoundary>
          </ReaderGuard>
        </PagePlace>
      </SidebarInset>
      {question}
    </SidebarProvider>
  )
}

/** The operators' console: apart from the companies, without tabs. */
export default function AdminConsole() {
  // The layout has to be a component of its own: its hooks then run only after the guard has let
  // it through.
  return (
    <AdminGuard>
      <AdminConsoleLayout />
    </AdminGuard>
  )
}
