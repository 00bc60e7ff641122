import { Tabs as TabsPrimitive } from 'radix-ui'
import { type ComponentProps, useLayoutEffect, useRef } from 'react'
import { cn } from './cn.ts'

export const Tabs = TabsPrimitive.Root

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
        'relative inline-flex min-h-tabs-list-compact max-w-full items-center justify-start overflow-x-auto rounded-tabs-list compact:flex-wrap',
        'bg-muted p-tabs-list-inset text-muted-foreground [scrollbar-width:none]',
        className,
      )}
      {...props}
    />
  )
}
TabsList.displayName = 'TabsList'

export function TabsTrigger({ className, ...props }: ComponentProps<typeof TabsPrimitive.Trigger>) {
  return (
    <TabsPrimitive.Trigger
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

export function TabsContent({ className, ...props }: ComponentProps<typeof TabsPrimitive.Content>) {
  return <TabsPrimitive.Content className={cn('focus-ring mt-3', className)} {...props} />
}
TabsContent.displayName = 'TabsContent'
