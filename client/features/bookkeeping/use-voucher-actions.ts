import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import {
  type PlainStep,
  useDeleteJournalEntry,
  useRejectJournalEntry,
  useReverseJournalEntry,
  useUpdateJournalEntry,
  useVoucherStep,
  type VoucherEdit,
} from './journal-entries.ts'
import type { VoucherAction } from './voucher-actions.ts'

/** Failures have been reported by then; what is left to know is whether it was done. */
const outcome = (work: Promise<unknown>): Promise<boolean> =>
  work.then(
    () => true,
    () => false,
  )

/** Everything that can be done with vouchers, and of what kind something is under way. */
export function useVoucherActions() {
  const plain = {
    submit: useVoucherStep('submit'),
    approve: useVoucherStep('approve'),
    post: useVoucherStep('post'),
    unpost: useVoucherStep('unpost'),
    reverse: useReverseJournalEntry(),
  }
  const rejection = useRejectJournalEntry()
  const removal = useDeleteJournalEntry()
  const change = useUpdateJournalEntry()
  const all = Object.entries({ ...plain, reject: rejection, remove: removal, edit: change })
  return {
    pending: new Set(all.filter(([, { isPending }]) => isPending).map(([action]) => action as VoucherAction)),
    take: (action: PlainStep | 'reverse', entry: JournalEntry) => outcome(plain[action].mutateAsync(entry)),
    reject: (entry: JournalEntry, reason: string) => outcome(rejection.mutateAsync({ entry, reason })),
    remove: (entry: JournalEntry) => outcome(removal.mutateAsync(entry)),
    update: (edit: VoucherEdit) => outcome(change.mutateAsync(edit)),
  }
}
