import type { ReactNode } from 'react'
import type { FieldValues } from 'react-hook-form'
import { Button, type ButtonProps } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Form } from '#client/ui/form.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type SavedForm, type SavedFormOptions, useSavedForm } from './use-saved-form.ts'

interface FormDialogProps<Values extends FieldValues, Sent> extends SavedFormOptions<Values, Sent> {
  title: ReactNode
  description?: ReactNode
  /** The button that saves. */
  action: string
  /** What it says while it saves, where that is something else. */
  busy?: string
  variant?: ButtonProps['variant']
  /** For forms whose button waits until there is something to send. */
  isReady?: (values: Values) => boolean
  onClose: () => void
  /** For forms whose “取消” keeps what was typed for the next time; it stands in for `onClose` then. */
  onKeep?: (values: Values) => void
  className?: string
  /** The fields, in two columns where there is room; `col-span-full` takes both. */
  children: (form: SavedForm<Values, Sent>) => ReactNode
}

/** Render it while it is open: it begins afresh each time, and asks before it drops what was typed. */
export function FormDialog<Values extends FieldValues, Sent>({
  title,
  description,
  action,
  busy = action,
  variant,
  isReady,
  onClose,
  onKeep,
  onSaved,
  className,
  children,
  ...options
}: FormDialogProps<Values, Sent>) {
  const form = useSavedForm({
    ...options,
    onSaved: (saved) => {
      onSaved?.(saved)
      onClose()
    },
  })
  const { isSaving } = form
  const hasAll = isReady?.(form.watch()) ?? true
  const leave = () => {
    if (!isSaving) form.leave(onClose)
  }
  const keep = () => onKeep?.(form.getValues())
  return (
    <Dialog open onOpenChange={leave}>
      <DialogContent className={className} {...(description ? {} : { 'aria-describedby': undefined })}>
        <DialogHeader>
          <DialogTitle className="flex flex-wrap items-center gap-2 max-sm:justify-center">{title}</DialogTitle>
          {description && <DialogDescription>{description}</DialogDescription>}
        </DialogHeader>
        <Form {...form}>
          <form noValidate onSubmit={form.submit}>
            <fieldset disabled={isSaving} className="grid min-w-0 gap-4 sm:grid-cols-2">
              {children(form)}
            </fieldset>
            <DialogFooter className="mt-5">
              <Button type="button" variant="outline" disabled={isSaving} onClick={onKeep ? keep : leave}>
                取消
              </Button>
              <Button type="submit" variant={variant} disabled={isSaving || !hasAll}>
                {isSaving && <LoadingIndicator label="正在保存" />}
                {isSaving ? busy : action}
              </Button>
            </DialogFooter>
          </form>
        </Form>
        {form.question}
      </DialogContent>
    </Dialog>
  )
}
