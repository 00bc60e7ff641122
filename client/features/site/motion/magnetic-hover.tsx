/*
 * Moves its content a share of the way toward the pointer, with one spring for each axis. Pointer
 * events on the outer box set the springs' aims, and the springs write the inner box's `translate`
 * themselves, without rendering.
 */
import { type ReactNode, useEffect, useRef } from 'react'
import { cn } from '#client/ui/cn.ts'
import { wantsLessMotion } from './follow-scroll.ts'
import { spring } from './spring.ts'

interface MagneticHoverProps {
  children: ReactNode
  className?: string
  /** How much of the pointer's way its content goes. */
  strength?: number
}

const pull = { stiffness: 180, damping: 14, mass: 0.25 }

/** Its content drifts toward the pointer. Only the still box around it is measured, or the content would flee from itself. */
export function MagneticHover({ children, className, strength = 0.25 }: MagneticHoverProps) {
  const box = useRef<HTMLDivElement>(null)
  const moved = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const [still, content] = [box.current, moved.current]
    if (!still || !content) return
    // Shared by both springs, because `translate` is one property: each writes its own axis
    // together with the other's latest value.
    const offset = { x: 0, y: 0 }
    const follow = (axis: 'x' | 'y') =>
      spring((position) => {
        offset[axis] = position
        content.style.translate = `${offset.x}px ${offset.y}px`
      }, pull)
    const [across, down] = [follow('x'), follow('y')]
    const aimAt = (x: number, y: number) => {
      across.aimAt(x)
      down.aimAt(y)
    }
    const attract = ({ pointerType, clientX, clientY }: PointerEvent) => {
      // Asked at every move, so a changed motion preference takes effect without mounting again.
      if (pointerType === 'touch' || wantsLessMotion()) return
      const { left, top, width, height } = still.getBoundingClientRect()
      // Measured from the centre: in a box 100px wide, a pointer 40px right of the middle moves
      // the content 10px at strength 0.25.
      aimAt((clientX - (left + width / 2)) * strength, (clientY - (top + height / 2)) * strength)
    }
    const release = () => aimAt(0, 0)
    still.addEventListener('pointermove', attract)
    still.addEventListener('pointerleave', release)
    // Without stopping the springs, a pending frame would go on drawing after the effect has
    // ended.
    return () => {
      still.removeEventListener('pointermove', attract)
      still.removeEventListener('pointerleave', release)
      across.stop()
      down.stop()
    }
  }, [strength])
  return (
    <div ref={box} className={cn('inline-block motion-reduce:block', className)}>
      <div ref={moved}>{children}</div>
    </div>
  )
}
