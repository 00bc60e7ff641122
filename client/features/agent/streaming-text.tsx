import { useEffect, useRef, useState } from 'react'
import { Markdown } from '#client/shell/markdown.tsx'

/** Characters per second; with more than `backlog` outstanding it hurries. */
const normal = 90
const fast = 900
const backlog = 120
const shortestStep = 48

const prefersStillness = () => window.matchMedia('(prefers-reduced-motion: reduce)').matches

/** Words come in bursts; people read them as they would be typed. What was complete from the start is shown at once. */
export function useStreamingReveal(target: string): string {
  const [shown, setShown] = useState(target)
  const latest = useRef(shown)
  latest.current = shown
  useEffect(() => {
    if (latest.current === target) return
    if (prefersStillness() || !target.startsWith(latest.current)) return setShown(target)
    let before = performance.now()
    let frame = requestAnimationFrame(function step(now) {
      const elapsed = now - before
      if (elapsed >= shortestStep) {
        before = now
        const missing = target.length - latest.current.length
        const rate = missing > backlog ? fast : normal
        const length = latest.current.length + Math.max(1, Math.round((rate * elapsed) / 1000))
        setShown(target.slice(0, length))
        if (length >= target.length) return
      }
      frame = requestAnimationFrame(step)
    })
    return () => cancelAnimationFrame(frame)
  }, [target])
  return target.startsWith(shown) ? shown : target
}

/** The answer of the assistant, while it arises and afterwards. */
export function StreamingText({ content, isStreaming }: { content: string; isStreaming: boolean }) {
  const shown = useStreamingReveal(content)
  const isRevealing = isStreaming || shown !== content
  return (
    <div data-agent-streaming-text={isRevealing ? 'revealing' : 'settled'}>
      <Markdown>{shown || '…'}</Markdown>
      {isRevealing && (
        <span
          aria-hidden
          data-agent-streaming-caret
          className="inline-block h-4 w-0.5 bg-primary align-text-bottom motion-safe:animate-pulse"
        />
      )}
    </div>
  )
}
