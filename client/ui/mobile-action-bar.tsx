import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

/** The phone's bar at the bottom edge for a screen's main buttons; the room below it for the device stays as it is. */
export function MobileActionBar({ children, className, style, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-mobile-action-bar="true"
      className={cn(
        'compact:hidden fixed inset-x-0 bottom-0 z-40 border-t bg-background px-page-x pt-3 shadow-action-bar',
        className,
      )}
      style={{ ...style, paddingBottom: 'var(--padding-safe-action)' }}
      {...props}
    >
      <div className="mx-auto flex w-full max-w-lg items-center justify-center gap-3">{children}</div>
    </div>
  )
}
