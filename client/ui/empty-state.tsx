import type { Icon } from '@phosphor-icons/react'
import type { ReactNode } from 'react'
import { Button } from './button.tsx'
import { Card } from './card.tsx'
import { cn } from './cn.ts'
import { actionsRow, column, FeedbackCopy, iconBox } from './feedback-state.tsx'

export interface FeedbackAction {
  label: string
  onClick: () => void
}

export interface EmptyStateProps {
  icon: Icon
  title: string
  description?: ReactNode
  action?: FeedbackAction
  secondaryAction?: FeedbackAction
  /** An act that brings its own button. */
  children?: ReactNode
  /** `bare` for a place that has a frame already, such as a list's card. */
  variant?: 'default' | 'inline' | 'bare'
}

/** A page has one solid button. */
const quietBelowMain = [
  'below-main:border below-main:border-input/60 below-main:bg-background below-main:text-foreground',
  'below-main:hover:bg-accent below-main:hover:text-accent-foreground',
]

/** Says that there is nothing here, and what to do about it. */
export function EmptyState({
  icon: StateIcon,
  title,
  description,
  action,
  secondaryAction,
  variant = 'default',
  children,
}: EmptyStateProps) {
  const block = (
    <div
      role="status"
      aria-label={title}
      data-slot="feedback-state"
      data-variant={variant}
      className={cn(column, 'motion-safe:animate-fade-in')}
    >
      <div
        data-slot="feedback-state-icon"
        className={cn(iconBox, 'bg-muted transition-transform duration-standard motion-safe:hover:scale-105')}
      >
        <StateIcon aria-hidden weight="duotone" className="size-feedback-state-icon text-muted-foreground" />
      </div>
      <FeedbackCopy title={title} text={description} />
      {action && (
        <div data-slot="feedback-state-actions" className={actionsRow}>
          <Button type="button" className={cn(quietBelowMain)} onClick={action.onClick}>
            {action.label}
          </Button>
          {secondaryAction && (
            <Button type="button" variant="outline" onClick={secondaryAction.onClick}>
              {secondaryAction.label}
            </Button>
          )}
        </div>
      )}
      {children}
    </div>
  )
  if (variant === 'bare') return block
  return variant === 'inline' ? (
    <div className="rounded-feedback-state border border-dashed bg-muted/30">{block}</div>
  ) : (
    <Card className="border-dashed shadow-none">{block}</Card>
  )
}
