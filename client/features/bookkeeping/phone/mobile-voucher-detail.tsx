/*
 * Shows one voucher on a phone and offers the actions its state and the user's permissions allow.
 * `MobileVoucherDetail` reads the record and leaves loading and failure to `RecordState`; the
 * loaded entry then goes to `Voucher`, which lays it out, and on to `VoucherButtons`. Actions run
 * through `useVoucherActions`, and the buttons are worked out anew from the entry at each render,
 * so they follow its status.
 */
import { useEffect, useState } from 'react'
import { useNavigate } from 'react-router'
import { isPicture } from '#client/core/attachments/address.ts'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { ProtectedImage } from '#client/core/attachments/protected-image.tsx'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { RecordState } from '#client/shell/phone/record-state.tsx'
import { goBackTo } from '#client/shell/phone/way-back.ts'
import { Button } from '#client/ui/button.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { PageFoot } from '#client/ui/page-foot.tsx'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { failureFrom } from '#domain/failures.ts'
import { formatAmount } from '#domain/money.ts'
import { AuditTrail } from '../audit-trail.tsx'
import { DeleteVoucherDialog } from '../delete-voucher-dialog.tsx'
import { forgetKeptEdit, hasKeptEdit } from '../entry/kept-edit.ts'
import { useVoucherActions } from '../use-voucher-actions.ts'
import { mayTake, type VoucherAction } from '../voucher-actions.ts'
import { VoucherStatusBadge } from '../voucher-badges.tsx'
import { Section, VoucherAttachments, VoucherEvidenceList, VoucherInvoices } from '../voucher-documents.tsx'
import { VoucherLines } from '../voucher-lines.tsx'
import { EditVoucherDialog, RejectVoucherDialog } from '../voucher-parts.ts'
import { useJournalEntryDetail } from '../vouchers.ts'

/**
 * The record is read by id alone, so this works from a link as well as from the list.
 */
export function MobileVoucherDetail({ id }: { id: string }) {
  const navigate = useNavigate()
  const voucher = useJournalEntryDetail(id)
  // Only a 404 counts as gone. Other failures, such as a lost connection, say nothing about
  // whether the voucher still exists.
  const isGone = failureFrom(voucher.error).status === 404
  // An edit kept for a voucher that no longer exists could never be saved, so it is dropped. Other
  // errors leave it in place for the next try. It runs as an effect because it changes something
  // outside of rendering.
  useEffect(() => {
    if (isGone) forgetKeptEdit(id)
  }, [isGone, id])
  return (
    <RecordState
      record={voucher}
      entity="凭证"
      id={id}
      requestPath={voucher.requestPath ?? undefined}
      onBack={() => goBackTo('/journal-entries', navigate)}
    >
      {(entry) => <Voucher entry={entry} />}
    </RecordState>
  )
}

/** What for, how much, the proof, where it is booked, and who was at work; what can be done stands at the lower edge. */
function Voucher({ entry }: { entry: JournalEntry }) {
  const currency = useBookCurrency()
  const { id, description, status, entry_number, entry_date, total_debit, attachment_urls: files } = entry
  // Pictures are shown large, while the attachments section below still gets all files. The number
  // in `alt` is the place among all files, not among pictures: with a PDF first and a photo
  // second, the photo is called 附件2.
  const pictures = files.filter(isPicture)
  return (
    <PageContainer className="flex min-h-full max-w-2xl flex-col gap-4">
      <header className="grid grid-cols-1 gap-0.5">
        <p className="flex items-start gap-2 text-base">
          <span className="min-w-0 flex-1 break-words">{description || '未命名凭证'}</span>
          <VoucherStatusBadge status={status} />
        </p>
        <p className="break-words font-semibold text-3xl tabular-nums leading-10">
          {formatAmount(total_debit, currency)}
        </p>
        <p className="flex flex-wrap gap-x-2 text-muted-foreground text-sm tabular-nums">
          <span>{entry_number}</span>
          <span>{entry_date}</span>
        </p>
      </header>
      {pictures.map((url) => (
        <AttachmentLink
          key={url}
          href={url}
          target="_blank"
          className="focus-ring block overflow-hidden rounded-card border empty:hidden"
        >
          <ProtectedImage src={url} alt={`附件${files.indexOf(url) + 1}`} className="max-h-96 w-full object-contain" />
        </AttachmentLink>
      ))}
      <Section title="分录明细">
        <VoucherLines lines={entry.lines} />
      </Section>
      <VoucherAttachments urls={files} />
      <VoucherEvidenceList entryId={id} isShown />
      <VoucherInvoices entryId={id} />
      <Section title="审计信息">
        <div className="rounded-card border p-3">
          <AuditTrail entry={entry} />
        </div>
      </Section>
      <VoucherButtons entry={entry} />
    </PageContainer>
  )
}

