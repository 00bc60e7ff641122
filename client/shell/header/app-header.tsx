/*
 * Builds the bar above the pages from the current address and the workspace: the company, the
 * page's heading, the search, the assistant, and whatever the page has put into the header
 * context. The search button and a drag of the assistant button announce themselves as events on
 * `window`, so this code needs no reference to whoever answers them. The assistant button shares
 * its open state with the rest of the shell through the dock store.
 */
import { CaretUpDownIcon } from '@phosphor-icons/react/CaretUpDown'
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { Link } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { ControlButton } from '#client/ui/control.tsx'
import { Separator } from '#client/ui/separator.tsx'
import { SidebarTrigger } from '#client/ui/sidebar.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { headerFor } from '#domain/pages.ts'
import { useAddress } from '../address.tsx'
import { dockDrag, dockToggleLabel, isDockAllowedOnPath, usePageAssistantDockStore } from '../assistant/dock-store.ts'
import { useHeaderActions } from './header-actions.tsx'
import { useHeardPage } from './use-heard-page.ts'

/**
 * Read once, when the module loads, so `navigator` has to exist by then. It only picks the
 * shortcut shown on the button; the key press itself isn't handled here.
 */
const isApple = /Mac|iPhone|iPad/.test(navigator.platform)

export function SearchButton() {
  return (
    <ControlButton
      type="button"
      // Whoever speaks to the machine says what is written on it.
      aria-label="打开全局搜索：搜索凭证、科目和功能"
      className="flex items-center justify-center gap-2 rounded-control-web px-2.5 py-1 text-muted-foreground text-sm hover:bg-muted md:whitespace-nowrap md:border md:bg-muted/60 mouse:h-7 phone:border-0 phone:bg-transparent not-phone:@min-2xl:min-w-52"
      onClick={() => window.dispatchEvent(new Event('global-search:open'))}
    >
      <MagnifyingGlassIcon aria-hidden className="size-4 shrink-0" />
      <span className="flex-1 text-left phone:hidden @max-2xl:hidden">搜索凭证、科目和功能</span>
      <kbd className="hidden rounded-sm border bg-background px-1 font-sans text-xs @min-2xl:mouse:inline">
        {isApple ? '⌘ K' : 'Ctrl K'}
      </kbd>
    </ControlButton>
  )
}

/** Which company is open, and the way to the others: nobody should book into the wrong one. */
export function CompanyLink() {
  // Without a current workspace the name is undefined: the link then shows only its icon but still
  // leads to the selection.
  const name = useWorkspace().currentWorkspace?.name
  return (
    <Link
      to="/workspace/select"
      title="切换工作区"
      className="focus-ring flex min-w-0 items-center gap-1 rounded-control-web font-semibold text-sm hover:bg-accent max-md:selection-hit-area max-md:max-w-full max-md:text-muted-foreground max-md:text-xs max-md:leading-4 md:-mx-1.5 md:h-8 md:px-1.5"
    >
      <span className="truncate">{name}</span>
      <CaretUpDownIcon aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />
    </Link>
  )
}

/** It can also be dragged to the window's right edge. On phones it is here too, where it covers no work. */
export function AssistantButton({ pathname }: { pathname: string }) {
  // Both hooks run before the early return, so their order stays the same when the permission
  // changes between renders.
  const dock = usePageAssistantDockStore()
  if (!usePermissions().canUseAI) return null
  const isAllowed = isDockAllowedOnPath(pathname)
  // The store may still say open while the address forbids the panel. On `/agent/12`, for
  // instance, `isAllowed` is false, so the button looks closed, can't be dragged, and a click
  // calls `summon`, which sets `isSummoned` and leaves the stored `open` alone.
  const open = isAllowed && dock.open
  const label = isAllowed ? dockToggleLabel(open) : '页面助手：转到输入框'
  return (
    <Button
      type="button"
      size="sm"
      variant={open ? 'secondary' : 'outline'}
      aria-label={label}
      title={label}
      className="phone:size-11 phone:border-0 phone:px-0"
      draggable={isAllowed && !open}
      onDragStart={({ dataTransfer }) => {
        // While a drag is under way, browsers let a drop target see the types it carries but not
        // their values, so the type has to be distinctive by itself.
        dataTransfer.setData(dockDrag.type, dockDrag.value)
        // Tells the window that a drag has begun, before the pointer reaches any drop target.
        window.dispatchEvent(new Event(dockDrag.event))
      }}
      onClick={() => (isAllowed ? dock.setOpen(!open) : dock.summon())}
    >
      <SparkleIcon aria-hidden weight={open ? 'fill' : 'regular'} />
      <span className="phone:hidden @max-2xl:hidden">页面助手</span>
    </Button>
  )
}

export function AppHeader() {
  const { pathname } = useAddress()
  const { actions } = useHeaderActions()
  // An empty record stands in while no workspace is open, so the header can be drawn before one is
  // chosen.
  const { name, description } = headerFor(pathname, jurisdictionOf(useWorkspace().currentWorkspace ?? {}))
  // The ref has to sit on the `h1` below: the hook moves the focus there after a change of page,
  // unless a dialog or an active page surface already holds it.
  const heading = useHeardPage(pathname)
  return (
    <header className="@container flex h-12 shrink-0 items-center gap-2 border-b bg-background pr-page-x pl-3">
      <SidebarTrigger />
      <Separator orientation="vertical" className="mr-2 h-4" />
      <div className="flex min-w-0 flex-1 items-center gap-2.5">
        <CompanyLink />
        <span aria-hidden className="text-input">
          /
        </span>
        <h1 ref={heading} className="shrink-0 truncate text-sm outline-none">
          {name}
        </h1>
        {description && <p className="truncate text-muted-foreground text-xs max-xl:hidden">{description}</p>}
      </div>
      <SearchButton />
      <AssistantButton pathname={pathname} />
      {actions && <div className="flex shrink-0 items-center gap-2">{actions}</div>}
    </header>
  )
}
