/*
 * Ties drawing to the page's scroll place and holds the check for reduced motion.
 */
import type { Spring } from './spring.ts'

export const wantsLessMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches

/**
 * Calls `look` once right away, so the first state needs no scrolling; the returned function
 * removes both listeners.
 */
export function onScroll(look: () => void): () => void {
  look()
  addEventListener('scroll', look, { passive: true })
  addEventListener('resize', look)
  return () => {
    removeEventListener('scroll', look)
    removeEventListener('resize', look)
  }
}

/** Lets a spring trail what is read from the page's place. */
export function followScroll(follower: Spring, read: () => number): () => void {
  const stop = onScroll(() => follower.aimAt(read()))
  return () => {
    stop()
    follower.stop()
  }
}
