import { useNavigate } from 'react-router'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { type AccountingPeriod, closingApi } from '#domain/period/api.ts'
import type { ClosePoint } from '#domain/period/close-points.ts'
import { addressIn } from './addresses.ts'
import { useProfitTransfer } from './quick-actions.tsx'

export interface NextStep {
  label: '损益结转' | '锁定' | '继续'
  isNext: boolean
  isDisabled: boolean
  run: () => void
}

/** What leads on with a point of the closing; nothing where no page settles it. */
export function useNextStep({ task, route }: ClosePoint, period: AccountingPeriod): NextStep | undefined {
  const navigate = useNavigate()
  const { may } = usePermissions()
  const visiting = useWrite(closingApi.visitTask, { action: '更新任务', refreshes: ['close-preflight'] })
  const transfer = useProfitTransfer(period)
  if (task?.id === 'profit-transfer' && task.status === 'in-progress') {
    const isDisabled = transfer.isPending || !transfer.isAllowed
    return { label: '损益结转', isNext: true, isDisabled, run: transfer.run }
  }
  if (task?.status === 'pending') return { label: '锁定', isNext: false, isDisabled: true, run: () => undefined }
  const page = task?.route ?? route
  if (!page || task?.status === 'error') return undefined
  const isOpen = task?.status === 'in-progress'
  const address = addressIn(page, period, isOpen && task.id === 'voucher-review' ? 'pending' : 'all')
  return {
    label: '继续',
    isNext: true,
    isDisabled: visiting.isPending,
    run() {
      // A visit proves nothing where somebody has to say that none is needed.
      if (isOpen && task.noneNeeded === undefined && may(closingApi.visitTask))
        visiting.mutate({ params: { id: task.id }, body: { period_id: period.id } })
      void navigate(address)
    },
  }
}
