import { type ComponentProps, useLayoutEffect, useState } from 'react'
import { formatFigure, parseAmount } from '#domain/money.ts'
import { cn } from './cn.ts'
import { Input } from './input.tsx'

interface AmountInputProps extends Omit<ComponentProps<typeof Input>, 'value' | 'onChange' | 'type'> {
  value: string
  onChange: (text: string) => void
}

/** Keeps the text as typed ("12." stays), marks what is no amount, and shows separators once the field is left. */
export function AmountInput({ value, onChange, onFocus, onBlur, className, ...props }: AmountInputProps) {
  const [focused, setFocused] = useState<HTMLInputElement | null>(null)
  const cents = parseAmount(value)
  // Only now does the field hold the plain text, which a new figure shall replace.
  useLayoutEffect(() => focused?.select(), [focused])
  return (
    <Input
      inputMode="decimal"
      autoComplete="off"
      {...props}
      value={focused || cents === undefined ? value : formatFigure(cents)}
      aria-invalid={props['aria-invalid'] || (value.trim() !== '' && cents === undefined)}
      onChange={(event) => onChange(event.target.value)}
      onFocus={(event) => {
        setFocused(event.currentTarget)
        onFocus?.(event)
      }}
      onBlur={(event) => {
        setFocused(null)
        onBlur?.(event)
      }}
      className={cn('text-right tabular-nums', className)}
    />
  )
}
