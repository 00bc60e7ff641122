/*
 * Reads the list of submitted policies and sends the two decisions on them. The list is read under
 * the same family name that both decisions pass in refreshes, which ties a decision to the list it
 * changes.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { toast } from '#client/ui/toaster.tsx'
import { type PolicySubmissionStatus, policyReviewApi } from '#domain/legal/regulations/submissions.ts'

const family = 'admin-policy-submissions'

/**
 * 'all' is not sent as a status: spreading false adds no key. Page 2 of 'pending' asks for { page:
 * 2, page_size: 20, status: 'pending' }, page 2 of 'all' for the first two alone.
 */
export const useAdminPolicySubmissions = (status: PolicySubmissionStatus | 'all', page: number) =>
  useRead(family, policyReviewApi.list, { query: { page, page_size: 20, ...(status !== 'all' && { status }) } })

/** An answer isn't always the one that was hoped for. */
const outcomes: Partial<Record<PolicySubmissionStatus, () => void>> = {
  duplicate: () => toast('该链接已有法规源在跟踪，工单已标记为重复'),
  suspected_duplicate: () => toast('检测到高相似政策，请复核后决定是否仍然收录', { variant: 'warning' }),
}

/** The page is read before it answers. */
const timeoutMs = 180_000

export const useAcceptPolicySubmission = () =>
  useWork((asked: CallInput<typeof policyReviewApi.accept>) => call(policyReviewApi.accept, { ...asked, timeoutMs }), {
    action: '收录政策线索',
    // An accepted call can still answer duplicate or suspected_duplicate. For these, done gives no
    // text and onDone shows the toast from outcomes; for other statuses done gives the text and
    // onDone finds nothing to call, so no answer gets both messages.
    done: ({ status }) => (outcomes[status] ? undefined : '政策已收录，文档与分块已进入知识库管线'),
    onDone: ({ status }) => outcomes[status]?.(),
    refreshes: [family, 'admin-regulation-sources', 'admin-regulation-health', 'admin-regulation-candidates'],
  })
export const useRejectPolicySubmission = () =>
  useWrite(policyReviewApi.reject, { action: '驳回政策线索', done: '已驳回该线索', refreshes: [family] })
