/*
 * Draws reading progress as a bar across the top, scaled by a spring that trails the scroll place.
 */
import { useEffect, useRef } from 'react'
import { followScroll } from './follow-scroll.ts'
import { spring } from './spring.ts'

const pageProgress = () => {
  const { scrollHeight, clientHeight } = document.documentElement
  // A page that fits the window would divide by zero, so it counts as 0. Scrolled 500 of 3000px in
  // a 1000px window gives 0.25.
  return scrollHeight > clientHeight ? scrollY / (scrollHeight - clientHeight) : 0
}

export function ScrollProgressBar() {
  const bar = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const draw = (progress: number) => {
      if (bar.current) bar.current.style.scale = `${progress} 1`
    }
    const options = { stiffness: 100, damping: 30, restDelta: 0.001 }
    return followScroll(spring(draw, options, pageProgress()), pageProgress)
  }, [])
  return (
    <div
      ref={bar}
      aria-hidden
      style={{ scale: '0 1' }}
      className="pointer-events-none fixed inset-x-0 top-0 z-50 h-0.5 origin-left bg-primary"
    />
  )
}
