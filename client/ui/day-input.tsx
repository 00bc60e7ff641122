import { CalendarBlankIcon } from '@phosphor-icons/react/CalendarBlank'
import { type ComponentProps, type KeyboardEvent, useRef, useState } from 'react'
import { addDays, isDay, readDay } from '#domain/dates.ts'
import { cn } from './cn.ts'
import { NameInside, sharedFrame } from './named-control.tsx'

const dayIn = (text: string): string => readDay(text) ?? text.normalize('NFKC').trim()

export interface DayInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value: string
  /** Gets what was typed as soon as it is a day or nothing, and anything else when the field is left. */
  onChange: (day: string) => void
  /** The field's name, where it stands inside. */
  caption?: string
  captionClassName?: string
  /** How the calendar's button is called, where the field has no `aria-label`. */
  label?: string
}

/** A day as text, 2026-12-23, with the browser's own calendar behind the icon; a finger opens it anywhere. */
export function DayInput({
  value,
  onChange,
  label,
  caption,
  captionClassName,
  className,
  disabled,
  max,
  onBlur,
  ...props
}: DayInputProps) {
  const calendar = useRef<HTMLInputElement>(null)
  const [typed, setTyped] = useState<string | null>(null)
  const settle = (text: string) => {
    const day = dayIn(text)
    if (day === '' || isDay(day)) onChange(day)
  }
  const step = (event: KeyboardEvent) => {
    const days = { ArrowUp: 1, ArrowDown: -1 }[event.key]
    if (!days || !isDay(value)) return
    event.preventDefault()
    setTyped(null)
    onChange(addDays(value, days))
  }
  return (
    <span data-slot="day-input" className={cn(sharedFrame, 'pr-1', className)}>
      {caption && <NameInside className={captionClassName}>{caption}</NameInside>}
      <input
        aria-label={label}
        autoComplete="off"
        disabled={disabled}
        className="h-full w-0 min-w-0 flex-1 bg-transparent tabular-nums outline-none placeholder:text-muted-foreground"
        value={typed ?? value}
        onChange={({ target }) => {
          setTyped(target.value)
          settle(target.value)
        }}
        onKeyDown={step}
        onBlur={(event) => {
          if (typed !== null) onChange(dayIn(typed))
          setTyped(null)
          onBlur?.(event)
        }}
        {...props}
      />
      <button
        type="button"
        tabIndex={-1}
        disabled={disabled}
        aria-label={`选择${label ?? '日期'}`}
        className="flex size-6 shrink-0 items-center justify-center rounded-sm text-muted-foreground hover:bg-accent"
        onClick={() => calendar.current?.showPicker()}
      >
        <CalendarBlankIcon aria-hidden className="size-icon" />
      </button>
      <input
        ref={calendar}
        type="date"
        tabIndex={-1}
        aria-hidden
        disabled={disabled}
        max={max}
        className="pointer-events-none absolute inset-0 size-full opacity-0 pointer-coarse:pointer-events-auto"
        value={isDay(value) ? value : ''}
        onChange={({ target }) => onChange(target.value)}
        onClick={({ currentTarget }) => currentTarget.showPicker()}
      />
    </span>
  )
}
