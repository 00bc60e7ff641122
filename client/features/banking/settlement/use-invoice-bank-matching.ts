/*
 * Sends one matching call that serves two purposes, suggesting matches or creating them, and words
 * the message by the kind of answer. The body decides which is asked for; isPreview tells the
 * answers apart afterwards.
 */
import { bankFamilies, invoiceFamilies } from '#client/core/books.ts'
import { refresh } from '#client/core/cache/client.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import type { CallInput } from '#client/core/request/call.ts'
import {
  type InvoiceMatchOutcome,
  type InvoiceMatchPreview,
  invoiceMatchesApi,
} from '#domain/banking/settlement/api.ts'

export type InvoiceMatchAnswer = InvoiceMatchPreview | InvoiceMatchOutcome

/**
 * Looks for the field and not at its value, so a preview with 0 matches is still a preview.
 */
export const isPreview = (answer: InvoiceMatchAnswer): answer is InvoiceMatchPreview => 'total_matches' in answer

/** Suggestions change nothing, so only what was kept has the lists read anew. */
export function useInvoiceBankMatching() {
  const { mutateAsync, isPending } = useWrite(invoiceMatchesApi.match, {
    action: '智能匹配',
    done: (answer) =>
      isPreview(answer)
        ? `找到 ${answer.total_matches} 条匹配建议`
        : `智能匹配完成！共创建 ${answer.created} 条匹配记录`,
    // With 0 skipped there is no second line.
    more: (answer) =>
      isPreview(answer) ? '请审核后确认创建' : answer.skipped ? `跳过 ${answer.skipped} 条` : undefined,
    onDone: (answer) => {
      // Not awaited: the lists are read again in the background.
      if (!isPreview(answer)) void refresh([...bankFamilies, ...invoiceFamilies])
    },
  })
  return {
    matchAsync: (body: CallInput<typeof invoiceMatchesApi.match>['body']): Promise<InvoiceMatchAnswer> =>
      mutateAsync({ body }),
    isLoading: isPending,
  }
}
