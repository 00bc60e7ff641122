import { useCallback, useLayoutEffect, useRef } from 'react'

const near = 160

/** Keeps a list of messages at its newest while its reader is near the end. */
export function useFollowLatest(trigger: unknown) {
  const scrollContainerRef = useRef<HTMLDivElement>(null)
  const isFollowing = useRef(true)
  const scroll = useCallback(() => {
    const container = scrollContainerRef.current
    if (container) container.scrollTop = container.scrollHeight
  }, [])
  /** For what grows without a new `trigger`. */
  const keepUp = useCallback(() => {
    if (isFollowing.current) scroll()
  }, [scroll])
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is new is below
  useLayoutEffect(keepUp, [trigger, keepUp])
  const handleScroll = useCallback(() => {
    const container = scrollContainerRef.current
    if (!container) return
    isFollowing.current = container.scrollHeight - container.scrollTop - container.clientHeight <= near
  }, [])
  const followLatest = useCallback(() => {
    isFollowing.current = true
    scroll()
  }, [scroll])
  return { scrollContainerRef, handleScroll, followLatest, keepUp }
}
