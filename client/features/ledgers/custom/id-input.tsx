import { type ComponentProps, useState } from 'react'
import { Input } from '#client/ui/input.tsx'
import { plainId } from '#domain/ledgers/custom/editing.ts'

interface IdInputProps extends Omit<ComponentProps<typeof Input>, 'value' | 'onChange'> {
  value: string
  /** Told when the field is left: on the way there, an id can be that of another one. */
  onRename: (text: string) => void
}

export function IdInput({ value, onRename, ...props }: IdInputProps) {
  const [typed, setTyped] = useState<string | null>(null)
  return (
    <Input
      autoComplete="off"
      spellCheck={false}
      maxLength={64}
      value={typed ?? value}
      onChange={({ target, nativeEvent }) => {
        const isComposing = nativeEvent instanceof InputEvent && nativeEvent.isComposing
        setTyped(isComposing ? target.value : plainId(target.value))
      }}
      onBlur={() => {
        if (typed !== null && typed !== value) onRename(typed)
        setTyped(null)
      }}
      {...props}
    />
  )
}
