import { TrendUpIcon } from '@phosphor-icons/react/TrendUp'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { useState } from 'react'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { cn } from '#client/ui/cn.ts'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { Progress } from '#client/ui/progress.tsx'
import type { RevenueStatus } from '#domain/dashboard/api.ts'
import { useTogether } from '../together.tsx'
import { Notice, NoticeAct } from './notice.tsx'
import { inTenThousands, quotaUsed, useDismissRevenueAlert, useRevenueStatus } from './revenue.ts'
import { useDismissal } from './use-dismissal.ts'

const TaxpayerConversionWizard = lazyPart(
  async () => (await import('./taxpayer-conversion-wizard.tsx')).TaxpayerConversionWizard,
)

/** Warns a small-scale taxpayer before it has to register as a general one, and leads through the change. */
export function TaxpayerThresholdAlert() {
  const { data: status, isLoading } = useRevenueStatus()
  const areAllThere = useTogether(isLoading)
  const [isDismissed, hide] = useDismissal()
  const workspace_id = useWorkspaceId()
  const dismissing = useDismissRevenueAlert()
  // The change takes the alert away; its wizard stays until somebody closes it.
  const [shown, setShown] = useState<RevenueStatus | null>(null)
  const isNeeded = status && status.status !== 'safe' && status.status !== 'converted'
  const dismiss = () => {
    hide()
    dismissing.mutate({ params: { workspace_id } })
  }
  return (
    <>
      {areAllThere && isNeeded && !isDismissed && (
        <Threshold status={status} onOpen={() => setShown(status)} onDismiss={dismiss} />
      )}
      {shown && <TaxpayerConversionWizard revenueStatus={shown} onClose={() => setShown(null)} />}
    </>
  )
}

interface ThresholdProps {
  status: RevenueStatus
  onOpen: () => void
  onDismiss: () => void
}

function Threshold({ status, onOpen, onDismiss }: ThresholdProps) {
  const isExceeded = status.status === 'exceeded'
  const used = quotaUsed(status)
  return (
    <Notice
      tone={isExceeded ? 'destructive' : 'warning'}
      icon={isExceeded ? WarningIcon : TrendUpIcon}
      title={isExceeded ? '销售额已超标' : '销售额接近一般纳税人门槛'}
      badges={<ToneBadge tone={isExceeded ? 'destructive' : 'warning'}>{isExceeded ? '必须转换' : '预警'}</ToneBadge>}
      text={status.recommendation}
      more={
        <span className="flex flex-wrap items-center gap-x-3 tabular-nums">
          滚动12个月销售额 <span className="text-foreground">{inTenThousands(status)}万 / 500万</span>
          <Progress
            aria-label="额度使用"
            size="sm"
            value={Number(used)}
            className={cn('w-48', isExceeded ? '[&>div]:bg-destructive' : '[&>div]:bg-warning')}
          />
          已使用 {used}%
        </span>
      }
      onDismiss={onDismiss}
    >
      <NoticeAct variant={isExceeded ? 'destructive' : 'outline'} onPress={onOpen}>
        查看详情
      </NoticeAct>
      <NoticeAct isQuiet onPress={onDismiss}>
        稍后提醒
      </NoticeAct>
    </Notice>
  )
}
