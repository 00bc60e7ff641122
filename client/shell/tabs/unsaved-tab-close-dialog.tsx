/*
 * Asks whether a tab's unsaved changes may be thrown away. It keeps no state: the caller says
 * through `open` when it shows, and does the discarding itself in `onDiscard`.
 */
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

interface UnsavedTabCloseDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: string
  onDiscard: () => void
  /** Takes the focus, where what had it before may be gone. */
  onClosed?: () => void
}

export function UnsavedTabCloseDialog({ open, onOpenChange, title, onDiscard, onClosed }: UnsavedTabCloseDialogProps) {
  const takeFocus = (event: Event) => {
    // Without `onClosed` the dialog's usual handling of the focus stands. With it, that is
    // prevented first, so that it can't compete with the place the caller chooses.
    if (!onClosed) return
    event.preventDefault()
    onClosed()
  }
  return (
    <AlertDialog open={open} onOpenChange={onOpenChange}>
      <AlertDialogContent onCloseAutoFocus={takeFocus}>
        <AlertDialogHeader>
          <AlertDialogTitle>未保存的更改</AlertDialogTitle>
          <AlertDialogDescription>
            标签页「{title}」有未保存的更改。 如果不保存就关闭，所有更改将丢失。
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>继续编辑</AlertDialogCancel>
          <AlertDialogAction variant="destructive" onClick={onDiscard}>
            放弃更改
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
