import { Tabs as TabsPrimitive } from 'radix-ui'
import { type ComponentProps, type MouseEvent, useLayoutEffect, useRef } from 'react'
import { cn } from './cn.ts'

/*
 * What leads within a page has three looks: sections, which have tabs of their own; tabs; and a `FilterChoice`, which
 * only leaves rows out.
 */

/** Focus alone opens none: after a question whether to leave, it comes back to the tab that was pressed. */
export const Tabs = (props: ComponentProps<typeof TabsPrimitive.Root>) => (
  <TabsPrimitive.Root activationMode="manual" {...props} />
)

/** A strip with more tabs than there is room for shows the open one, also when a link has chosen it. */
export function useOpenTabInSight<List extends HTMLElement = HTMLDivElement>() {
  const list = useRef<List>(null)
  const shown = useRef<Element>(null)
  useLayoutEffect(() => {
    const open = list.current?.querySelector<HTMLElement>('[data-state=active]')
    if (!list.current || !open || open === shown.current) return
    shown.current = open
    list.current.scrollLeft = open.offsetLeft - (list.current.clientWidth - open.offsetWidth) / 2
  })
  return list
}

export function TabsList({ className, ...props }: ComponentProps<typeof TabsPrimitive.List>) {
  return (
    <TabsPrimitive.List
      ref={useOpenTabInSight()}
      className={cn(
        'relative inline-flex min-h-tabs-list-compact max-w-full items-center justify-start overflow-x-auto rounded-tabs-list mouse:flex-wrap',
        'bg-muted p-tabs-list-inset text-muted-foreground [scrollbar-width:none]',
        className,
      )}
      {...props}
    />
  )
}
TabsList.displayName = 'TabsList'

/** Tabs, and at the right end what the page can do. */
export const TabsBar = ({ className, ...props }: ComponentProps<'div'>) => (
  <div className="@container">
    <div className={cn('flex items-center justify-between gap-2 md:flex-wrap', className)} {...props} />
  </div>
)

/** The tabs beneath take the focus by script, which browsers would show with a ring after every press. */
const focusQuietly = ({ button, currentTarget }: MouseEvent<HTMLElement>) => {
  if (button === 0) currentTarget.focus({ focusVisible: false } as FocusOptions)
}

export function TabsTrigger({ className, ...props }: ComponentProps<typeof TabsPrimitive.Trigger>) {
  return (
    <TabsPrimitive.Trigger
      onMouseDown={focusQuietly}
      className={cn(
        'focus-ring inline-flex min-h-tabs-trigger-compact shrink-0 items-center justify-center gap-1.5 rounded-tabs-trigger',
        '-outline-offset-2 whitespace-nowrap px-tabs-trigger-x py-tabs-trigger-y font-medium text-sm',
        'transition-colors duration-micro hover:text-foreground disabled:pointer-events-none disabled:opacity-50',
        'data-[state=active]:bg-background data-[state=active]:text-foreground data-[state=active]:shadow-sm',
        'dark:data-[state=active]:bg-secondary',
        className,
      )}
      {...props}
    />
  )
}
TabsTrigger.displayName = 'TabsTrigger'

/** What leads between the parts of a page that have tabs of their own. */
export const sectionsRow = 'relative flex gap-2 overflow-x-auto [scrollbar-width:none] lg:flex-wrap'
export const sectionLook = cn(
  'focus-ring -outline-offset-2 flex h-button-default shrink-0 items-center gap-2 rounded-button border bg-card px-3',
  'whitespace-nowrap font-medium text-sm transition-colors duration-micro hover:bg-accent',
  'data-[state=active]:border-primary/40 data-[state=active]:bg-primary/8 data-[state=active]:text-primary',
)

export const SectionsList = (props: ComponentProps<typeof TabsPrimitive.List>) => (
  <TabsPrimitive.List ref={useOpenTabInSight()} className={sectionsRow} {...props} />
)
export const SectionTrigger = (props: ComponentProps<typeof TabsPrimitive.Trigger>) => (
  <TabsPrimitive.Trigger className={sectionLook} onMouseDown={focusQuietly} {...props} />
)

export function TabsContent({ className, ...props }: ComponentProps<typeof TabsPrimitive.Content>) {
  return <TabsPrimitive.Content className={cn('focus-ring mt-3', className)} {...props} />
}
TabsContent.displayName = 'TabsContent'
