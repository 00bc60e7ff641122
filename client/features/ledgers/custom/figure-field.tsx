import { Popover as PopoverPrimitive } from 'radix-ui'
import { type ComponentProps, type KeyboardEvent, useId, useRef, useState } from 'react'
import { cn } from '#client/ui/cn.ts'
import { isComposing } from '#client/ui/composing.ts'
import { Input } from '#client/ui/input.tsx'
import { CustomLedgerMetrics, figuresNamed } from '#domain/ledgers/custom/metrics.ts'

interface FigureFieldProps extends Omit<ComponentProps<typeof Input>, 'value' | 'onChange'> {
  /** The figure's id. */
  value: string
  /** Told when a figure is taken or the field is left: on the way there, the text can be that of another one. */
  onRename: (text: string) => void
}

/** One field that offers the figures by name. It takes an id too, such as that of a figure to come. */
export function FigureField({ value, onRename, ...props }: FigureFieldProps) {
  const listId = useId()
  const input = useRef<HTMLInputElement>(null)
  /** Null while nothing was typed since the list opened, so that it begins with all of them. */
  const [typed, setTyped] = useState<string | null>(null)
  const [isOpen, setOpen] = useState(false)
  const [moved, setMoved] = useState<number | null>(null)
  const choices = figuresNamed(typed ?? '')
  const active = moved ?? Math.max(0, typed === null ? choices.findIndex(([id]) => id === value) : 0)

  const open = (text: string | null) => {
    setTyped(text)
    setMoved(null)
    setOpen(true)
  }
  const settle = (text: string | null) => {
    if (text !== null && text !== value) onRename(text)
    setTyped(null)
    setOpen(false)
  }
  /** The text stands for the figure that it finds, else for itself. */
  const settleTyped = () => settle(typed && (figuresNamed(typed)[0]?.[0] ?? typed))
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    if (isComposing(event)) return
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) {
      event.preventDefault()
      if (isOpen) setMoved(Math.min(Math.max(active + step, 0), choices.length - 1))
      else open(null)
    } else if (isOpen && event.key === 'Enter') {
      event.preventDefault()
      settle(choices[active]?.[0] ?? typed)
    } else if (isOpen && event.key === 'Escape') {
      event.stopPropagation()
      settle(null)
    }
  }

  return (
    <PopoverPrimitive.Root open={isOpen && choices.length > 0} onOpenChange={(next) => !next && setOpen(false)}>
      <PopoverPrimitive.Anchor asChild>
        <Input
          ref={input}
          role="combobox"
          autoComplete="off"
          spellCheck={false}
          maxLength={64}
          aria-expanded={isOpen}
          aria-controls={isOpen ? listId : undefined}
          aria-activedescendant={isOpen && choices[active] ? `${listId}${choices[active][0]}` : undefined}
          value={typed ?? CustomLedgerMetrics.get(value)?.label ?? value}
          onChange={({ target }) => open(target.value)}
          onClick={() => !isOpen && open(null)}
          onFocus={({ target }) => target.select()}
          onBlur={settleTyped}
          onKeyDown={onKeyDown}
          {...props}
        />
      </PopoverPrimitive.Anchor>
      <PopoverPrimitive.Portal>
        <PopoverPrimitive.Content
          align="start"
          sideOffset={4}
          onOpenAutoFocus={(event) => event.preventDefault()}
          onCloseAutoFocus={(event) => event.preventDefault()}
          onInteractOutside={(event) => event.target === input.current && event.preventDefault()}
          className="floating-panel z-50 max-h-80 max-w-[calc(100vw-1rem)] overflow-y-auto rounded-popover border bg-popover p-1 text-popover-foreground shadow-lg outline-none"
        >
          <div id={listId} role="listbox" aria-label="指标">
            {choices.map(([id, { label, meaning }], place) => (
              // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard works from the field, which keeps the focus
              <div
                key={id}
                id={`${listId}${id}`}
                role="option"
                tabIndex={-1}
                aria-selected={place === active}
                title={id}
                ref={(element) => {
                  if (place === active) element?.scrollIntoView?.({ block: 'nearest' })
                }}
                onMouseDown={(event) => event.preventDefault()}
                onClick={() => settle(id)}
                className={cn(
                  'flex cursor-default items-baseline gap-3 rounded-button px-2 py-1.5 text-sm hover:bg-accent max-md:py-2.5',
                  place === active && 'bg-accent text-accent-foreground',
                )}
              >
                <span className="w-16 shrink-0">{label}</span>
                <span className="min-w-0 text-muted-foreground text-xs">{meaning}</span>
              </div>
            ))}
          </div>
        </PopoverPrimitive.Content>
      </PopoverPrimitive.Portal>
    </PopoverPrimitive.Root>
  )
}
