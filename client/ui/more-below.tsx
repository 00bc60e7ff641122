import { useEffect, useEffectEvent, useRef } from 'react'
import { Button } from './button.tsx'

interface MoreBelowProps {
  /** What the list holds: "凭证". */
  what: string
  hasFailed: boolean
  onReach: () => void
}

/**
 * Stands below a list that goes on, and is reached by scrolling; the button is for those who come here by keyboard, and
 * for a second try. Give it the number of rows as its key, so that it asks again where they don't fill the screen.
 */
export function MoreBelow({ what, hasFailed, onReach }: MoreBelowProps) {
  const place = useRef<HTMLDivElement>(null)
  const reach = useEffectEvent(onReach)
  useEffect(() => {
    if (!place.current || hasFailed) return
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && reach(), { rootMargin: '1200px' })
    observer.observe(place.current)
    return () => observer.disconnect()
  }, [hasFailed])
  return (
    <div ref={place} className="flex justify-center border-t py-2">
      <Button type="button" variant="ghost" size="sm" className="text-muted-foreground" onClick={onReach}>
        {hasFailed ? '加载失败，点击重试' : `加载更多${what}`}
      </Button>
    </div>
  )
}
