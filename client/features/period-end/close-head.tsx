import { LockSimpleIcon } from '@phosphor-icons/react/LockSimple'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { usePeriodClosing } from '#client/features/period/index.ts'
import { PageActions } from '#client/ui/page-actions.tsx'
import { accountingPeriodsApi } from '#domain/period/api.ts'
import type { ClosePreflight } from '#domain/period/closing.ts'
import { periodName } from '#domain/period/periods.ts'
import { type PeriodEndTask, progressOf } from '#domain/period/tasks.ts'

interface CloseHeadProps {
  preflight: ClosePreflight
  tasks: readonly PeriodEndTask[]
}

/** Which period is to be closed, what is still in the way, and the closing itself. */
export function CloseHead({ preflight: { period, canClose }, tasks }: CloseHeadProps) {
  const { may } = usePermissions()
  const { close, question, isPending } = usePeriodClosing()
  const { missing, done } = progressOf(tasks)
  if (!period)
    return (
      <header>
        <h2 className="font-semibold text-base">没有可结账的开放期间</h2>
        <p className="text-muted-foreground text-sm">已开始的期间都已结账；需要更正时，可在下方重新开启。</p>
      </header>
    )
  const obstacle = obstacleOf(missing, canClose)
  const mayClose = may(accountingPeriodsApi.close)
  return (
    <section aria-label="结账操作" className="flex flex-wrap items-center gap-x-4 gap-y-2">
      <div className="flex flex-wrap items-baseline gap-x-3">
        <h2 className="font-semibold text-base">当前会计期间：{periodName(period)}</h2>
        <p className="text-muted-foreground text-xs tabular-nums">
          期间：{period.start_date} 至 {period.end_date}
        </p>
      </div>
      <div className="ml-auto flex items-center gap-3 max-md:w-full max-md:justify-between">
        <p
          role="status"
          title={`结账进度：${done}/${tasks.length} 项任务。完成所有必需任务后，可以关闭当前会计期间`}
          className="text-muted-foreground text-xs"
        >
          <span className="font-medium text-foreground">{obstacle?.title ?? '准备就绪'}</span>{' '}
          {obstacle ? obstacle.text : mayClose ? ready : readyForOthers}
        </p>
        <PageActions
          main={{
            label: isPending ? '结账中...' : '关闭会计期间',
            icon: LockSimpleIcon,
            isDisabled: !!obstacle || !mayClose,
            isBusy: isPending,
            run: () => close(period),
          }}
        />
      </div>
      {question}
    </section>
  )
}

const ready = '所有必需任务已完成，可以进行结账'
export const readyForOthers = '所有必需任务已完成。您的角色不能关闭会计期间，请通知工作区管理员结账'

/** What keeps the period from being closed by anybody. */
export function obstacleOf(missing: number, canClose: boolean): { title: string; text?: string } | undefined {
  if (missing > 0) return { title: `还差 ${missing} 项` }
  return canClose ? undefined : { title: '预检未通过', text: '请先处理关账预检阻断项' }
}
