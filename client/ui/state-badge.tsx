import type { Icon } from '@phosphor-icons/react'
import { toneOfState } from '#domain/states.ts'
import { ToneBadge } from './badge.tsx'

interface StateBadgeProps {
  children: string
  icon?: Icon
}

/** How far a record is; what most records end in is plain text. */
export function StateBadge({ children: word, icon: StateIcon }: StateBadgeProps) {
  const tone = toneOfState(word)
  if (tone === 'plain') return <span className="shrink-0 text-muted-foreground text-xs">{word}</span>
  return (
    <ToneBadge tone={tone} className="shrink-0 gap-1">
      {StateIcon && <StateIcon aria-hidden className="size-3.5 shrink-0" />}
      {word}
    </ToneBadge>
  )
}
