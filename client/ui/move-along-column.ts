import type { KeyboardEvent } from 'react'
import { isComposing } from './composing.ts'

/** As in a spreadsheet, Enter and the arrows lead along a column: to the next field with the same `data-column`. */
export function moveAlongColumn(event: KeyboardEvent<HTMLElement>) {
  const step = { Enter: 1, ArrowDown: 1, ArrowUp: -1 }[event.key]
  const field = event.target as HTMLElement
  const { column } = field.dataset
  if (!step || !column || event.ctrlKey || event.metaKey || isComposing(event)) return
  event.preventDefault()
  const fields = [...event.currentTarget.querySelectorAll<HTMLElement>(`[data-column=${column}]`)]
  fields[fields.indexOf(field) + step]?.focus()
}
