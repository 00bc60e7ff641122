import { useEffect, useState } from 'react'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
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
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { isAiSourcedEntry } from '#domain/ai/labels.ts'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { validateManualEntry } from '#domain/bookkeeping/vouchers.ts'
import type { VoucherEdit } from './journal-entries.ts'
import { contentOf, entryFrom, useManualEntry } from './manual-entry.ts'
import { ManualEntryForm } from './manual-entry-form.tsx'

interface EditVoucherDialogProps {
  /** As it stood when the editing began; none while the dialog is closed. */
  entry: JournalEntry | null
  isSaving: boolean
  onSave: (edit: VoucherEdit) => void
  onClose: () => void
}

/** The dialog would begin with its first button. */
function focusDescription(event: Event) {
  const panel = event.currentTarget
  const field = panel instanceof HTMLElement && panel.querySelector<HTMLElement>('input:not([type=date])')
  if (!field) return
  event.preventDefault()
  field.focus()
}

export function EditVoucherDialog({ entry, onClose, ...props }: EditVoucherDialogProps) {
  const [isTouched, setTouched] = useState(false)
  const [isLeaving, setLeaving] = useState(false)
  const leave = () => {
    setLeaving(false)
    setTouched(false)
    onClose()
  }
  const askToLeave = () => (isTouched ? setLeaving(true) : leave())
  return (
    <>
      <Dialog open={entry !== null} onOpenChange={(next) => !next && askToLeave()}>
        <DialogContent
          className="max-w-5xl"
          onInteractOutside={(event) => event.preventDefault()}
          onOpenAutoFocus={focusDescription}
        >
          <DialogHeader>
            <DialogTitle>编辑凭证: {entry?.entry_number}</DialogTitle>
            <DialogDescription className="sr-only">修改日期、摘要和分录后保存</DialogDescription>
          </DialogHeader>
          {entry && <EditForm key={entry.id} entry={entry} onTouch={setTouched} onCancel={askToLeave} {...props} />}
        </DialogContent>
      </Dialog>
      <AlertDialog open={isLeaving} onOpenChange={setLeaving}>
        <AlertDialogContent>
          <AlertDialogHeader>
            <AlertDialogTitle>放弃修改？</AlertDialogTitle>
            <AlertDialogDescription>凭证 {entry?.entry_number} 的修改还没有保存，关闭后将丢失。</AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AlertDialogCancel>继续编辑</AlertDialogCancel>
            <AlertDialogAction onClick={leave}>放弃修改</AlertDialogAction>
          </AlertDialogFooter>
        </AlertDialogContent>
      </AlertDialog>
    </>
  )
}

interface EditFormProps extends Omit<EditVoucherDialogProps, 'entry' | 'onClose'> {
  entry: JournalEntry
  onTouch: (isTouched: boolean) => void
  onCancel: () => void
}

function EditForm({ entry, isSaving, onSave, onTouch, onCancel }: EditFormProps) {
  const form = useManualEntry(() => entryFrom(entry))
  const { isTouched } = form
  useUnsavedChanges(isTouched)
  useEffect(() => onTouch(isTouched), [isTouched, onTouch])
  const save = () => {
    const [problem] = validateManualEntry(form.entry.description, form.entry.lines)
    if (problem) toast(problem.message, { variant: 'error' })
    else onSave({ entry, content: contentOf(form.entry) })
  }
  return (
    <ManualEntryForm
      entryNumber={entry.entry_number}
      form={form}
      isSaving={isSaving}
      aiGenerated={isAiSourcedEntry(entry.source_type)}
      onSave={save}
      onCancel={onCancel}
    />
  )
}
