import { type ComponentProps, type KeyboardEvent, useState } from 'react'
import { ignoreKeysWhileComposing } from './composing.ts'
import { Input } from './input.tsx'
import { hasCoarsePointer } from './use-layout-class.ts'

/** The results are there by then, and a phone's keyboard covers half of them. */
export const foldKeyboardOnEnter = ignoreKeysWhileComposing(({ key, currentTarget }: KeyboardEvent<HTMLElement>) => {
  if (key === 'Enter' && hasCoarsePointer()) currentTarget.blur()
})

interface SearchInputProps extends Omit<ComponentProps<typeof Input>, 'type' | 'value' | 'onChange'> {
  value: string
  onChange: (text: string) => void
}

/** Searches for no Chinese word while it is being composed: its letters would find nothing. */
export function SearchInput({ value, onChange, ...props }: SearchInputProps) {
  const [composed, setComposed] = useState<string | null>(null)
  return (
    <Input
      type="search"
      enterKeyHint="search"
      onKeyDown={foldKeyboardOnEnter}
      value={composed ?? value}
      onChange={({ target }) => (composed === null ? onChange(target.value) : setComposed(target.value))}
      onCompositionStart={({ currentTarget }) => setComposed(currentTarget.value)}
      onCompositionEnd={({ currentTarget }) => {
        setComposed(null)
        onChange(currentTarget.value)
      }}
      {...props}
    />
  )
}
