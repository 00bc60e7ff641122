/*
 * The building blocks that the settings cards share: a titled card, a row that puts a name and
 * hint beside a control, and a stack that spaces cards evenly. They hold no state and only lay out
 * what they are given.
 */
import type { ReactNode } from 'react'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'

interface SettingsCardProps {
  title: string
  description: ReactNode
  /** Stands beside the title. */
  action?: ReactNode
  className?: string
  children?: ReactNode
}

/**
 * Without children the content part is left out, so that a card with just a title has no empty
 * body.
 */
export const SettingsCard = ({ title, description, action, className, children }: SettingsCardProps) => (
  <Card className={className}>
    <CardHeader className="flex-row flex-wrap items-start justify-between gap-3">
      <div className="grid min-w-0 gap-card-header">
        <CardTitle>{title}</CardTitle>
        <CardDescription>{description}</CardDescription>
      </div>
      {action}
    </CardHeader>
    {children && <CardContent className="grid grid-cols-1 gap-4">{children}</CardContent>}
  </Card>
)

interface SettingsRowProps {
  title: ReactNode
  hint?: ReactNode
  /**
   * The id of the row's control. Given one, the name becomes a label, and a click on it reaches
   * the control; otherwise it is a plain paragraph.
   */
  htmlFor?: string
  className?: string
  children?: ReactNode
}

/** A name with its explanation, and the control that belongs to it. */
export function SettingsRow({ title, hint, htmlFor, className, children }: SettingsRowProps) {
  // Capitalised because JSX reads a lower-case tag as an HTML element of that name, not as a
  // variable.
  const Name = htmlFor ? 'label' : 'p'
  return (
    <div className={cn('flex flex-wrap items-center justify-between gap-x-4 gap-y-2', className)}>
      <div className="min-w-0 flex-1 basis-48">
        <Name className="font-medium text-body" {...(htmlFor ? { htmlFor } : {})}>
          {title}
        </Name>
        {hint && <p className="text-muted-foreground text-sm">{hint}</p>}
      </div>
      {children && <div className="flex shrink-0 items-center gap-2">{children}</div>}
    </div>
  )
}

/**
 * grid-cols-1 lets the column shrink below its content's width, so a wide table can't stretch the
 * whole stack.
 */
export const SettingsStack = ({ children }: { children: ReactNode }) => (
  <div className="grid grid-cols-1 gap-4">{children}</div>
)
