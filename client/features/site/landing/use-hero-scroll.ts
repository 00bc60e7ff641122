import { useEffect, useRef } from 'react'
import { onScroll, wantsLessMotion } from '../motion/follow-scroll.ts'

/** While the hero leaves the window its words fade, and the preview lags a little behind. */
export function useHeroScroll() {
  const hero = useRef<HTMLElement>(null)
  const words = useRef<HTMLDivElement>(null)
  const preview = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (wantsLessMotion()) return
    return onScroll(() => {
      if (!hero.current || !words.current || !preview.current) return
      const { top, height } = hero.current.getBoundingClientRect()
      const progress = height > 0 ? Math.min(Math.max(-top / height, 0), 1) : 0
      words.current.style.opacity = String(Math.max(1 - progress / 0.8, 0))
      preview.current.style.translate = `0 ${120 * progress}px`
    })
  }, [])
  return { hero, words, preview }
}
