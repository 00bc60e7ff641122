import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { momentText } from '#client/ui/moment.tsx'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { AuditTrail } from './audit-trail.tsx'
import { DeleteVoucherDialog } from './delete-voucher-dialog.tsx'
import { EditVoucherDialog } from './entry/edit-voucher-dialog.tsx'
import { hasKeptEdit } from './entry/kept-edit.ts'
import { RejectVoucherDialog } from './reject-voucher-dialog.tsx'
import { VoucherStatusBadge } from './voucher-badges.tsx'
import { Section, VoucherAttachments, VoucherEvidenceList, VoucherInvoices } from './voucher-documents.tsx'
import { VoucherLines } from './voucher-lines.tsx'
import type { VoucherEdit } from './vouchers.ts'

export interface EntryDetailPanelProps {
  entry: JournalEntry | null
  /** Whether the panel is on the screen. */
  open?: boolean
  hideTitle?: boolean
  canSubmitForReview?: boolean
  canApprove?: boolean
  canPost?: boolean
  canReject?: boolean
  canEdit?: boolean
  canDelete?: boolean
  canUnpost?: boolean
  canReverse?: boolean
  /** Something is under way with the voucher. */
  isBusy?: boolean
  isUpdating?: boolean
  onSubmitForReview?: () => void
  onApprove?: () => void
  onPost?: () => void
  onUnpost?: () => void
  onReverse?: () => void
  onDelete?: () => Promise<unknown>
  onReject?: (reason: string) => Promise<unknown>
  /** Resolves to whether it was done; what couldn't be saved stays in its dialog. */
  onSaveEdit?: (edit: VoucherEdit) => Promise<boolean>
}

/** One voucher in full. What may be done with it, and how, is its host's business. */
export function EntryDetailPanel({ entry, open = true, hideTitle = false, ...actions }: EntryDetailPanelProps) {
  const [dialog, setDialog] = useState<'reject' | 'remove' | null>(null)
  const [isEdited, setEdited] = useState(() => entry !== null && hasKeptEdit(entry.id))
  if (!entry) return null
  const { onDelete, onReject, onSaveEdit, isBusy } = actions
  const close = () => setDialog(null)

  return (
    <div className="grid gap-5">
      <div className="flex flex-wrap items-center justify-between gap-3">
        {!hideTitle && <h2 className="font-semibold text-lg">凭证详情: {entry.entry_number}</h2>}
        <div className="flex flex-wrap gap-2">
          {actions.canSubmitForReview && (
            <Button type="button" disabled={isBusy} onClick={actions.onSubmitForReview}>
              提交审核
            </Button>
          )}
          {actions.canApprove && (
            <Button type="button" disabled={isBusy} onClick={actions.onApprove}>
              审核通过
            </Button>
          )}
          {actions.canPost && (
            <Button type="button" disabled={isBusy} onClick={actions.onPost}>
              过账
            </Button>
          )}
          {actions.canReverse && (
            <Button type="button" variant="outline" disabled={isBusy} onClick={actions.onReverse}>
              冲红
            </Button>
          )}
          {actions.canUnpost && (
            <Button type="button" variant="outline" disabled={isBusy} onClick={actions.onUnpost}>
              反过账
            </Button>
          )}
          {actions.canReject && (
            <Button type="button" variant="outline" disabled={isBusy} onClick={() => setDialog('reject')}>
              拒绝
            </Button>
          )}
          {actions.canEdit && (
            <Button type="button" variant="outline" onClick={() => setEdited(true)}>
              编辑
            </Button>
          )}
          {actions.canDelete && (
            <Button type="button" variant="outline" className="text-destructive" onClick={() => setDialog('remove')}>
              删除
            </Button>
          )}
        </div>
      </div>
      <div className="grid gap-5 lg:grid-cols-2">
        <Summary entry={entry} />
        <section className="grid content-start gap-3 rounded-card border p-4">
          <h3 className="font-medium text-sm">审计信息</h3>
          <AuditTrail entry={entry} />
        </section>
      </div>
      <Section title="分录明细">
        <VoucherLines lines={entry.lines} />
      </Section>
      <VoucherAttachments urls={entry.attachment_urls} />
      <div className="grid gap-5 lg:grid-cols-2">
        <VoucherEvidenceList entryId={entry.id} isShown={open} />
        <VoucherInvoices entryId={entry.id} />
      </div>

      {dialog === 'remove' && onDelete && (
        <DeleteVoucherDialog entryNumber={entry.entry_number} onConfirm={onDelete} onClose={close} />
      )}
      {dialog === 'reject' && onReject && (
        <RejectVoucherDialog
          description="请填写拒绝原因，以便制单人了解需要修改的内容"
          onConfirm={onReject}
          onClose={close}
        />
      )}
      {isEdited && onSaveEdit && (
        <EditVoucherDialog
          entry={entry}
          isSaving={actions.isUpdating ?? false}
          onSave={onSaveEdit}
          onClose={() => setEdited(false)}
        />
      )}
    </div>
  )
}

const Summary = ({ entry }: { entry: JournalEntry }) => (
  <dl className="grid grid-cols-2 content-start gap-x-4 gap-y-3 rounded-card border p-4">
    <Fact name="凭证号">{entry.entry_number}</Fact>
    <Fact name="日期">{momentText(entry.entry_date, 'day')}</Fact>
    <Fact name="状态">
      <VoucherStatusBadge status={entry.status} />
    </Fact>
    <Fact name="创建时间">{momentText(entry.created_at, 'time')}</Fact>
    {entry.description && (
      <Fact name="摘要" isWide>
        {entry.description}
      </Fact>
    )}
  </dl>
)
