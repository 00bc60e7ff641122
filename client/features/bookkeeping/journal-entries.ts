/*
 * Reads vouchers from the service and carries out what users do to them. Creating and editing
 * share `useSaving`, whose work may end in a local queue instead of at the service; deleting,
 * reversing, rejecting and the plain steps share `useAct`, which calls the service directly. Both
 * report failures and refresh the books once the service has taken a change. `takeStepForAll` uses
 * the same table of steps without a mutation, for many vouchers at once.
 */
import { queryOptions, useMutation, useQuery } from '@tanstack/react-query'
import { invalidateBooks } from '#client/core/books.ts'
import { reportError } from '#client/core/errors/report.ts'
import { type SavedDraft, saveDraftVoucher } from '#client/core/offline/draft-vouchers.ts'
import type { QueuedWrite } from '#client/core/offline/use-offline-sync.ts'
import { keepPrevious } from '#client/core/query/client.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { detailFetchOptions, detailQueryRetryOptions } from '#client/core/request/detail-query.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { type JournalEntry, journalEntries, type NewJournalEntry } from '#domain/bookkeeping/api.ts'
import type { VoucherStep } from '#domain/bookkeeping/vouchers.ts'

type JournalEntryFilters = NonNullable<CallInput<typeof journalEntries.list>['query']>

/**
 * The workspace and the filters are part of the key, so each combination has its own cache entry
 * and one workspace is never shown the list of another.
 */
const journalEntriesQuery = (workspaceId: string, filters: JournalEntryFilters = {}) =>
  queryOptions({
    queryKey: ['journal-entries', workspaceId, filters],
    queryFn: ({ signal }) => call(journalEntries.list, { query: filters, signal }),
    enabled: workspaceId !== '',
    placeholderData: keepPrevious,
  })

export const useJournalEntries = (filters?: JournalEntryFilters) =>
  useQuery(journalEntriesQuery(useWorkspaceId(), filters))

/**
 * One array for all renders: a fresh `[]` each time would look like new data to effects and memos
 * that depend on it.
 */
const none: JournalEntry[] = []

/**
 * `data` is an array even before the first answer or after a failure, so an empty one doesn't
 * prove that there are no vouchers; the flags of the query tell.
 */
export const useJournalEntryRows = (filters?: JournalEntryFilters) => {
  const list = useJournalEntries(filters)
  return { ...list, data: list.data?.entries ?? none }
}

export const journalEntryQuery = (workspaceId: string, id: string) =>
  queryOptions({
    queryKey: ['journal-entry', workspaceId, id],
    queryFn: ({ signal }) => call(journalEntries.one, { params: { id }, signal, ...detailFetchOptions }),
    enabled: workspaceId !== '' && id !== '',
    ...detailQueryRetryOptions,
  })

/**
 * A null id means that no voucher is chosen. `isDisabled` tells that case from loading, because a
 * query that is disabled and has no data counts as pending too.
 */
export function useJournalEntryDetail(id: string | null) {
  const workspaceId = useWorkspaceId()
  const query = useQuery(journalEntryQuery(workspaceId, id ?? ''))
  return {
    ...query,
    workspaceId: workspaceId || null,
    requestPath: id ? `/api/journal-entries/${id}` : null,
    isDisabled: !id || !workspaceId,
  }
}

/** What the next voucher of that day's month would be called. */
export function useNextEntryNumber(day: string) {
  const workspaceId = useWorkspaceId()
  // The key holds the month while the request sends the whole day: 2024-03-05 and 2024-03-28 share
  // `2024-03` and thus one cached answer.
  return useQuery({
    queryKey: ['next-entry-number', workspaceId, day.slice(0, 7)],
    queryFn: ({ signal }) => call(journalEntries.nextNumber, { body: { p_entry_date: day }, signal }),
    enabled: workspaceId !== '' && day !== '',
  })
}

const waits = () =>
  toast('网络不可用，凭证已保存在本机', {
    variant: 'warning',
    description: '恢复连接后会自动提交，请勿清除浏览器数据。',
  })

/**
 * `save` resolves both when the voucher was sent and when it was queued; `isQueued` tells which.
 */
const useSaving = <Draft>(save: (draft: Draft) => Promise<SavedDraft>, done: string) =>
  useMutation({
    // The browser's word on the connection doesn't count: what can't be sent is kept for later.
    networkMode: 'always',
    mutationFn: save,
    onSuccess: ({ isQueued }) => {
      // Nothing has changed at the service yet, so there is nothing to read again, and the message
      // of success would be untrue.
      if (isQueued) return waits()
      void invalidateBooks()
      toast(done, { variant: 'success' })
    },
    onError: (error) => reportError(error, { action: '保存凭证' }),
  })

