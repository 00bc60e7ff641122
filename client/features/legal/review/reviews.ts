/*
 * Gathers the reads and writes for contract reviews. Submitting uploads the file, starts the
 * review through the agent chat and hands back an id, which useContractReview can then poll until
 * the review ends. The writes name the cached families they make stale, so lists and open reviews
 * are read again without the screens asking.
 */
import { useEffect, useRef } from 'react'
import { forgetPrevious, refresh } from '#client/core/cache/client.ts'
import { uploadFile } from '#client/core/files/upload.ts'
import { usePages } from '#client/core/query/use-pages.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { classifyError } from '#domain/failures.ts'
import { contractReviewsApi } from '#domain/legal/review/api.ts'
import type { ReviewPerspective } from '#domain/legal/review/catalogues.ts'
import { type ContractReview, isUnderReview } from '#domain/legal/review/records.ts'
import { sendAgentChat } from '../../agent/index.ts'

/**
 * Reads and refreshes must use the same names: a refresh under another name would leave the old
 * data on screen.
 */
const families = { list: 'contract-reviews', one: 'contract-review' } as const

/** Twenty at a time, the newest first. */
export const useContractReviews = () =>
  usePages(families.list, {}, async ({ signal, offset }) => {
    const { reviews: rows, total } = await call(contractReviewsApi.list, { query: { limit: 20, offset }, signal })
    return { rows, total }
  })

/**
 * Milliseconds between two reads of a review that is still running.
 */
const pause = 3000
/**
 * Refused and missing reviews won't come back by asking again; other failures may pass, so polling
 * goes on after them.
 */
const isGone = (error: Error | null): boolean =>
  error !== null && ['PERMISSION', 'NOT_FOUND'].includes(classifyError(error))

/** Asks again until the review has ended; the history then tells of its end too. */
export function useContractReview(id: string | undefined) {
  // The id may be undefined before a review is chosen. The empty parameter only satisfies the
  // types, as enabled keeps the read from running.
  const review = useRead(
    families.one,
    contractReviewsApi.one,
    { params: { id: id ?? '' } },
    {
      enabled: id !== undefined,
      ...forgetPrevious,
      // Three cases: a review that is gone stops the polling, one not yet loaded or still running
      // is read again after 3000 ms, and one that has ended stops it.
      refetchInterval: ({ state: { data, error } }) => {
        if (isGone(error)) return false
        return !data || isUnderReview(data as ContractReview) ? pause : false
      },
    },
  )
  const status = review.data?.status
  // Remembers the status seen by the last effect. A ref, because changing it must not cause
  // another render.
  const before = useRef(status)
  useEffect(() => {
    // Only the step from running to ended refreshes the list. A review that had already ended when
    // first loaded has no earlier status, so it causes none.
    const wasUnderReview = before.current !== undefined && isUnderReview({ status: before.current })
    if (wasUnderReview && status && !isUnderReview({ status })) void refresh([families.list])
    before.current = status
  }, [status])
  return review
}

export const useReviewPlaybooks = () => useRead('review-playbooks', contractReviewsApi.playbooks).data?.playbooks ?? []

interface Submission {
  file: File
  perspective: ReviewPerspective
  focus: string
  playbookId: string | null
}

export const useSubmitContractReview = (onDone: (submitted: { reviewId: string; fileName: string }) => void) =>
  useWork(
    async ({ file, perspective, focus, playbookId }: Submission) => {
      // Must come first, since the chat needs the url; if the upload fails, nothing is submitted.
      const { url } = await uploadFile(file, undefined, 'documents')
      const { review_id, session_id } = await sendAgentChat({
        question: '请审查这份合同',
        module: 'contract_review',
        attachment_urls: [url],
        review_perspective: perspective,
        ...(focus.trim() && { review_custom_prompt: focus.trim() }),
        ...(playbookId && { playbook_id: playbookId }),
        idempotency_key: crypto.randomUUID(),
      })
      // Prefers review_id and falls back to session_id when the answer has none.
      return { reviewId: review_id ?? session_id ?? '', fileName: file.name }
    },
    { action: '提交审查', done: '合同已提交，AI 分析中…', refreshes: [families.list], onDone },
  )

export const useAskReviewQuestion = () =>
  useWork(
    ({ reviewId, question }: { reviewId: string; question: string }) =>
      sendAgentChat({ question, module: 'contract_review', review_id: reviewId }),
    { action: '追问', refreshes: [families.one] },
  )

export const useConfirmContractReview = () =>
  useWrite(contractReviewsApi.confirm, {
    action: '确认审查',
    done: '审查已确认，AI 正在学习您的反馈',
    refreshes: [families.one, families.list],
  })

export const useDeleteContractReview = (onDone: (reviewId: string) => void) =>
  useWrite(contractReviewsApi.remove, {
    action: '删除审查',
    done: '审查报告已删除',
    refreshes: [families.list],
    // The answer itself isn't needed; the id comes from the request, so the caller learns which
    // review to close.
    onDone: (_, { params }) => onDone(params.id),
  })
