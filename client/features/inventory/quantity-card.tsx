import type { ReactNode } from 'react'

interface QuantityCardProps {
  name: string | null | undefined
  note: string | null | undefined
  quantities: readonly (readonly [name: string, quantity: string])[]
  /** The next step. */
  children: ReactNode
}

/** Goods on a phone: their quantities stand in one line, so that a shelf of them can be looked through. */
export const QuantityCard = ({ name, note, quantities, children }: QuantityCardProps) => (
  <div className="flex items-center gap-3">
    <div className="grid min-w-0 flex-1 gap-0.5">
      <p className="break-words font-medium">
        {name ?? '—'} <span className="font-normal text-muted-foreground text-xs">{note}</span>
      </p>
      <dl className="flex flex-wrap gap-x-3 text-xs">
        {quantities.map(([title, quantity]) => (
          <div key={title} className="flex gap-1">
            <dt className="text-muted-foreground">{title}</dt>
            <dd className="tabular-nums">{quantity}</dd>
          </div>
        ))}
      </dl>
    </div>
    <div className="-mr-3">{children}</div>
  </div>
)
