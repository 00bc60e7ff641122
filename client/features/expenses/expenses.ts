/*
 * Gives the expense screens their access to the server: hooks that read claims and categories,
 * hooks that create a claim or move it on, and two requests to the agent chat. Reads are filed
 * under family names, and the writes pass such names as `refreshes`, so both sides have to agree
 * on the spelling. useFirstCategories joins a read with a write: it creates the categories when
 * none were found, reads them again and tells the caller how long to wait.
 */
import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState } from 'react'
import { bookFamilies } from '#client/core/books.ts'
import { usePages } from '#client/core/query/use-pages.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { detailFetchOptions, detailQueryRetryOptions } from '#client/core/request/detail-query.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { type ExpenseCategory, expenseCategoriesApi, expenseClaimsApi } from '#domain/expenses/api.ts'
import type { ExpenseClaimStatus } from '#domain/expenses/statuses.ts'
import { sendAgentChat } from '../agent/index.ts'

/**
 * The plural is the family of the list, the singular that of one claim. They have to match the
 * name given to usePages and the first part of the query key in useExpenseClaim.
 */
export const claimFamilies = ['expense-claims', 'expense-claim']

/** The newest first, a page more each time that the end comes into view. */
export const useExpenseClaims = (query: { status?: ExpenseClaimStatus | undefined } = {}) =>
  usePages('expense-claims', query, async ({ signal, ...place }) => {
    // `place` is whatever usePages passes besides the signal. It is spread last, so it wins over a
    // filter of the same name.
    const { claims: rows, total } = await call(expenseClaimsApi.list, { query: { ...query, ...place }, signal })
    return { rows, total }
  })

/**
 * A query without an id or a workspace is disabled and has nothing to show, yet it counts as
 * pending; `isDisabled` lets a caller tell that from a read under way. The workspace is part of
 * the key, so two workspaces don't share a cached claim.
 */
export function useExpenseClaim(id: string | undefined) {
  const workspaceId = useWorkspaceId()
  const query = useQuery({
    queryKey: ['expense-claim', workspaceId, id],
    // The fallback is there for the type: without an id, `enabled` keeps the query from starting
    // by itself.
    queryFn: ({ signal }) => call(expenseClaimsApi.one, { params: { id: id ?? '' }, signal, ...detailFetchOptions }),
    enabled: workspaceId !== '' && !!id,
    // News leads here when somebody else has changed it.
    staleTime: 0,
    ...detailQueryRetryOptions,
  })
  return {
    ...query,
    workspaceId: workspaceId || null,
    requestPath: id ? `/api/expense-claims/${id}` : null,
    isDisabled: !id || !workspaceId,
  }
}

/**
 * One array for all renders, so that `data` keeps its identity while there is nothing to show. A
 * literal in the hook would be new each time and rerun whatever depends on it.
 */
const noCategories: ExpenseCategory[] = []

export function useExpenseCategories() {
  const { data, ...query } = useRead('expense-categories', expenseCategoriesApi.list)
  // An empty list can mean that nothing has been read yet, that the read failed or that there are
  // none. Callers who need the difference have to look at `isPending` as well, as
  // useFirstCategories does.
  return { ...query, data: data?.categories ?? noCategories }
}

export const useInitializeExpenseCategories = () =>
  useWrite(expenseCategoriesApi.initialize, { action: '准备费用类别', refreshes: ['expense-categories'] })

/** A company's first claim needs categories to choose from. Where they can't be made, the form opens all the same. */
export function useFirstCategories(isWanted: boolean, categories: ReturnType<typeof useExpenseCategories>) {
  const preparation = useInitializeExpenseCategories()
  const [hasTried, setTried] = useState(false)
  const { data, isPending, failureCount, refetch } = categories
  const areMissing = !isPending && data.length === 0 && !hasTried
  // As an effect event it sees the latest mutation and `refetch`, without the effect below having
  // to name them and run again when they change.
  const prepare = useEffectEvent(async () => {
    // The failure is swallowed so that the two steps below still run and the wait comes to an end.
    await preparation.mutateAsync().catch(() => undefined)
    // With `cancelRefetch: false` a read already under way is joined rather than started over.
    await refetch({ cancelRefetch: false })
    // Set after the second read. Any earlier, `areMissing` would turn false while the list is
    // still empty, and the form would open without the new categories. It also prevents a second
    // attempt.
    setTried(true)
  })
  useEffect(() => {
    if (isWanted && areMissing) void prepare()
  }, [isWanted, areMissing])
  // Only the first attempt of the read holds the form back: at a failureCount of 1 this is false,
  // though the query may still be pending between retries.
  const isFirstRead = isPending && failureCount === 0
  return isWanted && (isFirstRead || areMissing)
}

export const useCreateExpenseClaim = (tellFailure?: (error: unknown) => boolean) =>
  useWrite(expenseClaimsApi.create, {
    action: '保存报销单',
    refreshes: claimFamilies,
    ...(tellFailure && { tellFailure }),
  })

export const useChangeExpenseClaim = () =>
  useWrite(expenseClaimsApi.update, { action: '保存报销单', refreshes: claimFamilies })

/** Phones tell of these steps in shorter words. */
export const useSubmitExpenseClaim = (done?: string) =>
  useWrite(expenseClaimsApi.submit, {
    action: '提交报销单',
    done: done ?? (({ claim_number }) => `报销单 ${claim_number} 已提交审核`),
    refreshes: claimFamilies,
  })

export const useApproveExpenseClaim = (done = '报销单已通过') =>
  useWrite(expenseClaimsApi.approve, { action: '通过报销单', done, refreshes: claimFamilies })

export const useRejectExpenseClaim = (done = '报销单已驳回') =>
  useWrite(expenseClaimsApi.reject, { action: '驳回报销单', done, refreshes: claimFamilies })

/**
 * Unlike the other claim writes this one passes `bookFamilies`, since a reimbursement also creates
 * a voucher, as its default message says.
 */
export const useReimburseExpenseClaim = (done = '报销单已报销，凭证已自动生成') =>
  useWrite(expenseClaimsApi.reimburse, {
    action: '确认报销',
    done,
    refreshes: bookFamilies,
  })

export const useDeleteExpenseClaim = (done = '报销单已删除') =>
  useWrite(expenseClaimsApi.remove, { action: '删除报销单', done, refreshes: claimFamilies })

/** What an invoice says, in the words of a line. */
export const recognizeExpenseInvoice = ({ file_url, mime_type }: { file_url: string; mime_type: string }) =>
  sendAgentChat({ question: '识别这张报销发票', module: 'expense_claim', attachment_urls: [file_url], mime_type })

export const useSuggestExpenseCategory = () =>
  useWork(
    async ({ description, amount, seller }: { description: string; amount?: string; seller?: string }) => {
      // An empty amount or seller is left out of the request. The text '0' is not empty and is
      // sent.
      const reply = await sendAgentChat({
        question: description,
        module: 'expense_claim',
        ...(amount && { expense_amount: amount }),
        ...(seller && { expense_seller: seller }),
      })
      // These defaults step in for undefined only; a null in the reply passes through as null.
      const { suggested_category_id = null, suggested_category_name = null, reasoning = '', evidence_count = 0 } = reply
      // Anything but a number counts as 0, a value for which CategoryProposal shows no percentage.
      const confidence = typeof reply.confidence === 'number' ? reply.confidence : 0
      const { source = 'ai' } = reply
      return { suggested_category_id, suggested_category_name, confidence, reasoning, source, evidence_count }
    },
    { action: '推荐费用类别' },
  )
