import { type ComponentProps, useState } from 'react'
import { Input } from './input.tsx'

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
