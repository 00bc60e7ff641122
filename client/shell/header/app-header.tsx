import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { useLocation } from 'react-router'
import { ControlButton } from '#client/ui/control.tsx'
import { Separator } from '#client/ui/separator.tsx'
import { SidebarTrigger } from '#client/ui/sidebar.tsx'
import { pageMetaFor, pageTitleFor, routeTabInfoFor } from '#domain/pages.ts'
import { useHeaderActions } from './header-actions.tsx'

const isApple = /Mac|iPhone|iPad/.test(navigator.platform)

function headingFor(pathname: string): { title: string; description?: string } {
  return pageMetaFor(pathname) ?? { title: pageTitleFor(pathname) || (routeTabInfoFor(pathname)?.title ?? '功能页') }
}

function SearchButton() {
  return (
    <ControlButton
      type="button"
      aria-label="打开全局搜索"
      className="hidden min-w-52 items-center gap-2 rounded-control-web border bg-muted/60 px-2.5 py-1 text-sm text-muted-foreground hover:bg-muted md:flex"
      onClick={() => window.dispatchEvent(new Event('global-search:open'))}
    >
      <MagnifyingGlassIcon aria-hidden className="size-4 shrink-0" />
      <span className="flex-1 text-left">搜索凭证、科目和功能</span>
      <kbd className="rounded-sm border bg-background px-1 font-sans text-xs">{isApple ? '⌘ K' : 'Ctrl K'}</kbd>
    </ControlButton>
  )
}

export function AppHeader() {
  const { pathname } = useLocation()
  const { actions } = useHeaderActions()
  const { title, description } = headingFor(pathname)
  return (
    <header className="flex min-h-14 shrink-0 items-center gap-2 border-b bg-background/85 px-3 backdrop-blur md:px-4">
      <SidebarTrigger />
      <Separator orientation="vertical" className="mr-1 h-4" />
      <div className="min-w-0">
        <h1 className="truncate text-sm font-semibold">{title}</h1>
        {description && <p className="hidden truncate text-xs text-muted-foreground sm:block">{description}</p>}
      </div>
      <div className="flex-1" />
      <SearchButton />
      {actions && <div className="flex shrink-0 items-center gap-2">{actions}</div>}
    </header>
  )
}
