import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import type { ReactNode } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar, type CardFact } from '#client/ui/card.tsx'
import { HelpTip } from '#client/ui/help-tip.tsx'
import { formatCount } from '#domain/money.ts'

interface SectionCardProps {
  /** Links lead to it. */
  id: string
  title: string
  /** How many records ask for something. */
  count?: number
  facts?: readonly CardFact[] | undefined
  description: string
  /** Said in the head when there is nothing, and the card is no more than that. */
  nothing?: string | false
  children: ReactNode
}

export const figureOf = (name: string, count: number): CardFact[] | undefined =>
  count > 0 ? [{ name, value: formatCount(count) }] : undefined

/** One reason to doubt the figures: what it means, and the records behind it. */
export const SectionCard = ({ id, title, count = 0, facts, description, nothing, children }: SectionCardProps) => (
  <Card id={id} role="region" aria-label={title} className="scroll-mt-3">
    <CardBar
      className={nothing ? 'border-b-0' : undefined}
      title={
        <span className="flex items-center gap-1.5">
          {title}
          {count > 0 && <ToneBadge tone="warning">{count}</ToneBadge>}
          <HelpTip label={title}>{description}</HelpTip>
        </span>
      }
      note={
        nothing && (
          <span className="flex items-center gap-1">
            <CheckCircleIcon aria-hidden className="size-3.5 text-success" />
            {nothing}
          </span>
        )
      }
      facts={facts}
    />
    {!nothing && children}
  </Card>
)
