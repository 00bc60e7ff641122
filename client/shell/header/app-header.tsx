import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { ControlButton } from '#client/ui/control.tsx'
import { Separator } from '#client/ui/separator.tsx'
import { SidebarTrigger } from '#client/ui/sidebar.tsx'
import { pageMetaFor, pageTitleFor, routeTabInfoFor } from '#domain/pages.ts'
import { useAddress } from '../address.tsx'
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
      className="flex items-center justify-center gap-2 rounded-control-web px-2.5 py-1 text-muted-foreground text-sm hover:bg-muted md:min-w-52 md:border md:bg-muted/60"
      onClick={() => window.dispatchEvent(new Event('global-search:open'))}
    >
      <MagnifyingGlassIcon aria-hidden className="size-4 shrink-0" />
      <span className="flex-1 text-left max-md:hidden">搜索凭证、科目和功能</span>
      <kbd className="rounded-sm border bg-background px-1 font-sans text-xs max-md:hidden">
        {isApple ? '⌘ K' : 'Ctrl K'}
      </kbd>
    </ControlButton>
  )
}

export function AppHeader() {
  const { pathname } = useAddress()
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
