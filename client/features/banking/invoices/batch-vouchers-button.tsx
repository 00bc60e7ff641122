/*
 * Makes vouchers for several invoices in one call and tells of the outcome in a toast. A click
 * starts `useAskedBooking`, which hands supplier accounts to the callback; that sends them with
 * the ids, and the answer goes to `tellOfBatch` before the caller's `onDone`. The hook's question
 * is rendered beside the button.
 */
import { bookFamilies } from '#client/core/books.ts'
import { refresh } from '#client/core/cache/client.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { type BatchVouchers, businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import { useAskedBooking } from './supplier-question.tsx'

/** Some invoices may stay without a voucher; the first reasons say what to do about them. */
function tellOfBatch({ success, failed, skipped }: BatchVouchers): void {
  // The set keeps equal reasons once and failures come first. Errors A, A and a skip B show A and
  // B, but with errors A and C the skip's reason is left out.
  const reasons = new Set([...failed.map(({ error }) => error), ...skipped.map(({ reason }) => reason)])
  const counts = `成功: ${success.length}, 失败: ${failed.length}, 跳过: ${skipped.length}`
  toast('批量生成完成', {
    variant: reasons.size > 0 ? 'warning' : 'success',
    description: [counts, ...[...reasons].slice(0, 2)].join('。'),
    duration: reasons.size > 0 ? 10_000 : 3000,
  })
}

interface BatchEntriesButtonProps {
  ids: string[]
  onDone: () => void
}

export function BatchVouchersButton({ ids, onDone }: BatchEntriesButtonProps) {
  const booking = useWrite(businessVatInvoicesApi.batchCreateEntries, {
    action: '批量生成',
    refreshes: bookFamilies,
    onDone: (answer) => {
      tellOfBatch(answer)
      onDone()
    },
  })
  const asked = useAskedBooking(ids, (supplier_accounts) =>
    booking.mutateAsync({ body: { invoice_ids: ids, supplier_accounts }, timeoutMs: 180_000 }).catch((error) => {
      // After a lost answer the service may have made vouchers all the same.
      void refresh(bookFamilies)
      // Thrown again because the promise would otherwise resolve, and `useAskedBooking` would take
      // the failure for an answer.
      throw error
    }),
  )
  const isPending = booking.isPending || asked.isPending
  return (
    <>
      <Button type="button" variant="outline" disabled={isPending} onClick={asked.start}>
        {isPending && <LoadingIndicator label="正在生成凭证" />}
        批量生成凭证 ({ids.length})
      </Button>
      {asked.question}
    </>
  )
}
