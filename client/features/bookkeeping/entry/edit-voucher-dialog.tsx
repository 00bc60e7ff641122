import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { Card } from '#client/ui/card.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { validateManualEntry } from '#domain/bookkeeping/vouchers.ts'
import type { VoucherContent } from '../vouchers.ts'
import { contentOf, type ManualEntry, useManualEntry } from './manual-entry.ts'
import { ManualEntryForm } from './manual-entry-form.tsx'

export interface EditVoucherDialogProps {
  /** As it stood when the editing began. */
  voucher: { id: string; number: string; content: ManualEntry; isByAi?: boolean }
  isSaving: boolean
  onSave: (content: VoucherContent) => void
  onClose: () => void
}

/** Render it while a voucher is edited. */
export function EditVoucherDialog({ voucher, isSaving, onSave, onClose }: EditVoucherDialogProps) {
  const form = useManualEntry(() => voucher.content)
  const { leave, question } = useLeaveQuestion(form.isTouched)
  const cancel = () => leave(onClose)
  const save = () => {
    const [problem] = validateManualEntry(form.entry.description, form.entry.lines)
    if (problem) toast(problem.message, { variant: 'error' })
    else onSave(contentOf(form.entry))
  }
  return (
    <Dialog open onOpenChange={(next) => !next && cancel()}>
      <DialogContent className="max-w-5xl">
        <DialogHeader>
          <DialogTitle>编辑凭证: {voucher.number}</DialogTitle>
          <DialogDescription className="sr-only">修改日期、摘要和分录后保存</DialogDescription>
        </DialogHeader>
        <Card>
          <ManualEntryForm
            entryNumber={voucher.number}
            form={form}
            isSaving={isSaving}
            aiGenerated={voucher.isByAi}
            onSave={save}
            onCancel={cancel}
          />
        </Card>
        {question}
      </DialogContent>
    </Dialog>
  )
}
