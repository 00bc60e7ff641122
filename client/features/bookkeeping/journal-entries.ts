import { queryOptions, useMutation, useQuery } from '@tanstack/react-query'
import { invalidateBooks } from '#client/core/books.ts'
import { reportError } from '#client/core/errors/report.ts'
import { saveDraftVoucher } from '#client/core/offline/draft-vouchers.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { journalEntries, type NewJournalEntry } from '#domain/bookkeeping/api.ts'
import type { VoucherStep } from '#domain/bookkeeping/vouchers.ts'

export type JournalEntryFilters = NonNullable<CallInput<typeof journalEntries.list>['query']>

export const journalEntriesQuery = (workspaceId: string, filters: JournalEntryFilters = {}) =>
  queryOptions({
    queryKey: ['journal-entries', workspaceId, filters],
    queryFn: ({ signal }) => call(journalEntries.list, { query: filters, signal }),
    enabled: workspaceId !== '',
  })

export const useJournalEntries = (filters?: JournalEntryFilters) =>
  useQuery(journalEntriesQuery(useWorkspaceId(), filters))

/** What the next voucher of that day's month would be called. */
export function useNextEntryNumber(day: string) {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: ['next-entry-number', workspaceId, day],
    queryFn: ({ signal }) => call(journalEntries.nextNumber, { body: { p_entry_date: day }, signal }),
    enabled: workspaceId !== '' && day !== '',
  })
}

export const useCreateJournalEntry = () =>
  useMutation({
    mutationFn: (voucher: NewJournalEntry) => saveDraftVoucher(voucher),
    onSuccess: ({ isQueued }) => {
      void invalidateBooks()
      if (isQueued) toast('凭证已保存在本机', { description: '网络恢复后会自动同步。', variant: 'warning' })
      else toast('凭证保存成功', { variant: 'success' })
    },
    onError: (error) => reportError(error, { action: '保存凭证' }),
  })

const steps: Record<
  VoucherStep,
  {
    endpoint: typeof journalEntries.submit | typeof journalEntries.approve | typeof journalEntries.post
    action: string
    done: string
  }
> = {
  submit: { endpoint: journalEntries.submit, action: '提交审核', done: '凭证已提交审核' },
  approve: { endpoint: journalEntries.approve, action: '审核凭证', done: '凭证审核通过' },
  post: { endpoint: journalEntries.post, action: '过账', done: '凭证过账成功' },
}

/** Moves a voucher one step on its way to the ledgers. */
export const useVoucherStep = (step: VoucherStep) =>
  useMutation({
    mutationFn: (id: string) => call(steps[step].endpoint, { params: { id } }),
    onSuccess: () => {
      void invalidateBooks()
      toast(steps[step].done, { variant: 'success' })
    },
    onError: (error) => {
      // Somebody else was faster: show where the voucher stands now.
      void invalidateBooks()
      reportError(error, { action: steps[step].action })
    },
  })
