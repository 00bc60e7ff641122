import { SidebarSimpleIcon } from '@phosphor-icons/react/SidebarSimple'
import { cva, type VariantProps } from 'class-variance-authority'
import { Slot } from 'radix-ui'
import {
  type ComponentProps,
  type CSSProperties,
  createContext,
  use,
  useCallback,
  useEffect,
  useMemo,
  useState,
} from 'react'
import { Button } from './button.tsx'
import { cn } from './cn.ts'
import { keepFocus } from './kept-focus.ts'
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from './sheet.tsx'
import { SkipLink } from './skip-link.tsx'
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from './tooltip.tsx'
import { useIsMobile } from './use-is-mobile.ts'

interface SidebarState {
  state: 'expanded' | 'collapsed'
  open: boolean
  setOpen: (next: boolean | ((open: boolean) => boolean)) => void
  isMobile: boolean
  openMobile: boolean
  setOpenMobile: (open: boolean) => void
  toggleSidebar: () => void
}

const SidebarContext = createContext<SidebarState | null>(null)

export function useSidebar() {
  const sidebar = use(SidebarContext)
  if (!sidebar) throw new Error('useSidebar must be used within a SidebarProvider.')
  return sidebar
}

const cookieSeconds = 3600 * 24 * 7

interface SidebarProviderProps extends ComponentProps<'div'> {
  defaultOpen?: boolean
  open?: boolean
  onOpenChange?: (open: boolean) => void
}

export function SidebarProvider({
  defaultOpen = true,
  open: controlledOpen,
  onOpenChange,
  className,
  style,
  children,
  ...props
}: SidebarProviderProps) {
  const isMobile = useIsMobile()
  const [openMobile, setOpenMobile] = useState(false)
  const [ownOpen, setOwnOpen] = useState(defaultOpen)
  const open = controlledOpen ?? ownOpen

  const setOpen = useCallback<SidebarState['setOpen']>(
    (next) => {
      const value = typeof next === 'function' ? next(open) : next
      if (onOpenChange) onOpenChange(value)
      else setOwnOpen(value)
      // biome-ignore lint/suspicious/noDocumentCookie: the cookie store isn't there in every browser that we serve
      document.cookie = `sidebar_state=${value}; path=/; max-age=${cookieSeconds}; samesite=lax`
    },
    [open, onOpenChange],
  )

  const toggleSidebar = useCallback(() => {
    if (isMobile) setOpenMobile((shown) => !shown)
    else setOpen((shown) => !shown)
  }, [isMobile, setOpen])

  useEffect(keepFocus, [])

  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key !== 'b' || !(event.metaKey || event.ctrlKey)) return
      event.preventDefault()
      toggleSidebar()
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [toggleSidebar])

  const sidebar = useMemo<SidebarState>(
    () => ({
      state: open ? 'expanded' : 'collapsed',
      open,
      setOpen,
      isMobile,
      openMobile,
      setOpenMobile,
      toggleSidebar,
    }),
    [open, setOpen, isMobile, openMobile, toggleSidebar],
  )
  const widths = {
    '--sidebar-width': 'var(--sidebar-width-expanded)',
    '--sidebar-width-icon': 'var(--sidebar-width-collapsed)',
    ...style,
  } as CSSProperties

  return (
    <SidebarContext value={sidebar}>
      <TooltipProvider delayDuration={0}>
        <div
          style={widths}
          className={cn(
            'flex min-h-[calc(100svh-var(--notice-height,0px))] w-full has-data-[variant=inset]:bg-sidebar',
            className,
          )}
          {...props}
        >
          <SkipLink />
          {children}
        </div>
      </TooltipProvider>
    </SidebarContext>
  )
}
SidebarProvider.displayName = 'SidebarProvider'

interface SidebarProps extends ComponentProps<'div'> {
  side?: 'left' | 'right'
  variant?: 'sidebar' | 'floating' | 'inset'
  collapsible?: 'offcanvas' | 'icon' | 'none'
}

