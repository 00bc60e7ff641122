import type { ReactNode } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardDescription, CardTitle } from '#client/ui/card.tsx'

interface SectionCardProps {
  /** Links lead to it. */
  id: string
  title: string
  count?: number
  description: string
  children: ReactNode
}

/** One reason to doubt the figures: what it means, and the records behind it. */
export const SectionCard = ({ id, title, count, description, children }: SectionCardProps) => (
  <Card id={id} role="region" aria-label={title} className="scroll-mt-3">
    <div className="grid gap-1 border-b px-table-cell-x py-2.5">
      <CardTitle className="flex items-center gap-2">
        {title}
        {count !== undefined && <ToneBadge>{count}</ToneBadge>}
      </CardTitle>
      <CardDescription className="text-xs">{description}</CardDescription>
    </div>
    {children}
  </Card>
)

export const Nothing = ({ children }: { children: string }) => (
  <p className="px-card py-6 text-center text-muted-foreground text-sm">{children}</p>
)
