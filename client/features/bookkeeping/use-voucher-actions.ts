import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import {
  type PlainStep,
  useDeleteJournalEntry,
  useRejectJournalEntry,
  useReverseJournalEntry,
  useUpdateJournalEntry,
  useVoucherStep,
  type VoucherEdit,
} from './vouchers.ts'

/** Failures have been reported by then; what is left to know is whether it was done. */
const outcome = (work: Promise<unknown>): Promise<boolean> =>
  work.then(
    () => true,
    () => false,
  )

/** Everything that can be done with vouchers. One of them being busy keeps nobody from going on with the others. */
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
  const acts = [...Object.values(plain), rejection, removal]
  return {
    isBusy: (id: string) => acts.some(({ isPendingOn }) => isPendingOn(id)),
    isUpdating: change.isPending,
    take: (action: PlainStep | 'reverse', { id }: JournalEntry) =>
      outcome(plain[action].mutateAsync({ params: { id } })),
    reject: ({ id }: JournalEntry, reason: string) => rejection.mutateAsync({ params: { id }, body: { reason } }),
    remove: ({ id }: JournalEntry) => removal.mutateAsync({ params: { id } }),
    update: (edit: VoucherEdit) => outcome(change.mutateAsync(edit)),
  }
}
