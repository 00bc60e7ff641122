import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { usePeriodStep } from '#client/features/period/index.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { accountingPeriodsApi } from '#domain/period/api.ts'
import type { ClosePreflight } from '#domain/period/closing.ts'

interface CloseCardProps {
  workspaceId: string
  preflight: ClosePreflight
  /** Required tasks that aren't completed. */
  missing: number
}

export function CloseCard({ workspaceId, preflight: { period, canClose }, missing }: CloseCardProps) {
  const { may } = usePermissions()
  const { mutate, isPending } = usePeriodStep('close')
  const mayClose = may(accountingPeriodsApi.close)
  const obstacle = obstacleOf({ period, canClose }, missing)
  return (
    <Card role="region" aria-label="结账操作">
      <CardBar title="结账操作" note="完成所有必需任务后，可以关闭当前会计期间" />
      <div className="grid gap-2 p-3">
        <Alert>
          {obstacle ? (
            <WarningIcon aria-hidden className="text-warning" />
          ) : (
            <CheckCircleIcon aria-hidden weight="duotone" className="text-success" />
          )}
          <AlertTitle>{obstacle?.title ?? '准备就绪'}</AlertTitle>
          <AlertDescription>{obstacle?.text ?? (mayClose ? ready : readyForOthers)}</AlertDescription>
        </Alert>
        <Button
          type="button"
          size="lg"
          variant={obstacle ? 'outline' : 'default'}
          disabled={!!obstacle || isPending || !mayClose}
          onClick={() => period && mutate({ body: { p_workspace_id: workspaceId, p_period_id: period.id } })}
        >
          {isPending && <LoadingIndicator label="正在结账" />}
          {isPending ? '结账中...' : '关闭会计期间'}
        </Button>
      </div>
    </Card>
  )
}

const ready = '所有必需任务已完成，可以进行结账'
const readyForOthers = '所有必需任务已完成。您的角色不能关闭会计期间，请通知工作区管理员结账'

function obstacleOf({ period, canClose }: Pick<ClosePreflight, 'period' | 'canClose'>, missing: number) {
  if (!period) return { title: '没有可结账的开放期间', text: '下一个期间开始后，可以在这里结账。' }
  if (missing > 0) return { title: '任务未完成', text: `还需完成 ${missing} 个必需任务` }
  return canClose ? null : { title: '预检未通过', text: '请先处理关账预检阻断项' }
}
