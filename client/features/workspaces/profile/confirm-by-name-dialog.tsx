import { type ReactNode, useState } from 'react'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'

interface ConfirmByNameDialogProps {
  title: string
  /** What will happen. */
  children: ReactNode
  prompt: string
  name: string
  action: string
  onConfirm: () => unknown
  onClose: () => void
}

/** For what nothing brings back: it takes the company's name, typed. */
export function ConfirmByNameDialog({ children, prompt, name, ...dialog }: ConfirmByNameDialogProps) {
  const [typed, setTyped] = useState('')
  return (
    <ConfirmDialog {...dialog} isReady={name.trim() !== '' && typed.trim() === name.trim()}>
      <p>{children}</p>
      <Field label={prompt} className="mt-4 text-foreground">
        <Input autoComplete="off" placeholder={name} value={typed} onChange={({ target }) => setTyped(target.value)} />
      </Field>
    </ConfirmDialog>
  )
}
