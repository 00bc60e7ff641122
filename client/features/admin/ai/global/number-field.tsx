import { type ComponentProps, useState } from 'react'
import { Input } from '#client/ui/input.tsx'

interface NumberFieldProps extends Omit<ComponentProps<typeof Input>, 'type' | 'value' | 'onChange'> {
  value: number | undefined
  isWhole?: boolean
  /** Undefined once it is emptied: then the usual value counts, and stands there as soon as the field is left. */
  onChange: (value: number | undefined) => void
}

/** Keeps what is typed as it is while somebody types: "0." is on its way to 0.5. */
export function NumberField({ value, isWhole, onChange, onBlur, ...props }: NumberFieldProps) {
  const [typed, setTyped] = useState<string | null>(null)
  return (
    <Input
      type="number"
      value={typed ?? value ?? ''}
      onChange={({ target }) => {
        setTyped(target.value)
        const number = isWhole ? Number.parseInt(target.value, 10) : Number.parseFloat(target.value)
        onChange(Number.isNaN(number) ? undefined : number)
      }}
      onBlur={(event) => {
        setTyped(null)
        onBlur?.(event)
      }}
      {...props}
    />
  )
}
