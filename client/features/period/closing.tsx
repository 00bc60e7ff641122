import { type ReactNode, useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { periodName } from '#domain/period/periods.ts'
import { usePeriodStep } from './periods.ts'

/** Closes a period; while it runs only after a question, which the caller has to show. */
export function usePeriodClosing() {
  const today = useToday()
  const { mutate, mutateAsync, isPending } = usePeriodStep('close')
  const [asked, setAsked] = useState<AccountingPeriod>()
  const inputOf = ({ workspace_id, id }: AccountingPeriod) => ({
    body: { p_workspace_id: workspace_id, p_period_id: id },
  })
  const question: ReactNode = asked && (
    <ConfirmDialog
      title={`${periodName(asked)}尚未结束`}
      action="仍要关闭"
      busy="结账中..."
      onConfirm={() => mutateAsync(inputOf(asked))}
      onClose={() => setAsked(undefined)}
    >
      该期间到 {asked.end_date} 才结束。关闭后，此后发生的业务不能再记入本期；需要补记时须先重新开启。
    </ConfirmDialog>
  )
  const close = (period: AccountingPeriod) => (period.end_date < today ? mutate(inputOf(period)) : setAsked(period))
  return { close, question, isPending }
}
