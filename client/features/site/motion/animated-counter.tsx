/*
 * Animates a figure from zero by writing text straight into a span, frame by frame, outside
 * React's rendering. `textAt` turns the elapsed share into text, and the effect decides when
 * counting starts.
 */
import { useEffect, useRef } from 'react'
import { wantsLessMotion } from './follow-scroll.ts'

interface AnimatedCounterProps {
  target: string
  prefix?: string
  suffix?: string
}

const countingMilliseconds = 2000

/**
 * Slows down toward the end: halfway, `1 - 0.5 ** 3` is 0.875, so "1,200+" reads as 1200 and shows
 * 1050.
 */
function textAt(share: number, { target, prefix = '', suffix = '' }: AnimatedCounterProps): string {
  const whole = Number.parseFloat(target.replace(/[^\d.]/g, ''))
  // The end returns the target itself, as rounding would leave "99.9%" at "100%". A target without
  // digits, such as "SAP", shows unchanged from the first step.
  if (share >= 1 || Number.isNaN(whole)) return target
  const value = Math.round(whole * (1 - (1 - share) ** 3))
  if (target.includes('%')) return `${value}%`
  if (target.includes('分钟')) return `${value} 分钟`
  return target.includes('24/7') ? target : `${prefix}${value}${suffix}`
}

/** Counts up to a figure the first time that it comes into sight. React writes the nought alone. */
export function AnimatedCounter({ target, prefix = '', suffix = '' }: AnimatedCounterProps) {
  const drawn = useRef<HTMLSpanElement>(null)
  const isSeen = useRef(false)
  useEffect(() => {
    const element = drawn.current
    if (!element) return
    let frame = 0
    const write = (text: string) => {
      element.textContent = text
    }
    const count = () => {
      isSeen.current = true
      if (wantsLessMotion()) return write(target)
      const start = performance.now()
      const step = (now: number) => {
        // A frame's timestamp can lie before `start`, so the elapsed time is kept from going below
        // zero.
        const share = Math.min(Math.max(now - start, 0) / countingMilliseconds, 1)
        write(textAt(share, { target, prefix, suffix }))
        if (share < 1) frame = requestAnimationFrame(step)
      }
      step(start)
    }
    const observer = new IntersectionObserver(
      ([entry]) => {
        if (!entry?.isIntersecting) return
        observer.disconnect()
        count()
      },
      { rootMargin: '-100px 0px' },
    )
    // Once seen, a changed target counts at once instead of waiting to come into sight again.
    if (isSeen.current) count()
    else observer.observe(element)
    return () => {
      observer.disconnect()
      cancelAnimationFrame(frame)
    }
  }, [target, prefix, suffix])
  return <span ref={drawn}>0</span>
}
