import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { WarningBar } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { isAiSourcedEntry } from '#domain/ai/labels.ts'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { isEditable } from '#domain/bookkeeping/vouchers.ts'
import { formatAmount } from '#domain/money.ts'
import type { VoucherContent, VoucherEdit } from '../vouchers.ts'
import { useKeptEdit } from './kept-edit.ts'
import { contentOf, entryFrom, type ManualEntry, type ManualEntryState, useManualEntry } from './manual-entry.ts'
import { ManualEntryForm } from './manual-entry-form.tsx'

export interface EditVoucherDialogProps {
  /** As it stands now, which may be later than when the editing began. */
  entry: JournalEntry
  isSaving: boolean
  /** Resolves to whether it was done; what couldn't be saved stays in the dialog. */
  onSave: (edit: VoucherEdit) => Promise<boolean>
  onClose: () => void
}

/** Render it while a voucher is edited. What was typed outlives the page, and never replaces what somebody else saved. */
export function EditVoucherDialog({ entry, isSaving, onSave, onClose }: EditVoucherDialogProps) {
  const kept = useKeptEdit(entry.id)
  const [version, setVersion] = useState(kept.found?.version ?? entry.updated_at)
  const form = useManualEntry(() => entryFrom(entry), kept.found?.entry)
  const isOutdated = version !== entry.updated_at
  const keep = useEffectEvent(() => (form.isTouched ? kept.keep({ entry: form.entry, version }) : kept.drop()))
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them is part of the draft
  useEffect(() => keep(), [form.entry, version])

  const close = () => {
    kept.drop()
    onClose()
  }
  const save = (content: VoucherContent) =>
    void onSave({ entry: { ...entry, updated_at: version }, content }).then((isDone) => isDone && close())
  const takeLatest = () => {
    form.begin(entryFrom(entry))
    setVersion(entry.updated_at)
  }
  if (isOutdated && !form.isTouched) takeLatest()
  return (
    <VoucherDialog
      number={entry.entry_number}
      form={form}
      isSaving={isSaving}
      isByAi={isAiSourcedEntry(entry.source_type)}
      onSave={save}
      onClose={close}
    >
      {entry.status === 'rejected' && entry.reject_reason && (
        <WarningBar title="这张凭证已被拒绝" text={`拒绝原因：${entry.reject_reason}`} />
      )}
      {isOutdated && (
        <ChangedMeanwhile entry={entry} onTakeLatest={takeLatest} onKeepTyped={() => setVersion(entry.updated_at)} />
      )}
    </VoucherDialog>
  )
}

interface ChangedMeanwhileProps {
  entry: JournalEntry
  onTakeLatest: () => void
  onKeepTyped: () => void
}

function ChangedMeanwhile({ entry, onTakeLatest, onKeepTyped }: ChangedMeanwhileProps) {
  const total = formatAmount(entry.total_debit, useBookCurrency())
  if (!isEditable(entry.status))
    return <WarningBar title="这张凭证已不能修改" text="编辑期间它已进入审核或过账，您填写的内容尚未保存。" />
  return (
    <WarningBar
      title="这张凭证在编辑期间已被修改"
      text={`最新内容：${entry.entry_date} ${entry.description}，${total}。您填写的内容尚未保存。`}
    >
      <Button type="button" variant="outline" size="sm" onClick={onTakeLatest}>
        载入最新内容
      </Button>
      <Button type="button" variant="outline" size="sm" onClick={onKeepTyped}>
        保留我填写的内容
      </Button>
    </WarningBar>
  )
}

export interface EditWaitingVoucherDialogProps {
  content: ManualEntry
  isSaving: boolean
  onSave: (content: VoucherContent) => void
  onClose: () => void
}

/** For a voucher that still waits for a connection. */
export const EditWaitingVoucherDialog = ({ content, ...dialog }: EditWaitingVoucherDialogProps) => (
  <VoucherDialog number="待同步" form={useManualEntry(() => content)} {...dialog} />
)

interface VoucherDialogProps extends Omit<EditWaitingVoucherDialogProps, 'content'> {
  number: string
  form: ManualEntryState
  isByAi?: boolean
  /** Above the form. */
  children?: ReactNode
}

function VoucherDialog({ number, form, isSaving, isByAi, onSave, onClose, children }: VoucherDialogProps) {
  const { leave, question } = useLeaveQuestion(form.isTouched)
  const cancel = () => leave(onClose)
  return (
    <Dialog open onOpenChange={(next) => !next && cancel()}>
      <DialogContent className="max-w-5xl">
        <DialogHeader>
          <DialogTitle>编辑凭证: {number}</DialogTitle>
          <DialogDescription className="sr-only">修改日期、摘要和分录后保存</DialogDescription>
        </DialogHeader>
        {children}
        <Card>
          <ManualEntryForm
            entryNumber={number}
            form={form}
            isSaving={isSaving}
            aiGenerated={isByAi}
            onSave={() => onSave(contentOf(form.entry))}
            onCancel={cancel}
          />
        </Card>
        {question}
      </DialogContent>
    </Dialog>
  )
}
