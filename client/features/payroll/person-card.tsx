import type { ReactNode } from 'react'
import { RowName } from '#client/ui/row-action.tsx'
import { CardActs } from '#client/ui/row-acts.tsx'

interface PersonCardProps {
  name: string
  state: ReactNode
  /** What somebody does, or was paid for. */
  about: string
  facts: readonly (readonly [label: string, value: string])[]
  onOpen: () => void
  /** Buttons for what can be done. */
  children: ReactNode
}

/** Somebody in a list on a phone. */
export const PersonCard = ({ name, state, about, facts, onOpen, children }: PersonCardProps) => (
  <div className="grid gap-1">
    <div className="flex h-6 items-center gap-2">
      <RowName className="font-medium" onClick={onOpen}>
        {name}
      </RowName>
      <span className="shrink-0 text-xs">{state}</span>
      <CardActs>{children}</CardActs>
    </div>
    <p className="truncate text-muted-foreground">{about}</p>
    <dl className="flex flex-wrap gap-x-4 text-xs tabular-nums">
      {facts.map(([label, value]) => (
        <div key={label} className="flex gap-1">
          <dt className="text-muted-foreground">{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  </div>
)
