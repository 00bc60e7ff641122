/*
 * Reads the queue of verification requests and sends the decisions on them. Approval and rejection
 * share one write and differ in their wording. A decision that came too late, or for a company
 * whose identity has changed, becomes a warning and a new reading of the queue.
 */
import { refresh } from '#client/core/cache/client.ts'
import { showWarning } from '#client/core/errors/report.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import {
  ALREADY_DECIDED,
  IDENTITY_CHANGED,
  type VerificationFilter,
  verificationQueueApi,
} from '#domain/admin/companies/verifications.ts'
import { failureFrom } from '#domain/failures.ts'
import { verificationsFamily } from '../families.ts'

/**
 * The queue page names this limit of 50 in its own text, so the two have to change together.
 */
export const useVerificationQueue = (status: VerificationFilter, limit = 50) =>
  useRead(verificationsFamily, verificationQueueApi.list, { query: { status, limit } })

export const isAlreadyDecided = (error: unknown): boolean => failureFrom(error).code === ALREADY_DECIDED

/** Somebody else was faster, which is no failure: the queue is read anew. */
function reportOvertaken(error: unknown): boolean {
  const { code, message } = failureFrom(error)
  // False says that nothing has been told here, which is the answer for other failures.
  if (code !== ALREADY_DECIDED && code !== IDENTITY_CHANGED) return false
  showWarning(code === ALREADY_DECIDED ? '这条申请已被其他管理员处理，队列已刷新' : message)
  void refresh([verificationsFamily])
  return true
}

const useDecision = (action: string, done: string) =>
  useWrite(verificationQueueApi.decide, {
    action,
    done,
    tellFailure: reportOvertaken,
    refreshes: [verificationsFamily, 'workspace-verification'],
  })

export const useApproveVerification = () => useDecision('批准企业认证申请', '已通过，该工作区认证生效')
export const useRejectVerification = () => useDecision('驳回企业认证申请', '已驳回，理由会展示给申请方')
