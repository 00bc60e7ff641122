/*
 * Shows the vouchers that still wait in the queue of offline writes, and lets a user who may edit
 * change or drop them. The hook reduces the queue to one entry per voucher, and the component
 * draws a list of such entries that its caller passes in. Pressing a button puts a voucher into
 * local state, which opens a dialog for it; clearing that state closes the dialog. An edit goes
 * through a mutation and a removal goes to the draft store by write id, so nothing here alters the
 * list itself.
 */
import { CloudArrowUpIcon } from '@phosphor-icons/react/CloudArrowUp'
import { useState } from 'react'
import { discardWaiting } from '#client/core/offline/draft-vouchers.ts'
import { type QueuedWrite, useQueuedWrites } from '#client/core/offline/use-offline-sync.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { totalsOf } from '#domain/bookkeeping/vouchers.ts'
import { formatAmount } from '#domain/money.ts'
import { DeleteVoucherDialog } from './delete-voucher-dialog.tsx'
import { entryFromDraft, type ManualEntry } from './entry/manual-entry.ts'
import { EditWaitingVoucherDialog } from './voucher-parts.ts'
import { useUpdateWaitingVoucher, type VoucherContent } from './vouchers.ts'

/**
 * One row of the list: a queued write together with the form content read back from its data.
 */
export interface WaitingVoucher {
  /**
   * Kept whole because saving an edit needs the write itself, while the row key and the removal
   * use its id.
   */
  write: QueuedWrite
  /** The voucher on the service that is changed; none for a new one. */
  entryId: string | undefined
  content: ManualEntry
}

/** Vouchers that were saved without a connection, each as it was last edited. */
export function useWaitingVouchers(): WaitingVoucher[] {
  // Other kinds of writes share the queue, so they are left out before anything is read as a
  // voucher.
  const writes = useQueuedWrites().filter(({ type }) => type === 'journal_entry')
  // A new voucher is keyed by its write id, a changed one by the id of the voucher in its data. A
  // later write replaces an earlier one under the same key but keeps the earlier one's place.
  // Queued as change of 7, new voucher B, change of 7, the map gives 7 with its second change,
  // then B.
  const latest = new Map(writes.map((write) => [write.action === 'create' ? write.id : write.data.id, write]))
  return [...latest.values()].map((write) => ({
    write,
    entryId: typeof write.data.id === 'string' ? write.data.id : undefined,
    content: entryFromDraft(write.data as unknown as VoucherContent),
  }))
}

/**
 * Used for the button labels and, in the delete dialog, in place of an entry number. Whether an
 * entry id exists decides between the words for a change and for a new voucher.
 */
const nameOf = ({ entryId, content }: WaitingVoucher): string =>
  `${entryId ? '修改' : '新凭证'}“${content.description}”`

export function WaitingVouchers({ vouchers }: { vouchers: readonly WaitingVoucher[] }) {
  const { canEdit } = usePermissions()
  const currency = useBookCurrency()
  // Holds the voucher as it was when the button was pressed, so the open dialog keeps its content
  // when the list is drawn again.
  const [edited, setEdited] = useState<WaitingVoucher | null>(null)
  const [unwanted, setUnwanted] = useState<WaitingVoucher | null>(null)
  const saving = useUpdateWaitingVoucher()
  // The dialogs stand outside the section, so they don't vanish when the list becomes empty. A
  // write that was already sent can still be edited here but has no delete button. The edit dialog
  // closes on success alone; after a failed save it stays open with what was typed.
  return (
    <>
      {vouchers.length > 0 && (
        <section aria-label="待同步的凭证" className="rounded-card border border-warning/50 bg-warning/5">
          <h2 className="flex items-center gap-2 px-3 pt-2.5 pb-1 font-medium text-sm">
            <CloudArrowUpIcon aria-hidden className="size-icon text-warning" />
            待同步的凭证 ({vouchers.length})
          </h2>
          <ul className="divide-y">
            {vouchers.map((voucher) => (
              <li key={voucher.write.id} className="flex flex-wrap items-center gap-x-3 gap-y-1 px-3 py-1.5 text-sm">
                <span className="text-muted-foreground tabular-nums">
                  {momentText(voucher.content.date, 'dayOfYear')}
                </span>
                <span className="min-w-0 flex-1 truncate">{voucher.content.description}</span>
                <span className="font-medium tabular-nums">
                  {formatAmount(totalsOf(voucher.content.lines).debit, currency)}
                </span>
                {canEdit && (
                  <span className="flex gap-1 max-md:w-full max-md:justify-end">
                    <Button
                      type="button"
                      size="sm"
                      variant="outline"
                      aria-label={`编辑${nameOf(voucher)}`}
                      onClick={() => setEdited(voucher)}
                    >
                      编辑
                    </Button>
                    {!voucher.write.wasSent && (
                      <Button
                        type="button"
                        size="sm"
                        variant="ghost"
                        className="text-destructive"
                        aria-label={`删除${nameOf(voucher)}`}
                        onClick={() => setUnwanted(voucher)}
                      >
                        删除
                      </Button>
                    )}
                  </span>
                )}
                {voucher.write.failure && <p className="w-full text-destructive text-xs">{voucher.write.failure}</p>}
              </li>
            ))}
          </ul>
        </section>
      )}
      {edited && (
        <EditWaitingVoucherDialog
          content={edited.content}
          isSaving={saving.isPending}
          onSave={(content) => saving.mutate({ write: edited.write, content }, { onSuccess: () => setEdited(null) })}
          onClose={() => setEdited(null)}
        />
      )}
      {unwanted && (
        <DeleteVoucherDialog
          entryNumber={nameOf(unwanted)}
          onConfirm={() => discardWaiting(unwanted.write.id)}
          onClose={() => setUnwanted(null)}
        />
      )}
    </>
  )
}
