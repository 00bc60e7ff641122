/*
 * Runs a reconciliation as two calls in a row and tracks its stage for the wizard. A run goes from
 * preparing to matching and ends as completed or error; begin leads back to idle.
 */
import { useState } from 'react'
import { useWork } from '#client/core/query/use-write.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { toast } from '#client/ui/toaster.tsx'
import { type SmartReconciliationResult, smartReconciliationApi } from '#domain/banking/settlement/api.ts'
import { describeFailure } from '#domain/failures.ts'

export type Stage = 'idle' | 'preparing' | 'matching' | 'completed' | 'error'
export type ReconciliationRequest = CallInput<typeof smartReconciliationApi.match>['body']

export type OnComplete = (result: SmartReconciliationResult, asked: ReconciliationRequest) => void

/** Prepares and matches, one after the other, and keeps the answer until somebody begins anew. */
export function useReconciliationRun(onComplete: OnComplete) {
  const [stage, setStage] = useState<Stage>('idle')
  const [result, setResult] = useState<SmartReconciliationResult | null>(null)
  // Both calls get the same body, and matching waits for the preparation. If either throws, the
  // rest is skipped and tellFailure sets the error stage.
  const reconcile = async (body: ReconciliationRequest) => {
    setStage('preparing')
    await call(smartReconciliationApi.prepare, { body })
    setStage('matching')
    return call(smartReconciliationApi.match, { body })
  }
  const { mutate } = useWork(reconcile, {
    action: '智能对账',
    done: '对账完成',
    more: ({ customers }) => `共对账 ${customers.length} 个客户`,
    // The caller also gets the request, so it knows which days and direction the answer belongs
    // to.
    onDone: (answer, asked) => {
      setResult(answer)
      setStage('completed')
      onComplete(answer, asked)
    },
    tellFailure: (error) => {
      setStage('error')
      toast('对账失败', { variant: 'error', description: describeFailure(error).text || '未知错误' })
      return true
    },
  })
  return {
    stage,
    result,
    run: mutate,
    begin: () => {
      setStage('idle')
      setResult(null)
    },
    // Changes just the answer held here and sends nothing. Every warning with that customer's name
    // goes; without a result it stays null.
    markHandled: (customer: string) =>
      setResult((present) =>
        present ? { ...present, abnormal: present.abnormal.filter((warning) => warning.customer !== customer) } : null,
      ),
  }
}
