import { WarningIcon } from '@phosphor-icons/react/Warning'
import { type ReactNode, useId, useState } from 'react'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#client/ui/alert-dialog.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'

interface ConfirmByNameDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: string
  /** What will happen. */
  children: ReactNode
  prompt: string
  name: string
  action: string
  onConfirm: () => void
}

/** For what nothing brings back: it takes the company's name, typed. */
export function ConfirmByNameDialog({
  open,
  onOpenChange,
  title,
  children,
  prompt,
  name,
  action,
  onConfirm,
}: ConfirmByNameDialogProps) {
  const id = useId()
  const [typed, setTyped] = useState('')
  const isConfirmed = name.trim() !== '' && typed.trim() === name.trim()
  const change = (isOpen: boolean) => {
    setTyped('')
    onOpenChange(isOpen)
  }
  return (
    <AlertDialog open={open} onOpenChange={change}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle className="flex items-center justify-center gap-2 sm:justify-start">
            <WarningIcon aria-hidden className="size-5 text-destructive" />
            {title}
          </AlertDialogTitle>
          <AlertDialogDescription>{children}</AlertDialogDescription>
        </AlertDialogHeader>
        <div className="grid gap-1.5">
          <Label htmlFor={id}>{prompt}</Label>
          <Input
            id={id}
            autoComplete="off"
            placeholder={name}
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
          />
        </div>
        <AlertDialogFooter>
          <AlertDialogCancel>取消</AlertDialogCancel>
          <AlertDialogAction variant="destructive" disabled={!isConfirmed} onClick={onConfirm}>
            {action}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
