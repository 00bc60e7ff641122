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
import { validateManualEntry } from '#domain/bookkeeping/vouchers.ts'
import type { VoucherContent } from '../journal-entries.ts'
import { contentOf, type ManualEntry, useManualEntry } from './manual-entry.ts'
import { ManualEntryForm } from './manual-entry-form.tsx'

interface EditVoucherDialogProps {
  /** As it stood when the editing began; none while the dialog is closed. */
  voucher: { id: string; number: string; content: ManualEntry; isByAi?: boolean } | null
  isSaving: boolean
  onSave: (content: VoucherContent) => void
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

export function EditVoucherDialog({ voucher, onClose, ...props }: EditVoucherDialogProps) {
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
      <Dialog open={voucher !== null} onOpenChange={(next) => !next && askToLeave()}>
        <DialogContent
          className="max-w-5xl"
          onInteractOutside={(event) => event.preventDefault()}
          onOpenAutoFocus={focusDescription}
        >
          <DialogHeader>
            <DialogTitle>编辑凭证: {voucher?.number}</DialogTitle>
            <DialogDescription className="sr-only">修改日期、摘要和分录后保存</DialogDescription>
          </DialogHeader>
          {voucher && (
            <EditForm key={voucher.id} voucher={voucher} onTouch={setTouched} onCancel={askToLeave} {...props} />
          )}
        </DialogContent>
      </Dialog>
      <AlertDialog open={isLeaving} onOpenChange={setLeaving}>
        <AlertDialogContent>
          <AlertDialogHeader>
            <AlertDialogTitle>放弃修改？</AlertDialogTitle>
            <AlertDialogDescription>凭证 {voucher?.number} 的修改还没有保存，关闭后将丢失。</AlertDialogDescription>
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

interface EditFormProps extends Omit<EditVoucherDialogProps, 'voucher' | 'onClose'> {
  voucher: NonNullable<EditVoucherDialogProps['voucher']>
  onTouch: (isTouched: boolean) => void
  onCancel: () => void
}

function EditForm({ voucher, isSaving, onSave, onTouch, onCancel }: EditFormProps) {
  const form = useManualEntry(() => voucher.content)
  const { isTouched } = form
  useUnsavedChanges(isTouched)
  useEffect(() => onTouch(isTouched), [isTouched, onTouch])
  const save = () => {
    const [problem] = validateManualEntry(form.entry.description, form.entry.lines)
    if (problem) toast(problem.message, { variant: 'error' })
    else onSave(contentOf(form.entry))
  }
  return (
    <ManualEntryForm
      entryNumber={voucher.number}
      form={form}
      isSaving={isSaving}
      aiGenerated={voucher.isByAi}
      onSave={save}
      onCancel={onCancel}
    />
  )
}
