import type { ComponentProps } from 'react'
import { Input } from './input.tsx'

export function DatePicker(props: ComponentProps<typeof Input>) {
  return <Input data-slot="date-picker" {...props} type="date" />
}
DatePicker.displayName = 'DatePicker'
