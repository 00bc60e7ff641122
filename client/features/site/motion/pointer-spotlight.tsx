/*
 * Lets a round gradient follow the pointer across a box. The handlers write two custom properties
 * on the light's span, and its background reads them, so moving the pointer causes no render.
 */
import { type CSSProperties, type PointerEvent, type ReactNode, useRef } from 'react'
import { cn } from '#client/ui/cn.ts'

interface PointerSpotlightProps {
  children: ReactNode
  className?: string
  tint?: string
}

/** Outside the box, so that no light stays where the pointer was. */
const away = -400

/** A soft light under the pointer. React draws it once; afterwards only its place changes. */
export function PointerSpotlight({ children, className, tint = 'hsl(var(--primary) / 0.10)' }: PointerSpotlightProps) {
  const light = useRef<HTMLSpanElement>(null)
  // These properties aren't part of the `style` that React sets, so a new render leaves the light
  // where it is.
  const place = (x: number, y: number) => {
    light.current?.style.setProperty('--light-x', `${x}px`)
    light.current?.style.setProperty('--light-y', `${y}px`)
  }
  const follow = ({ pointerType, clientX, clientY, currentTarget }: PointerEvent<HTMLDivElement>) => {
    if (pointerType === 'touch') return
    // `currentTarget` is the box itself even when the pointer is over a child, so the place is
    // counted from the box's corner: a pointer at 130 in a box starting at 100 gives 30px.
    const { left, top } = currentTarget.getBoundingClientRect()
    place(clientX - left, clientY - top)
  }
  const shine = {
    background: `radial-gradient(280px circle at var(--light-x, ${away}px) var(--light-y, ${away}px), ${tint}, transparent 75%)`,
  } satisfies CSSProperties
  return (
    <div
      onPointerMove={follow}
      onPointerLeave={() => place(away, away)}
      className={cn('group/spotlight relative', className)}
    >
      <span
        ref={light}
        aria-hidden
        style={shine}
        className="pointer-events-none absolute inset-0 rounded-[inherit] opacity-0 transition-opacity duration-300 group-hover/spotlight:opacity-100 motion-reduce:hidden"
      />
      {children}
    </div>
  )
}
