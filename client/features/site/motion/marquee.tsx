import type { ReactNode } from 'react'
import { cn } from '#client/ui/cn.ts'

interface MarqueeProps {
  children: ReactNode
  /** Seconds that one round takes. */
  speed?: number
}

/**
 * An endless strip. It stands still under the pointer and while it has the focus; who asks for less motion moves it by
 * hand.
 */
export const Marquee = ({ children, speed = 30 }: MarqueeProps) => (
  <div
    role="marquee"
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard stops it, or moves it where it doesn't by itself
    tabIndex={0}
    className="group focus-ring overflow-hidden motion-reduce:overflow-x-auto"
  >
    <div
      style={{ animationDuration: `${speed}s` }}
      className="flex w-max group-focus-visible:[animation-play-state:paused] group-hover:[animation-play-state:paused] motion-safe:animate-strip"
    >
      {[false, true].map((isCopy) => (
        <div
          key={String(isCopy)}
          aria-hidden={isCopy}
          className={cn('flex min-w-screen shrink-0 justify-around gap-9 pr-9', isCopy && 'motion-reduce:hidden')}
        >
          {children}
        </div>
      ))}
    </div>
  </div>
)