function PhoneSidebar({
  side,
  children,
  'aria-label': label = '侧边栏',
  ...props
}: Pick<SidebarProps, 'side' | 'children' | 'aria-label'>) {
  const { openMobile, setOpenMobile } = useSidebar()
  return (
    <Sheet open={openMobile} onOpenChange={setOpenMobile} {...props}>
      <SheetContent
        side={side}
        data-sidebar="sidebar"
        data-mobile="true"
        style={{ '--sidebar-width': 'var(--sidebar-width-mobile)' } as CSSProperties}
        className="w-(--sidebar-width) max-w-[85vw] bg-sidebar p-0 text-sidebar-foreground [&>.panel-close]:hidden"
      >
        <SheetHeader className="sr-only">
          <SheetTitle>{label}</SheetTitle>
          <SheetDescription>显示移动端侧边栏。</SheetDescription>
        </SheetHeader>
        <div className="flex size-full flex-col">{children}</div>
      </SheetContent>
    </Sheet>
  )
}

const moves = 'duration-panel ease-standard'

/** With a margin around the surface, the icon rail needs room for that margin too. */
const railWidth = {
  sidebar: {
    gap: 'group-data-[collapsible=icon]:w-(--sidebar-width-icon)',
    panel: 'group-data-[collapsible=icon]:w-(--sidebar-width-icon)',
  },
  framed: {
    gap: 'group-data-[collapsible=icon]:w-[calc(var(--sidebar-width-icon)+--spacing(4))]',
    panel: 'group-data-[collapsible=icon]:w-[calc(var(--sidebar-width-icon)+--spacing(4)+2px)]',
  },
}

function DesktopSidebar({ side, variant, collapsible, className, children, ...props }: SidebarProps) {
  const { state } = useSidebar()
  const width = variant === 'sidebar' ? railWidth.sidebar : railWidth.framed
  return (
    <div
      className="group peer hidden text-sidebar-foreground md:block"
      data-state={state}
      data-collapsible={state === 'collapsed' ? collapsible : ''}
      data-variant={variant}
      data-side={side}
    >
      <div
        className={cn(
          'relative w-(--sidebar-width) bg-transparent transition-[width] group-data-[collapsible=offcanvas]:w-0',
          moves,
          width.gap,
        )}
      />
      <div
        className={cn(
          'fixed bottom-0 z-10 hidden h-[calc(100svh-var(--notice-height,0px))] w-(--sidebar-width) transition-[left,right,width] md:flex',
          moves,
          side === 'left'
            ? 'left-0 group-data-[collapsible=offcanvas]:left-[calc(var(--sidebar-width)*-1)]'
            : 'right-0 group-data-[collapsible=offcanvas]:right-[calc(var(--sidebar-width)*-1)]',
          width.panel,
          variant !== 'sidebar' && 'p-sidebar-panel',
          variant === 'sidebar' &&
            (side === 'left' ? 'border-r border-sidebar-border' : 'border-l border-sidebar-border'),
          className,
        )}
        {...props}
      >
        <div
          data-sidebar="sidebar"
          className={cn(
            'flex size-full flex-col bg-sidebar',
            variant === 'floating' && 'rounded-sidebar-surface border border-sidebar-border shadow-md',
          )}
        >
          {children}
        </div>
      </div>
    </div>
  )
}

export function Sidebar({
  side = 'left',
  variant = 'sidebar',
  collapsible = 'offcanvas',
  className,
  ...props
}: SidebarProps) {
  const { isMobile } = useSidebar()
  if (collapsible === 'none')
    return (
      <div
        data-sidebar="sidebar"
        className={cn('flex h-full w-(--sidebar-width) flex-col bg-sidebar text-sidebar-foreground', className)}
        {...props}
      />
    )
  if (isMobile) return <PhoneSidebar side={side} {...props} />
  return <DesktopSidebar side={side} variant={variant} collapsible={collapsible} className={className} {...props} />
}
Sidebar.displayName = 'Sidebar'

