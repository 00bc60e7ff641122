import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { RowAction } from '#client/ui/row-action.tsx'
import { type AccountingPeriod, closingApi } from '#domain/period/api.ts'
import { wordsForNone } from '#domain/period/closing.ts'
import type { PeriodEndTask } from '#domain/period/tasks.ts'

interface NoneNeededActProps {
  task: PeriodEndTask | undefined
  period: AccountingPeriod
}

/** For what no figure can prove: somebody says that the period needs none, or takes that back. */
export function NoneNeededAct({ task, period }: NoneNeededActProps) {
  const { may } = usePermissions()
  const saying = useWrite(closingApi.sayNoneNeeded, {
    action: '更新任务',
    refreshes: ['close-preflight'],
    isStep: true,
  })
  if (task?.noneNeeded === undefined) return null
  const isSaid = task.noneNeeded !== null
  const words = wordsForNone(task.id)
  const say = () => saying.mutate({ params: { id: task.id }, body: { period_id: period.id, is_none_needed: !isSaid } })
  return (
    <RowAction
      disabled={saying.isPending || !may(closingApi.sayNoneNeeded)}
      aria-label={isSaid ? `撤回“${words}”` : undefined}
      className="max-md:text-primary"
      onClick={say}
    >
      {isSaid ? '撤回' : `确认${words}`}
    </RowAction>
  )
}