export const useCreateJournalEntry = () =>
  useSaving((voucher: NewJournalEntry) => saveDraftVoucher(voucher), '凭证保存成功')

/**
 * What a form may change. An edit of a waiting voucher lays these fields over the stored ones, so
 * the others, such as its number, stay as they were queued.
 */
export type VoucherContent = Pick<NewJournalEntry, 'date' | 'description' | 'lines'>

export interface VoucherEdit {
  /** As the form loaded it. */
  entry: JournalEntry
  content: VoucherContent
}

/**
 * `updated_at` is that of the entry as the form loaded it, so the service is told which state the
 * edit started from.
 */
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

/** Also after a failure the screens show where the vouchers stand: somebody else may have been faster. */
const useAct = <Asked, Answer>(
  action: string,
  work: (asked: Asked) => Promise<Answer>,
  done: (answer: Answer) => string,
  description?: string,
) =>
  useMutation({
    mutationFn: work,
    // `done` is given the service's answer rather than what was asked, so a message can name the
    // voucher as it now stands.
    onSuccess: (answer) => {
      void invalidateBooks()
      toast(done(answer), { variant: 'success', description })
    },
    onError: (error) => {
      void invalidateBooks()
      reportError(error, { action })
    },
  })

export const useDeleteJournalEntry = () =>
  useAct(
    '删除凭证',
    ({ id }: JournalEntry) => call(journalEntries.remove, { params: { id } }),
    () => '凭证删除成功',
  )

export const useReverseJournalEntry = () =>
  useAct(
    '冲红',
    ({ id }: JournalEntry) => call(journalEntries.reverse, { params: { id } }),
    () => '凭证冲红成功',
    '已生成冲销凭证，还需审核并过账',
  )

export const useRejectJournalEntry = () =>
  useAct(
    '拒绝凭证',
    ({ entry: { id }, reason }: { entry: JournalEntry; reason: string }) =>
      call(journalEntries.reject, { params: { id }, body: { reason } }),
    () => '凭证已拒绝',
  )

/**
 * Rejecting needs a reason in the body; these steps need only the id, so they can share one call
 * and be taken for many vouchers.
 */
export type PlainStep = Exclude<VoucherStep, 'reject'>

interface StepWords {
  endpoint: (typeof journalEntries)[PlainStep]
  action: string
  done: (entryNumber: string) => string
}

/**
 * Being a `Record` over the steps, it makes the type check fail when a step is added without its
 * endpoint and words.
 */
const steps: Record<PlainStep, StepWords> = {
  submit: { endpoint: journalEntries.submit, action: '提交审核', done: () => '凭证已提交审核' },
  approve: { endpoint: journalEntries.approve, action: '审核凭证', done: () => '凭证审核通过' },
  post: { endpoint: journalEntries.post, action: '过账', done: (number) => `凭证 ${number} 过账成功` },
  unpost: { endpoint: journalEntries.unpost, action: '反过账', done: () => '凭证反过账成功，可以重新编辑' },
}

const takeStep = (step: PlainStep, { id }: JournalEntry): Promise<JournalEntry> =>
  call(steps[step].endpoint, { params: { id } })

export const useVoucherStep = (step: PlainStep) =>
  useAct(
    steps[step].action,
    (entry: JournalEntry) => takeStep(step, entry),
    ({ entry_number }) => steps[step].done(entry_number),
  )

/**
 * The most requests that a batch has open at the same time.
 */
const atOnce = 4

/** Takes many vouchers a step further, a few at a time, and refreshes the books once. Answers how many made it. */
export async function takeStepForAll(step: PlainStep, entries: readonly JournalEntry[]): Promise<number> {
  // A copy, as the workers empty it while the caller's list must stay whole.
  const waiting = [...entries]
  let succeeded = 0
  const work = async () => {
    // All workers draw from the one array. No `await` stands between taking an entry and holding
    // it, so no two get the same. Of ten vouchers four start at once and each worker takes the
    // next when it is free; with two vouchers the other two workers end immediately.
    for (let entry = waiting.shift(); entry; entry = waiting.shift()) {
      try {
        await takeStep(step, entry)
        succeeded += 1
      } catch (error) {
        // Caught for each voucher, so one failure neither stops its worker nor makes `Promise.all`
        // reject. Ten vouchers with two failures give two reports and the answer 8.
        reportError(error, { action: steps[step].action })
      }
    }
  }
  await Promise.all(Array.from({ length: atOnce }, work))
  // Runs after all workers have ended, and also when every step failed, since the vouchers may
  // have been changed elsewhere.
  await invalidateBooks()
  return succeeded
}
