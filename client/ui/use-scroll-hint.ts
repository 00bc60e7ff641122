import { type RefObject, useEffect, useState } from 'react'

const nothingHidden = { canScrollUp: false, canScrollDown: false }

/** Whether there is more above or below what a scrolling box shows. Measured anew when `key` changes. */
export function useScrollHint(container: RefObject<HTMLElement | null>, key: string) {
  const [hint, setHint] = useState(nothingHidden)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the content
  useEffect(() => {
    const box = container.current
    if (!box) return setHint(nothingHidden)
    const measure = () => {
      const canScrollUp = box.scrollTop > 2
      const canScrollDown = box.scrollTop + box.clientHeight < box.scrollHeight - 2
      setHint((last) =>
        last.canScrollUp === canScrollUp && last.canScrollDown === canScrollDown
          ? last
          : { canScrollUp, canScrollDown },
      )
    }
    const sizes = new ResizeObserver(measure)
    for (const element of [box, ...box.children]) sizes.observe(element)
    box.addEventListener('scroll', measure, { passive: true })
    window.addEventListener('resize', measure)
    measure()
    return () => {
      sizes.disconnect()
      box.removeEventListener('scroll', measure)
      window.removeEventListener('resize', measure)
    }
  }, [container, key])

  return hint
}
