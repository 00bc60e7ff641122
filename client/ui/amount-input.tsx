import type { ComponentProps } from 'react'
import { cn } from '#client/ui/cn.ts'
import { Input } from '#client/ui/input.tsx'
import { parseAmount } from '#domain/money.ts'

interface AmountInputProps extends Omit<ComponentProps<typeof Input>, 'value' | 'onChange' | 'type'> {
  value: string
  onChange: (text: string) => void
}

/** Keeps the text as typed ("12." stays) and marks what is no amount. */
export function AmountInput({ value, onChange, className, ...props }: AmountInputProps) {
  return (
    <Input
      inputMode="decimal"
      autoComplete="off"
      value={value}
      aria-invalid={value.trim() !== '' && parseAmount(value) === undefined}
      onChange={(event) => onChange(event.target.value)}
      onFocus={(event) => event.target.select()}
      className={cn('text-right tabular-nums', className)}
      {...props}
    />
  )
}
