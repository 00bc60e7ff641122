import { ArrowClockwiseIcon } from '@phosphor-icons/react/ArrowClockwise'
import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { HouseIcon } from '@phosphor-icons/react/House'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import type { ReactNode } from 'react'
import { Button } from './button.tsx'
import { Card } from './card.tsx'
import { cn } from './cn.ts'
import { actionsRow, column, FeedbackCopy, iconBox } from './feedback-state.tsx'

interface ErrorStateProps {
  title?: string
  message?: ReactNode
  error?: Error | null
  onRetry?: () => void
  /** What the button for that says. */
  retry?: string
  onBack?: () => void
  onHome?: () => void
  /** `bare` for a place that has a frame already, such as a list's card. */
  variant?: 'default' | 'inline' | 'page' | 'bare'
}

function ErrorDetails({ error }: { error: Error }) {
  return (
    <details className="w-full max-w-feedback-state-copy text-left text-xs">
      <summary className="focus-ring cursor-pointer rounded-skeleton text-muted-foreground hover:text-foreground">
        查看详细错误信息
      </summary>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a long text scrolls, also by keyboard */}
      <pre tabIndex={0} className="focus-ring mt-2 max-h-40 overflow-auto rounded-skeleton bg-muted p-3 text-micro">
        {error.stack ? `${error.message}\n\n${error.stack}` : error.message}
      </pre>
    </details>
  )
}

/** Says that something failed and offers the next steps for which it gets a handler. */
export function ErrorState({
  title = '出现错误',
  message = '加载数据时发生错误，请稍后重试。',
  error,
  onRetry,
  retry = '重试',
  onBack,
  onHome,
  variant = 'default',
}: ErrorStateProps) {
  const block = (
    <div role="alert" aria-label={title} data-slot="feedback-state" data-variant={variant} className={column}>
      <div data-slot="feedback-state-icon" className={cn(iconBox, 'bg-destructive/10')}>
        <WarningCircleIcon aria-hidden className="size-feedback-state-icon text-destructive" />
      </div>
      <FeedbackCopy title={title} text={message} />
      {error && <ErrorDetails error={error} />}
      {(onRetry || onBack || onHome) && (
        <div data-slot="feedback-state-actions" className={actionsRow}>
          {onRetry && (
            <Button type="button" onClick={onRetry}>
              <ArrowClockwiseIcon aria-hidden />
              {retry}
            </Button>
          )}
          {onBack && (
            <Button type="button" variant="outline" onClick={onBack}>
              <ArrowLeftIcon aria-hidden />
              返回
            </Button>
          )}
          {onHome && (
            <Button type="button" variant="ghost" onClick={onHome}>
              <HouseIcon aria-hidden />
              回到首页
            </Button>
          )}
        </div>
      )}
    </div>
  )
  if (variant === 'bare') return block
  if (variant === 'inline')
    return <div className="rounded-feedback-state border border-destructive/20 bg-destructive/[0.03]">{block}</div>
  const card = <Card className="w-full border-destructive/20">{block}</Card>
  if (variant === 'default') return card
  return (
    <div
      data-slot="feedback-state-page"
      className="mx-auto flex min-h-screen-60 w-full max-w-feedback-state-page items-center justify-center"
    >
      {card}
    </div>
  )
}