/**
 * The order here is the order of the buttons on the screen. `as const` keeps the literal names, so
 * that `button[step]` is typed, and `satisfies` rejects a name that is no `VoucherAction`. A step
 * added here also needs its entry in `button`.
 */
const steps = [
  ...(['reject', 'remove', 'edit', 'submit', 'approve', 'post'] as const),
  ...(['unpost', 'reverse'] as const),
] satisfies readonly VoucherAction[]

/**
 * Filters `steps` down to what may be done now and draws one button for each. Dialogs are mounted
 * only while open, so each opening starts them anew.
 */
function VoucherButtons({ entry }: { entry: JournalEntry }) {
  const navigate = useNavigate()
  const permissions = usePermissions()
  const actions = useVoucherActions()
  // One value for both dialogs, so they can't be open together.
  const [dialog, setDialog] = useState<'reject' | 'remove'>()
  // The initializer runs once, at mounting: an edit that was kept earlier opens its dialog at
  // once, without a tap on the edit button.
  const [isEdited, setEdited] = useState(() => hasKeptEdit(entry.id))
  const close = () => setDialog(undefined)
  // Used after a removal, when there is no voucher left to stay with.
  const leave = () => goBackTo('/journal-entries', navigate)
  // Permission and entry are both asked. With all permissions a draft gives remove, edit and
  // submit; once it is approved, only post is left.
  const possible = steps.filter((step) => mayTake(step, permissions, entry))
  // Disables all the buttons together, not just the one tapped, so that no second step is started
  // on a status that is about to change.
  const isBusy = actions.isBusy(entry.id)
  // Rejecting, removing and editing open a dialog first; the other five act at the tap. `void`
  // marks their promises as deliberately not awaited, so nothing after the tap depends on their
  // result here.
  const button = {
    reject: { label: '拒绝', variant: 'outline', onClick: () => setDialog('reject') },
    remove: { label: '删除', variant: 'outline', onClick: () => setDialog('remove') },
    edit: { label: '编辑', variant: 'outline', onClick: () => setEdited(true) },
    submit: { label: '提交审核', variant: 'default', onClick: () => void actions.take('submit', entry) },
    approve: { label: '审核通过', variant: 'default', onClick: () => void actions.take('approve', entry) },
    post: { label: '过账', variant: 'default', onClick: () => void actions.take('post', entry) },
    unpost: { label: '反过账', variant: 'outline', onClick: () => void actions.take('unpost', entry) },
    reverse: { label: '冲红', variant: 'outline', onClick: () => void actions.take('reverse', entry) },
  } as const
  // With nothing possible, as for a voided voucher, the foot is left out altogether. `leave` is
  // chained to the removal, so a removal that fails stays on this page. `close` only clears
  // `dialog`, while the edit dialog has a state of its own.
  return (
    <>
      {possible.length > 0 && (
        <PageFoot>
          {possible.map((step) => (
            <Button
              key={step}
              type="button"
              variant={button[step].variant}
              className={step === 'remove' ? 'text-destructive' : undefined}
              disabled={isBusy}
              onClick={button[step].onClick}
            >
              {button[step].label}
            </Button>
          ))}
        </PageFoot>
      )}
      {dialog === 'reject' && (
        <RejectVoucherDialog
          description="请填写拒绝原因，以便制单人了解需要修改的内容"
          onConfirm={(reason) => actions.reject(entry, reason)}
          onClose={close}
        />
      )}
      {dialog === 'remove' && (
        <DeleteVoucherDialog
          entryNumber={entry.entry_number}
          onConfirm={() => actions.remove(entry).then(leave)}
          onClose={close}
        />
      )}
      {isEdited && (
        <EditVoucherDialog
          entry={entry}
          isSaving={actions.isUpdating}
          onSave={actions.update}
          onClose={() => setEdited(false)}
        />
      )}
    </>
  )
}
