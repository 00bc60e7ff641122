/*
 * Edits a list of names as one line of text, handing the parsed names to the parent on every
 * keystroke.
 */
import { type ComponentProps, useState } from 'react'
import { Input } from '#client/ui/input.tsx'

const separators = /[、,，]/

const namesIn = (text: string): string[] =>
  text
    .split(separators)
    .map((name) => name.trim())
    .filter(Boolean)

interface NameListInputProps extends Omit<ComponentProps<typeof Input>, 'value' | 'onChange'> {
  value: readonly string[]
  onChange: (names: string[]) => void
}

/** Several names in one line. What was typed stays on the screen as it is, separators included. */
export function NameListInput({ value, onChange, ...props }: NameListInputProps) {
  const [typed, setTyped] = useState(value.join('、'))
  // Case is ignored, so a parent that upper-cases does not disturb typing: 'cn、' stays on screen
  // while the value is ['CN']. A list that differs otherwise, as after a reset, replaces the typed
  // text.
  const isOwn = namesIn(typed).join('\n').toUpperCase() === value.join('\n').toUpperCase()
  return (
    <Input
      {...props}
      value={isOwn ? typed : value.join('、')}
      onChange={({ target }) => {
        setTyped(target.value)
        onChange(namesIn(target.value))
      }}
    />
  )
}
