import { bookFamilies } from '#client/core/books.ts'
import { queryClient } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import { reconciliationMatchesApi } from '#domain/banking/matching/api.ts'

interface Wanted {
  bankAccountId: string
  /** The chosen line: what fits it comes first. */
  transactionId?: string | undefined
  search?: string | undefined
}

/** Posted vouchers that still have something left for lines of the account. */
export const useJournalEntriesForMatching = ({ bankAccountId, transactionId, search }: Wanted) =>
  useRead(
    'reconciliation-matches',
    reconciliationMatchesApi.candidates,
    {
      query: {
        bank_account_id: bankAccountId,
        bank_transaction_id: transactionId,
        search: search || undefined,
        limit: 200,
      },
    },
    { enabled: bankAccountId !== '' },
  )

/** A voucher learns from its line who paid, so that ledgers by customer change too. */
const refreshes = bookFamilies

/** So that the line leaves the lists at once, before they are read anew. */
const showMatch = (lineId: string, entryId: string | null) =>
  queryClient.setQueriesData<BankTransaction[]>({ queryKey: ['bank-transactions'] }, (list) =>
    Array.isArray(list)
      ? list.map((line) =>
          line.id === lineId
            ? { ...line, status: entryId ? 'matched' : 'unmatched', matched_journal_entry_id: entryId }
            : line,
        )
      : list,
  )

interface ManualMatch {
  bankTransactionId: string
  journalEntryId: string
  notes?: string | undefined
}

export function useManualMatch() {
  const matching = useWrite(reconciliationMatchesApi.match, {
    action: '手动匹配',
    done: '手动匹配成功',
    more: '银行流水已与凭证匹配',
    refreshes,
    onDone: (pair) => showMatch(pair.bank_transaction_id, pair.journal_entry_id),
  })
  const undoing = useWrite(reconciliationMatchesApi.unmatch, {
    action: '取消匹配',
    done: '取消匹配成功',
    refreshes,
    onDone: (line) => showMatch(line.bank_transaction_id, null),
  })
  return {
    manualMatch: ({ bankTransactionId, journalEntryId, notes }: ManualMatch) =>
      matching.mutateAsync({
        body: {
          bank_transaction_id: bankTransactionId,
          journal_entry_id: journalEntryId,
          ...(notes && { notes }),
        },
      }),
    isManualMatching: matching.isPending,
    /** By the id of the bank line. */
    unmatch: (id: string) => undoing.mutate({ params: { id } }),
    isUnmatching: undoing.isPending,
  }
}

export function useAutoMatch() {
  const { mutate, isPending } = useWrite(reconciliationMatchesApi.matchAll, {
    action: '自动匹配',
    done: ({ totalMatched }) => `自动匹配完成！共匹配 ${totalMatched} 条流水`,
    more: ({ exactMatches, fuzzyMatches }) => `精确匹配: ${exactMatches} 条, 模糊匹配: ${fuzzyMatches} 条`,
    recordOf: ({ body }) => body.bankAccountId,
    refreshes,
  })
  return {
    autoMatch: ({ bankAccountId }: { bankAccountId: string }) => mutate({ body: { bankAccountId } }),
    isLoading: isPending,
  }
}
