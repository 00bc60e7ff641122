/*
 * What each count of open work counts, wherever it stands: exactly what the list that it leads to shows. Whoever shows
 * one of them reads it here, so that no page has a figure of its own for the same word.
 */

export interface WaitingVouchers {
  draft: number
  pending_review: number
}

export const OpenWork = {
  /** 待处理: what is still to be approved, be it submitted or not. */
  vouchers: ({ draft, pending_review }: WaitingVouchers): number => draft + pending_review,
  /** 待审核: what somebody has submitted, of all dates. */
  reviews: ({ journal_entries }: { journal_entries: { pending: number } }): number => journal_entries.pending,
  /** 未匹配: bank lines of all accounts and dates. */
  bankLines: ({ bank_reconciliation }: { bank_reconciliation: { unmatched_count: number } }): number =>
    bank_reconciliation.unmatched_count,
  /** 需要核对: the open lines of the list of checks. */
  checks: (list: readonly { done: boolean }[]): number => list.filter(({ done }) => !done).length,
}
