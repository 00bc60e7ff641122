import { ArrowClockwiseIcon } from '@phosphor-icons/react/ArrowClockwise'
import { type ReactNode, type TouchEvent, useRef, useState } from 'react'
import { cn } from './cn.ts'

const pullToRefresh = 64
const furthest = 96

interface PullToRefreshProps {
  onRefresh: () => Promise<unknown>
  children: ReactNode
}

/** For a page that stands directly in what scrolls: pulled down from its top, it asks for everything again. */
export function PullToRefresh({ onRefresh, children }: PullToRefreshProps) {
  const frame = useRef<HTMLDivElement>(null)
  const start = useRef<number>(undefined)
  const [pulled, setPulled] = useState(0)
  const [isBusy, setBusy] = useState(false)

  const begin = ({ touches }: TouchEvent) => {
    const isAtTop = (frame.current?.parentElement?.scrollTop ?? 0) <= 0
    start.current = isAtTop && touches.length === 1 && !isBusy ? touches[0]?.clientY : undefined
  }
  const move = ({ touches }: TouchEvent) => {
    if (start.current === undefined) return
    const by = (touches[0]?.clientY ?? 0) - start.current
    // The page gives way more slowly than the finger moves.
    setPulled(Math.max(0, Math.min(furthest, by / 2)))
  }
  const end = () => {
    start.current = undefined
    setPulled(0)
    if (pulled < pullToRefresh) return
    setBusy(true)
    void onRefresh().finally(() => setBusy(false))
  }
  const height = isBusy ? pullToRefresh : pulled
  return (
    <div ref={frame} onTouchStart={begin} onTouchMove={move} onTouchEnd={end} onTouchCancel={end}>
      <div
        role="status"
        aria-label={isBusy ? '正在刷新' : undefined}
        className="flex items-center justify-center overflow-hidden text-primary motion-safe:transition-[height]"
        style={{ height }}
      >
        <ArrowClockwiseIcon
          aria-hidden
          className={cn('size-5', isBusy && 'animate-spin')}
          style={{ rotate: `${pulled * 3}deg`, opacity: height / pullToRefresh }}
        />
      </div>
      {children}
    </div>
  )
}
