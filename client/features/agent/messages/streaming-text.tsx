import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Markdown } from '#client/shell/markdown.tsx'
import { cn } from '#client/ui/cn.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'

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
    if (!target.startsWith(latest.current)) return setShown(target)
    const isStill = prefersStillness()
    let before = performance.now()
    let frame = requestAnimationFrame(function step(now) {
      const elapsed = now - before
      if (elapsed >= shortestStep) {
        before = now
        const missing = target.length - latest.current.length
        const rate = missing > backlog ? fast : normal
        const more = isStill ? missing : Math.max(1, Math.round((rate * elapsed) / 1000))
        const length = latest.current.length + more
        setShown(target.slice(0, length))
        if (length >= target.length) return
      }
      frame = requestAnimationFrame(step)
    })
    return () => cancelAnimationFrame(frame)
  }, [target])
  return target.startsWith(shown) ? shown : target
}

interface StreamingTextProps extends Pick<AgentMessage, 'content' | 'role'> {
  /** More is to come. */
  isStreaming?: boolean
  showCaret?: boolean
  className?: string
  /** After each piece that has come into sight. */
  onReveal?: () => void
}

/** A message: people's own as they typed it, the assistant's while it arises and afterwards. */
export const StreamingText = ({ role, content, className, ...streaming }: StreamingTextProps) =>
  role === 'assistant' ? (
    <Answer content={content} className={className} {...streaming} />
  ) : (
    <p data-agent-streaming-text="settled" className={cn('wrap-anywhere whitespace-pre-wrap', className)}>
      {content}
    </p>
  )

function Answer({
  content,
  className,
  isStreaming = false,
  showCaret = true,
  onReveal,
}: Omit<StreamingTextProps, 'role'>) {
  const shown = useStreamingReveal(content)
  const isRevealing = isStreaming || shown !== content
  // biome-ignore lint/correctness/useExhaustiveDependencies: it has just been drawn
  useLayoutEffect(() => onReveal?.(), [shown, onReveal])
  return (
    <div
      data-agent-streaming-text={isRevealing ? 'revealing' : 'settled'}
      // Read out once, when it is complete.
      aria-busy={isRevealing}
      className={className}
    >
      <Markdown>{shown || '…'}</Markdown>
      {isRevealing && showCaret && (
        <span
          aria-hidden
          data-agent-streaming-caret
          className="inline-block h-4 w-0.5 bg-primary align-text-bottom motion-safe:animate-pulse"
        />
      )}
    </div>
  )
}
