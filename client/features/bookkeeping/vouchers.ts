import { queryOptions, useQuery } from '@tanstack/react-query'
import { bookFamilies } from '#client/core/books.ts'
import { refresh } from '#client/core/cache/client.ts'
import { type SavedDraft, saveDraftVoucher } from '#client/core/offline/draft-vouchers.ts'
import type { QueuedWrite } from '#client/core/offline/use-offline-sync.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { detailFetchOptions, detailQueryRetryOptions } from '#client/core/request/detail-query.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { type JournalEntry, journalEntriesApi, type NewJournalEntry } from '#domain/bookkeeping/api.ts'
import type { VoucherStep } from '#domain/bookkeeping/vouchers.ts'
import { failureFrom } from '#domain/failures.ts'

export const voucherQuery = (workspaceId: string, id: string) =>
  queryOptions({
    queryKey: ['journal-entry', workspaceId, id],
    queryFn: ({ signal }) => call(journalEntriesApi.one, { params: { id }, signal, ...detailFetchOptions }),
    enabled: workspaceId !== '' && id !== '',
    ...detailQueryRetryOptions,
  })

export function useJournalEntryDetail(id: string | null) {
  const workspaceId = useWorkspaceId()
  const query = useQuery(voucherQuery(workspaceId, id ?? ''))
  return {
    ...query,
    workspaceId: workspaceId || null,
    requestPath: id ? `/api/journal-entries/${id}` : null,
    isDisabled: !id || !workspaceId,
  }
}

/** What the next voucher of that day's month would be called. */
export function useNextVoucherNumber(day: string) {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: ['next-entry-number', workspaceId, day.slice(0, 7)],
    queryFn: ({ signal }) => call(journalEntriesApi.nextNumber, { body: { p_entry_date: day }, signal }),
    enabled: workspaceId !== '' && day !== '',
  })
}

const waits = () =>
  toast('网络不可用，凭证已保存在本机', {
    variant: 'warning',
    description: '恢复连接后会自动提交，请勿清除浏览器数据。',
  })

/** What can't be sent now is kept for later, so a lost connection is no failure. */
const useSaving = <Draft>(
  save: (draft: Draft) => Promise<SavedDraft>,
  done: string,
  more?: (saved: SavedDraft, draft: Draft) => string | undefined,
) =>
  useWork(save, {
    action: '保存凭证',
    ...(more && { more }),
    done: ({ isQueued }) => {
      if (isQueued) waits()
      return isQueued ? undefined : done
    },
    // An account may have been stopped or divided since the chart was read.
    tellFailure: (error) => {
      if (failureFrom(error).code === 'JOURNAL_ENTRY_ACCOUNT_FORBIDDEN') void refresh(['accounts'])
      return false
    },
    refreshes: bookFamilies,
  })

/** Under the same `key` a voucher is made once, however often it is sent. */
export const useCreateJournalEntry = (key?: string) =>
  useSaving(
    (voucher: NewJournalEntry) => saveDraftVoucher(voucher, undefined, key),
    '凭证保存成功',
    (_, { bank_transaction_id: source }) =>
      source ? '流水来源已保留，草稿审核并过账后，系统才会完成对账匹配。' : undefined,
  )

export type VoucherContent = Pick<NewJournalEntry, 'date' | 'description' | 'lines'>

export interface VoucherEdit {
  /** As the form loaded it. */
  entry: JournalEntry
  content: VoucherContent
}

export const useUpdateJournalEntry = () =>
  useSaving(
    ({ entry, content }: VoucherEdit) => saveDraftVoucher({ ...content, updated_at: entry.updated_at }, entry),
    '凭证更新成功',
  )

/** For a voucher that still waits for a connection. */
export const useUpdateWaitingVoucher = () =>
  useSaving(
    ({ write, content }: { write: QueuedWrite; content: VoucherContent }) =>
      saveDraftVoucher({ ...write.data, ...content }, { id: write.id }),
    '凭证保存成功',
  )

export const useDeleteJournalEntry = () =>
  useWrite(journalEntriesApi.remove, { action: '删除凭证', done: '凭证删除成功', refreshes: bookFamilies })

export const useReverseJournalEntry = () =>
  useWrite(journalEntriesApi.reverse, {
    action: '冲红',
    done: '凭证冲红成功',
    more: '已生成冲销凭证，还需审核并过账',
    refreshes: bookFamilies,
  })

export const useRejectJournalEntry = () =>
  useWrite(journalEntriesApi.reject, { action: '拒绝凭证', done: '凭证已拒绝', refreshes: bookFamilies })

export type PlainStep = Exclude<VoucherStep, 'reject'>

interface StepWords {
  endpoint: (typeof journalEntriesApi)[PlainStep]
  action: string
  done: (entry: JournalEntry) => string
}

export const plainSteps: Record<PlainStep, StepWords> = {
  submit: { endpoint: journalEntriesApi.submit, action: '提交审核', done: () => '凭证已提交审核' },
  approve: { endpoint: journalEntriesApi.approve, action: '审核凭证', done: () => '凭证审核通过' },
  post: {
    endpoint: journalEntriesApi.post,
    action: '过账',
    done: ({ entry_number }) => `凭证 ${entry_number} 过账成功`,
  },
  unpost: { endpoint: journalEntriesApi.unpost, action: '反过账', done: () => '凭证反过账成功，可以重新编辑' },
}

export function useVoucherStep(step: PlainStep) {
  const { endpoint, action, done } = plainSteps[step]
  return useWrite(endpoint, { action, done, refreshes: bookFamilies, isStep: true })
}