export function SidebarTrigger({ className, onClick, ...props }: ComponentProps<typeof Button>) {
  const { toggleSidebar } = useSidebar()
  return (
    <Button
      type="button"
      variant="ghost"
      size="icon"
      data-sidebar="trigger"
      className={cn('size-sidebar-trigger', className)}
      onClick={(event) => {
        onClick?.(event)
        toggleSidebar()
      }}
      {...props}
    >
      <SidebarSimpleIcon aria-hidden />
      <span className="sr-only">切换侧边栏</span>
    </Button>
  )
}
SidebarTrigger.displayName = 'SidebarTrigger'

export function SidebarInset({ className, ...props }: ComponentProps<'main'>) {
  return (
    <main
      className={cn(
        'relative flex min-h-[calc(100svh-var(--notice-height,0px))] min-w-0 flex-1 flex-col overflow-clip bg-background',
        'md:peer-data-[variant=inset]:m-sidebar-panel md:peer-data-[variant=inset]:ml-0',
        'md:peer-data-[variant=inset]:min-h-[calc(100svh-var(--spacing-sidebar-panel)*2)]',
        'md:peer-data-[variant=inset]:rounded-sidebar-surface md:peer-data-[variant=inset]:shadow-sm',
        'md:peer-data-[variant=inset]:peer-data-[state=collapsed]:ml-2',
        className,
      )}
      {...props}
    />
  )
}
SidebarInset.displayName = 'SidebarInset'

export function SidebarHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div data-sidebar="header" className={cn('flex flex-col gap-2 p-sidebar-panel', className)} {...props} />
}
SidebarHeader.displayName = 'SidebarHeader'

export function SidebarFooter({ className, ...props }: ComponentProps<'div'>) {
  return <div data-sidebar="footer" className={cn('flex flex-col gap-2 p-sidebar-panel', className)} {...props} />
}
SidebarFooter.displayName = 'SidebarFooter'

export function SidebarContent({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-sidebar="content"
      className={cn(
        'flex min-h-0 flex-1 flex-col overflow-auto overscroll-contain [scrollbar-width:thin]',
        'group-data-[collapsible=icon]:overflow-x-hidden group-data-[collapsible=icon]:[scrollbar-width:none]',
        className,
      )}
      {...props}
    />
  )
}
SidebarContent.displayName = 'SidebarContent'

export function SidebarGroup({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-sidebar="group"
      className={cn('relative flex w-full min-w-0 flex-col p-sidebar-panel', className)}
      {...props}
    />
  )
}
SidebarGroup.displayName = 'SidebarGroup'

export function SidebarGroupLabel({
  asChild = false,
  className,
  ...props
}: ComponentProps<'div'> & { asChild?: boolean }) {
  const Element = asChild ? Slot.Root : 'div'
  return (
    <Element
      data-sidebar="group-label"
      className={cn(
        'focus-ring flex h-sidebar-control-default shrink-0 items-center rounded-sidebar-item px-sidebar-item-x',
        'font-medium text-sidebar-foreground/70 text-xs transition-[margin,opacity] duration-200 ease-standard',
        '[&>svg]:size-sidebar-icon [&>svg]:shrink-0',
        'group-data-[collapsible=icon]:-mt-(--spacing-sidebar-control-default) group-data-[collapsible=icon]:opacity-0',
        'group-data-[collapsible=icon]:pointer-events-none',
        className,
      )}
      {...props}
    />
  )
}
SidebarGroupLabel.displayName = 'SidebarGroupLabel'

export function SidebarGroupContent({ className, ...props }: ComponentProps<'div'>) {
  return <div data-sidebar="group-content" className={cn('w-full text-sm', className)} {...props} />
}
SidebarGroupContent.displayName = 'SidebarGroupContent'

export function SidebarMenu({ className, ...props }: ComponentProps<'ul'>) {
  return <ul data-sidebar="menu" className={cn('flex w-full min-w-0 flex-col gap-0.5', className)} {...props} />
}
SidebarMenu.displayName = 'SidebarMenu'

