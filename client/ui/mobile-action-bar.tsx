import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

/** A phone's bar for a screen's main buttons, at the lower edge of the place that the page has in its frame. */
export function MobileActionBar({ children, className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-mobile-action-bar="true"
      className={cn(
        'mouse:hidden keyboard:hidden fixed inset-x-0 bottom-0 z-40 border-t bg-background px-page-x py-3 shadow-action-bar',
        'sideways:py-1.5',
        className,
      )}
      {...props}
    >
      <div className="mx-auto flex w-full max-w-lg items-center justify-center gap-3">{children}</div>
    </div>
  )
}
