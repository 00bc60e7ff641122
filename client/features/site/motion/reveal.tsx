import { type ComponentProps, type CSSProperties, useEffect, useRef } from 'react'
import { cn } from '#client/ui/cn.ts'

const awaited = new WeakMap<Element, number>()
let observer: IntersectionObserver | undefined

/** One observer for all: each element is marked the first time that enough of it is in sight, and then left alone. */
function watch(element: HTMLElement, amount: number): () => void {
  if (!('IntersectionObserver' in globalThis)) {
    element.dataset.shown = ''
    return () => undefined
  }
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting, intersectionRatio } of entries) {
        if (!isIntersecting || intersectionRatio < (awaited.get(target) ?? 0)) continue
        if (target instanceof HTMLElement) target.dataset.shown = ''
        observer?.unobserve(target)
      }
    },
    { threshold: [0, 0.2, 0.25] },
  )
  awaited.set(element, amount)
  observer.observe(element)
  return () => observer?.unobserve(element)
}

const curve = 'ease-[cubic-bezier(0.22,1,0.36,1)]'
const moving = `motion-safe:transition-[opacity,translate,scale] ${curve}`

export interface RevealProps extends ComponentProps<'div'> {
  /** From where it comes, in pixels. */
  x?: number
  y?: number
  /** In seconds. */
  duration?: number
  delay?: number
  /** How much of it must be in sight: nothing but its edge, a fifth or a quarter. */
  amount?: 0 | 0.2 | 0.25
  /** It stands in its place from the beginning. */
  isStill?: boolean
}

/** Fades in while moving to its place, once. Who asks for less motion finds it there. */
export function Reveal({
  x = 0,
  y = 30,
  duration = 0.6,
  delay = 0,
  amount = 0,
  isStill = false,
  className,
  style,
  ...props
}: RevealProps) {
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => (box.current ? watch(box.current, amount) : undefined), [amount])
  const path = {
    '--reveal-x': `${x}px`,
    '--reveal-y': `${y}px`,
    transitionDuration: `${duration}s`,
    transitionDelay: `${delay}s`,
    ...style,
  } as CSSProperties
  return (
    <div
      ref={box}
      {...(isStill && { 'data-shown': '' })}
      style={path}
      className={cn(
        moving,
        'motion-safe:not-data-shown:translate-x-(--reveal-x) motion-safe:not-data-shown:translate-y-(--reveal-y)',
        'motion-safe:not-data-shown:opacity-0',
        className,
      )}
      {...props}
    />
  )
}

/** Class of a `Reveal` whose items, each with `fadeUpVariants`, follow it one after another. */
export const staggerVariants = [
  'group/stagger *:nth-1:delay-100 *:nth-2:delay-200 *:nth-3:delay-300 *:nth-4:delay-400',
  '*:nth-5:delay-500 *:nth-6:delay-600 *:nth-7:delay-700 *:nth-8:delay-800',
].join(' ')

export const fadeUpVariants = [
  moving,
  'duration-600 motion-safe:group-not-data-shown/stagger:translate-y-10',
  'motion-safe:group-not-data-shown/stagger:opacity-0',
].join(' ')