export function SidebarMenuItem({ className, ...props }: ComponentProps<'li'>) {
  return <li data-sidebar="menu-item" className={cn('group/menu-item relative', className)} {...props} />
}
SidebarMenuItem.displayName = 'SidebarMenuItem'

const menuButtonVariants = cva(
  [
    'peer/menu-button focus-ring flex w-full items-center gap-2 overflow-hidden rounded-sidebar-item px-sidebar-item-x',
    'text-left focus-visible:outline-sidebar-ring -outline-offset-2 transition-[width,height,padding,background-color] duration-micro',
    'hover:bg-sidebar-accent hover:text-sidebar-accent-foreground active:bg-sidebar-accent',
    'active:text-sidebar-accent-foreground data-[active=true]:bg-sidebar-accent data-[active=true]:font-medium',
    'data-[active=true]:text-sidebar-accent-foreground disabled:pointer-events-none disabled:opacity-50',
    'aria-disabled:pointer-events-none aria-disabled:opacity-50',
    '[&>span:last-child]:truncate [&>svg]:size-sidebar-icon [&>svg]:shrink-0',
    'group-data-[collapsible=icon]:size-sidebar-control-default!',
  ],
  {
    variants: {
      variant: {
        default: '',
        outline: cn(
          'bg-background shadow-[0_0_0_1px_var(--color-sidebar-border)]',
          'hover:shadow-[0_0_0_1px_var(--color-sidebar-accent)]',
        ),
      },
      size: {
        default: 'h-sidebar-control-default text-sm',
        sm: 'h-sidebar-control-small text-sm',
        lg: cn(
          'h-sidebar-control-large text-sm group-data-[collapsible=icon]:justify-center',
          'group-data-[collapsible=icon]:p-0! group-data-[collapsible=icon]:[&>:not(:first-child)]:sr-only',
        ),
      },
    },
    defaultVariants: { variant: 'default', size: 'default' },
  },
)

const signOnly = 'w-sidebar-control-default justify-center px-0 [&>span]:sr-only'

interface SidebarMenuButtonProps extends ComponentProps<'button'>, VariantProps<typeof menuButtonVariants> {
  asChild?: boolean
  isActive?: boolean
  /** Shows its icon alone also where the sidebar is wide. */
  isSign?: boolean
  /** Names the entry while only its icon shows. */
  tooltip?: string | ComponentProps<typeof TooltipContent>
}

export function SidebarMenuButton({
  asChild = false,
  isActive = false,
  isSign = false,
  variant,
  size = 'default',
  tooltip,
  className,
  ...props
}: SidebarMenuButtonProps) {
  const { isMobile, state } = useSidebar()
  const Element = asChild ? Slot.Root : 'button'
  const button = (
    <Element
      data-sidebar="menu-button"
      data-size={size}
      data-active={isActive}
      className={cn(menuButtonVariants({ variant, size }), isSign && signOnly, className)}
      {...props}
    />
  )
  if (!tooltip) return button
  return (
    <Tooltip>
      <TooltipTrigger asChild>{button}</TooltipTrigger>
      <TooltipContent
        side="right"
        align="center"
        hidden={(state !== 'collapsed' && !isSign) || isMobile}
        {...(typeof tooltip === 'string' ? { children: tooltip } : tooltip)}
      />
    </Tooltip>
  )
}
SidebarMenuButton.displayName = 'SidebarMenuButton'

export function SidebarMenuBadge({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-sidebar="menu-badge"
      className={cn(
        'pointer-events-none absolute inset-y-0 right-1 my-auto flex h-5 min-w-5 select-none items-center justify-center',
        'rounded-sidebar-item px-1 font-medium text-sidebar-foreground text-xs tabular-nums',
        'peer-hover/menu-button:text-sidebar-accent-foreground peer-data-[active=true]/menu-button:text-sidebar-accent-foreground',
        'group-data-[collapsible=icon]:hidden',
        className,
      )}
      {...props}
    />
  )
}
SidebarMenuBadge.displayName = 'SidebarMenuBadge'
