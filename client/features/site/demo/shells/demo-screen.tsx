import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { cn } from '#client/ui/cn.ts'
import type { DemoModule } from '../records.ts'

interface DemoScreenProps {
  module: DemoModule
  className?: string
  children: ReactNode
}

/** Where the imitated page scrolls. A new page begins at its top, and takes over the focus of a button that went with the old one. */
export function DemoScreen({ module, className, children }: DemoScreenProps) {
  const screen = useRef<HTMLDivElement>(null)
  const focused = useRef<Element>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs for each new page
  useLayoutEffect(() => {
    if (screen.current) screen.current.scrollTop = 0
    if (focused.current?.isConnected === false) screen.current?.focus({ preventScroll: true })
  }, [module.id])
  return (
    // biome-ignore lint/a11y/useSemanticElements: a page is no field
    <div
      ref={screen}
      role="group"
      aria-label={module.sidebarLabel}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
      tabIndex={0}
      onFocus={({ target }) => {
        focused.current = target
      }}
      onBlur={() => {
        focused.current = null
      }}
      className={cn('focus-ring -outline-offset-2 min-h-0 flex-1 overflow-y-auto', className)}
    >
      {children}
    </div>
  )
}
