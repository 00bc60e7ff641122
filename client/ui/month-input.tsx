import { CaretLeftIcon } from '@phosphor-icons/react/CaretLeft'
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { type ComponentProps, useState } from 'react'
import { addMonths, monthOf, readMonth } from '#domain/dates.ts'
import { cn } from './cn.ts'
import { sharedFrame } from './named-control.tsx'

export interface MonthInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  /** Where no label stands beside it. */
  label?: string
  /** "2026-03", or nothing. */
  value: string
  onChange: (month: string) => void
}

/** A month as text, between buttons for the one before and the one after; the arrow keys lead there too. */
export function MonthInput({ label, value, onChange, className, onBlur, disabled, ...props }: MonthInputProps) {
  const [typed, setTyped] = useState<string | null>(null)
  const step = (months: number) => {
    setTyped(null)
    onChange(monthOf(addMonths(`${value}-01`, months)))
  }
  return (
    <span
      data-slot="month-input"
      className={cn(sharedFrame, 'w-36 max-md:w-44 justify-between gap-0 px-1 max-md:px-0', className)}
    >
      <StepButton aria-label="上个月" disabled={disabled || value === ''} onClick={() => step(-1)}>
        <CaretLeftIcon aria-hidden className="size-icon" />
      </StepButton>
      <input
        aria-label={label}
        autoComplete="off"
        placeholder="全部月份"
        disabled={disabled}
        {...props}
        className="h-full w-0 min-w-0 flex-1 bg-transparent text-center tabular-nums outline-none placeholder:text-muted-foreground"
        value={typed ?? value}
        onChange={({ target }) => {
          setTyped(target.value)
          const month = readMonth(target.value)
          if (month) onChange(month)
        }}
        onKeyDown={(event) => {
          const months = { ArrowUp: 1, ArrowDown: -1 }[event.key]
          if (!months || value === '') return
          event.preventDefault()
          step(months)
        }}
        onBlur={(event) => {
          onBlur?.(event)
          if (typed?.trim() === '') onChange('')
          setTyped(null)
        }}
      />
      <StepButton aria-label="下个月" disabled={disabled || value === ''} onClick={() => step(1)}>
        <CaretRightIcon aria-hidden className="size-icon" />
      </StepButton>
    </span>
  )
}

const StepButton = (props: ComponentProps<'button'>) => (
  <button
    type="button"
    tabIndex={-1}
    className="flex size-6 shrink-0 items-center justify-center rounded-sm text-muted-foreground hover:bg-accent disabled:opacity-50 max-md:h-full max-md:w-11"
    {...props}
  />
)
