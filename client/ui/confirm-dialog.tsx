import { type ReactNode, useRef, useState } from 'react'
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from './alert-dialog.tsx'
import { Button, type ButtonProps } from './button.tsx'
import { LoadingIndicator } from './loading-indicator.tsx'

interface ConfirmDialogProps extends Pick<ButtonProps, 'variant'> {
  title: ReactNode
  /** What will happen. */
  children: ReactNode
  /** The button that does it. */
  action: string
  /** What the button says meanwhile. */
  busy?: string
  cancel?: string
  /** Where the question takes more than a press. */
  isReady?: boolean
  /** A promise keeps the dialog open until it has come true; when it fails, whoever made it has told the user. */
  onConfirm: () => unknown
  onClose: () => void
}

/** Asks before something that can't be taken back. Render it while the question stands. */
export function ConfirmDialog({
  title,
  children,
  action,
  busy = action,
  cancel = '取消',
  variant = 'destructive',
  isReady = true,
  onConfirm,
  onClose,
}: ConfirmDialogProps) {
  const [isPending, setPending] = useState(false)
  const isUnderWay = useRef(false)
  async function confirm() {
    if (isUnderWay.current) return
    isUnderWay.current = true
    setPending(true)
    try {
      await onConfirm()
      onClose()
    } catch {
      // The question stands, for a second try.
    } finally {
      isUnderWay.current = false
      setPending(false)
    }
  }
  return (
    <AlertDialog open onOpenChange={(open) => !open && !isPending && onClose()}>
      <AlertDialogContent>
        {/* A form, so that Enter confirms from a field inside. */}
        <form
          className="contents"
          onSubmit={(event) => {
            event.preventDefault()
            event.stopPropagation()
            if (isReady) void confirm()
          }}
        >
          <AlertDialogHeader>
            <AlertDialogTitle>{title}</AlertDialogTitle>
            <AlertDialogDescription asChild>
              <div>{children}</div>
            </AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AlertDialogCancel type="button" disabled={isPending}>
              {cancel}
            </AlertDialogCancel>
            <Button type="submit" variant={variant} disabled={isPending || !isReady}>
              {isPending && <LoadingIndicator label="正在处理" />}
              {isPending ? busy : action}
            </Button>
          </AlertDialogFooter>
        </form>
      </AlertDialogContent>
    </AlertDialog>
  )
}
