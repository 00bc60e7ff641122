import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { type KeyboardEvent, type ReactNode, useEffectEvent, useId, useLayoutEffect } from 'react'
import { cn } from './cn.ts'
import { useVirtualRows } from './virtual-rows.ts'

interface ChoiceListProps<Row> {
  label: string
  rows: readonly Row[]
  keyOf: (row: Row) => string
  /** Undefined while none of the rows is chosen. */
  chosen: string | undefined
  onChoose: (key: string) => void
  /** What the rows are there for, such as a search: when it changes, the list shows its beginning, or what is chosen. */
  question: string
  /** Of a card with the room below it, in pixels. */
  rowHeight: number
  /** What a card says. */
  children: (row: Row) => ReactNode
  className?: string
}

/** Cards of which one is chosen, by a click or with the arrow keys. However many there are, only those in view are drawn. */
export function ChoiceList<Row>(props: ChoiceListProps<Row>) {
  const { label, rows, keyOf, chosen, onChoose, question, rowHeight, children, className } = props
  const { body, shown, before, after } = useVirtualRows<HTMLDivElement>(rows.length, rowHeight)
  const name = useId()
  const showChosen = useEffectEvent(() => {
    const place = rows.findIndex((row) => keyOf(row) === chosen)
    body.current?.parentElement?.scrollTo?.({ top: Math.max(0, place) * rowHeight })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new question is the reason
  useLayoutEffect(() => showChosen(), [question])
  return (
    <div className={cn('overflow-y-auto overscroll-contain', className)}>
      <div ref={body} role="radiogroup" aria-label={label} style={{ paddingTop: before, paddingBottom: after }}>
        {shown.map((place) => {
          const row = rows[place]
          if (row === undefined) return null
          const key = keyOf(row)
          return (
            <label
              key={key}
              className={cn(
                'relative mb-1.5 flex items-center gap-3 rounded-card border py-2 pr-9 pl-3 transition-colors duration-micro',
                'outline-2 outline-transparent -outline-offset-2 hover:bg-accent/50 has-focus-visible:outline-ring',
                'has-checked:border-primary has-checked:bg-primary/5',
              )}
            >
              <input
                type="radio"
                name={name}
                checked={key === chosen}
                onChange={() => onChoose(key)}
                onKeyDown={(event) => stayInside(event, place, rows.length)}
                aria-posinset={place + 1}
                aria-setsize={rows.length}
                className="absolute inset-0 size-full cursor-pointer opacity-0"
              />
              {children(row)}
              {key === chosen && (
                <CheckCircleIcon aria-hidden weight="fill" className="absolute right-2.5 size-icon text-primary" />
              )}
            </label>
          )
        })}
      </div>
    </div>
  )
}

/** From its ends the browser would go on at the other end of what happens to be drawn. */
function stayInside(event: KeyboardEvent, place: number, count: number): void {
  const isBack = ['ArrowUp', 'ArrowLeft'].includes(event.key)
  const isOn = ['ArrowDown', 'ArrowRight'].includes(event.key)
  if ((isBack && place === 0) || (isOn && place === count - 1)) event.preventDefault()
}
