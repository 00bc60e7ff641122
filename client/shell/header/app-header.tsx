import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { CaretUpDownIcon } from '@phosphor-icons/react/CaretUpDown'
import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { useEffect, useRef } from 'react'
import { createPath, Link, useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { ControlButton } from '#client/ui/control.tsx'
import { useSplitViewAvailable } from '#client/ui/page-place.tsx'
import { Separator } from '#client/ui/separator.tsx'
import { SidebarTrigger } from '#client/ui/sidebar.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { useLayoutClass } from '#client/ui/use-layout-class.ts'
import { pageMetaFor, pageTitleFor, routeTabInfoFor } from '#domain/pages.ts'
import { listBeside, phoneTitleOf } from '#domain/phone/navigation.ts'
import { useAddress } from '../address.tsx'
import { dockDrag, dockToggleLabel, isDockAllowedOnPath, usePageAssistantDockStore } from '../assistant/dock-store.ts'
import { useNavContext } from '../menus/use-nav-context.ts'
import { asWholePage, opensTool, resolveMobilePage } from '../pages.ts'
import { goBackTo, wayBackFrom } from '../phone/way-back.ts'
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
      className="flex items-center justify-center gap-2 rounded-control-web px-2.5 py-1 text-muted-foreground text-sm hover:bg-muted md:whitespace-nowrap md:border md:bg-muted/60 mouse:h-7 phone:min-w-11 phone:border-0 phone:bg-transparent @min-2xl:min-w-52"
      onClick={() => window.dispatchEvent(new Event('global-search:open'))}
    >
      <MagnifyingGlassIcon aria-hidden className="size-4 shrink-0" />
      <span className="flex-1 text-left phone:hidden @max-2xl:hidden">搜索凭证、科目和功能</span>
      <kbd className="rounded-sm border bg-background px-1 font-sans text-xs phone:hidden @max-2xl:hidden">
        {isApple ? '⌘ K' : 'Ctrl K'}
      </kbd>
    </ControlButton>
  )
}

/** Which company is open, and the way to the others: nobody should book into the wrong one. */
function CompanyLink() {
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
function AssistantButton({ pathname }: { pathname: string }) {
  const dock = usePageAssistantDockStore()
  if (!usePermissions().canUseAI) return null
  const isAllowed = isDockAllowedOnPath(pathname)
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
        dataTransfer.setData(dockDrag.type, dockDrag.value)
        window.dispatchEvent(new Event(dockDrag.event))
      }}
      onClick={() => (isAllowed ? dock.setOpen(!open) : dock.summon())}
    >
      <SparkleIcon aria-hidden weight={open ? 'fill' : 'regular'} />
      <span className="phone:hidden @max-2xl:hidden">页面助手</span>
    </Button>
  )
}

function BackButton({ to }: { to: string }) {
  const navigate = useNavigate()
  return (
    <Button type="button" variant="ghost" size="icon" aria-label="返回" onClick={() => goBackTo(to, navigate)}>
      <ArrowLeftIcon aria-hidden className="size-5" />
    </Button>
  )
}

/** The page behind a phone's screen can do more; it opens at phone size, with the same record and filters. */
function MoreButton() {
  const address = useAddress()
  const navigate = useNavigate()
  const screen = resolveMobilePage(address)
  if (!screen || opensTool(address) || screen.isComplete(address.pathname)) return null
  return (
    <Button
      type="button"
      variant="ghost"
      size="icon"
      aria-label="更多操作"
      onClick={() => void navigate(createPath(address), { state: asWholePage })}
    >
      <DotsThreeIcon aria-hidden className="size-5" weight="bold" />
    </Button>
  )
}

/** Whoever listens to a phone hears first where a tap has led. */
function useHeardTitle(pathname: string, isWanted: boolean) {
  const heading = useRef<HTMLHeadingElement>(null)
  const shown = useRef(pathname)
  useEffect(() => {
    if (shown.current === pathname) return
    shown.current = pathname
    if (isWanted) heading.current?.focus({ preventScroll: true })
  }, [pathname, isWanted])
  return heading
}

/** On phones and tablets the bar has a way back, or leads to all pages. */
export function AppHeader() {
  const address = useAddress()
  const context = useNavContext()
  const hasFingers = useIsMobile()
  const isTablet = useLayoutClass() === 'regular' && hasFingers
  const isSplit = useSplitViewAvailable() && isTablet
  const pathname = isSplit ? listBeside(address.pathname) : address.pathname
  const { actions, title: ownTitle } = useHeaderActions()
  const { title, description } = headingFor(pathname)
  const heading = useHeardTitle(pathname, hasFingers)
  const back = hasFingers ? wayBackFrom({ ...address, pathname }, context) : undefined
  return (
    <header className="@container flex h-12 shrink-0 items-center gap-2 border-b bg-background pr-page-x pl-3 max-md:h-14 max-md:gap-0 max-md:pr-1 max-md:pl-1 sideways:pr-1 sideways:pl-1">
      {back ? <BackButton to={back} /> : !isTablet && <SidebarTrigger />}
      {!hasFingers && <Separator orientation="vertical" className="mr-2 h-4" />}
      <div className="flex min-w-0 flex-1 items-center gap-2.5 max-md:ml-1 max-md:flex-col max-md:items-start max-md:gap-0">
        <CompanyLink />
        <span aria-hidden className="text-input max-md:hidden">
          /
        </span>
        <h1
          ref={heading}
          tabIndex={-1}
          className="truncate outline-none text-sm max-md:max-w-full max-md:font-semibold max-md:text-base max-md:leading-6 md:shrink-0"
        >
          {ownTitle ?? ((hasFingers && phoneTitleOf(pathname)) || title)}
        </h1>
        {description && <p className="truncate text-muted-foreground text-xs max-xl:hidden">{description}</p>}
      </div>
      <SearchButton />
      {!(hasFingers && actions) && <AssistantButton pathname={pathname} />}
      {hasFingers && <MoreButton />}
      {actions && <div className="flex shrink-0 items-center gap-2">{actions}</div>}
    </header>
  )
}
