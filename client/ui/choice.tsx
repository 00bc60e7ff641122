import type { ComponentProps } from 'react'
import type { Option } from '#domain/options.ts'
import { Select, SelectOptions, SelectTrigger, SelectValue } from './select.tsx'

/** A list can't hold an item without a value, so taking a choice back has one of its own. */
const nothing = '-'

interface ChoiceProps<Value extends string> extends Omit<ComponentProps<typeof SelectTrigger>, 'value' | 'onChange'> {
  label?: string
  value: string | null | undefined
  options: readonly Option<Value>[]
  onChange: (value: Value) => void
  placeholder?: string
}

export function Choice<Value extends string>({
  label,
  value,
  options,
  onChange,
  placeholder = '请选择',
  disabled,
  ...trigger
}: ChoiceProps<Value>) {
  return (
    <Select value={value ?? ''} disabled={disabled} onValueChange={(chosen) => onChange(chosen as Value)}>
      <SelectTrigger aria-label={label} {...trigger}>
        <SelectValue placeholder={placeholder} />
      </SelectTrigger>
      <SelectOptions options={options} />
    </Select>
  )
}

interface OptionalChoiceProps<Value extends string> extends Omit<ChoiceProps<Value>, 'onChange'> {
  /** Null when the choice is taken back. */
  onChange: (value: Value | null) => void
}

/** Offers its placeholder as an option too: nothing chosen. */
export function OptionalChoice<Value extends string>({
  value,
  options,
  onChange,
  placeholder = '请选择',
  ...props
}: OptionalChoiceProps<Value>) {
  return (
    <Choice<string>
      {...props}
      value={value || nothing}
      options={[{ value: nothing, label: placeholder }, ...options]}
      onChange={(chosen) => onChange(chosen === nothing ? null : (chosen as Value))}
    />
  )
}
