import type { Icon } from '@phosphor-icons/react'
import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { SignOutIcon } from '@phosphor-icons/react/SignOut'
import { Suspense, use } from 'react'
import { NavLink, Outlet, useLocation, useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type ConsoleMenuPath, consoleMenuFor, readersOf } from '#domain/admin/pages.ts'
import { BrandMark } from '../brand-mark.tsx'
import { hasConsolePage } from '../menus/console-pages.ts'
import { confirmLeavingTabs } from '../tabs/leave-work.tsx'
import { AdminGuard, ReaderGuard } from './admin-guard.tsx'
import { consoleIcons } from './console-icons.ts'

const AdminMenuLink = ({ to, icon: Icon, label }: { to: string; icon: Icon; label: string }) => (
  <NavLink
    to={to}
    className={({ isActive }) =>
      cn(
        'focus-ring flex items-center gap-2 whitespace-nowrap rounded-sidebar-item px-2 py-1.5 text-sm',
        isActive ? 'bg-foreground text-background' : 'hover:bg-sidebar-accent hover:text-sidebar-accent-foreground',
      )
    }
  >
    <Icon aria-hidden className="size-4 shrink-0" />
    {label}
  </NavLink>
)

function AdminMenu() {
  const operator = use(OperatorContext)
  return (
    <nav aria-label="管理后台" className="flex min-h-0 gap-4 overflow-auto p-2 md:flex-1 md:flex-col">
      {operator &&
        consoleMenuFor(hasConsolePage, operator).map(({ heading, pages }) => (
          <div key={heading ?? ''} className="flex gap-0.5 md:flex-col">
            {heading && <p className="hidden px-2 py-1 text-muted-foreground text-xs md:block">{heading}</p>}
            {pages.map(({ path, label }) => (
              <AdminMenuLink key={path} to={path} icon={consoleIcons[path as ConsoleMenuPath]} label={label} />
            ))}
          </div>
        ))}
    </nav>
  )
}

function Operator() {
  const { user, signOut } = useAuth()
  const navigate = useNavigate()
  const email = user?.email || '—'
  const leave = async () => {
    if (!(await confirmLeavingTabs())) return
    await signOut()
    void navigate('/auth')
  }
  return (
    <footer className="flex items-center gap-1 p-2 md:flex-col md:items-stretch md:border-t">
      <p title={email} className="hidden truncate px-2 py-1 text-muted-foreground text-xs md:block">
        {email}
      </p>
      <Button type="button" variant="ghost" size="sm" className="justify-start" onClick={() => void navigate('/')}>
        <ArrowLeftIcon aria-hidden />
        返回主应用
      </Button>
      <Button type="button" variant="ghost" size="sm" className="justify-start" onClick={() => void leave()}>
        <SignOutIcon aria-hidden />
        退出登录
      </Button>
    </footer>
  )
}

function AdminConsoleLayout() {
  const { pathname } = useLocation()
  const page = (
    <Suspense fallback={<LoadingIndicator size="large" tone="primary" className="h-full" />}>
      <Outlet />
    </Suspense>
  )
  return (
    <div className="flex h-dvh flex-col bg-background md:flex-row">
      <aside className="dark flex shrink-0 flex-col bg-sidebar text-sidebar-foreground md:w-60">
        <BrandMark variant="dark" showName name="Zelmora 管理后台" className="px-4 py-3" />
        <AdminMenu />
        <Operator />
      </aside>
      <div className="min-h-0 min-w-0 flex-1 overflow-y-auto">
        <ReaderGuard readers={readersOf(pathname)}>{page}</ReaderGuard>
      </div>
    </div>
  )
}

/** The operators' console: apart from the companies, without tabs. */
export default function AdminConsole() {
  return (
    <AdminGuard>
      <AdminConsoleLayout />
    </AdminGuard>
  )
}
