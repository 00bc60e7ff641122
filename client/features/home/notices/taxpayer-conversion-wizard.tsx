import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { type ReactNode, useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useUpdateWorkspace } from '#client/core/workspace-changes/update-workspace.ts'
import { useInitializeYearPeriods } from '#client/features/period/index.ts'
import { useGeneralRates, useSmallScaleLevy } from '#client/features/workspaces/index.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Progress } from '#client/ui/progress.tsx'
import type { RevenueStatus } from '#domain/dashboard/api.ts'
import { yearOf } from '#domain/dates.ts'
import { inTenThousands, quotaUsed } from './revenue.ts'

const steps = ['当前状态', '转换影响', '确认转换', '转换完成']

const consequencesFor = (levy: string, rates: string) => [
  ['申报周期变更', '从季度申报改为月度申报'],
  ['增值税税率变化', `从${levy}改为税率${rates}`],
  ['进项税额可抵扣', '取得专用发票后可抵扣进项税额'],
]

const changes = ['将纳税人类型改为“一般纳税人”', '将申报周期改为“月报”', '建议初始化新的月度会计期间']

const asGeneral = {
  taxpayer_type: 'general',
  tax_filing_period: 'monthly',
  annual_revenue_threshold_status: 'converted',
} as const

interface WizardProps {
  /** As it was when the wizard was opened. */
  revenueStatus: RevenueStatus
  onClose: () => void
}

/** Explains what becomes different for a general taxpayer, and makes the company one. */
export function TaxpayerConversionWizard({ revenueStatus, onClose }: WizardProps) {
  const [step, setStep] = useState(1)
  const workspaceId = useWorkspaceId()
  const year = yearOf(useToday())
  const isExceeded = revenueStatus.status === 'exceeded'
  const converting = useUpdateWorkspace({
    action: '转换纳税人',
    successMessage: '已成功转换为一般纳税人',
    onSaved: () => setStep(4),
  })
  const opening = useInitializeYearPeriods()
  const back = (
    <Button type="button" variant="outline" disabled={converting.isPending} onClick={() => setStep(step - 1)}>
      上一步
    </Button>
  )
  const next = (
    <Button type="button" onClick={() => setStep(step + 1)}>
      下一步
    </Button>
  )
  return (
    <Dialog open onOpenChange={(open) => !open && !converting.isPending && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>纳税人类型转换</DialogTitle>
          <DialogDescription>小规模纳税人转为一般纳税人</DialogDescription>
        </DialogHeader>
        <Place step={step} />
        <div className="min-h-54 text-sm">
          {step === 1 && <PresentState status={revenueStatus} />}
          {step === 2 && <Consequences />}
          {step === 3 && <Changes />}
          {step === 4 && <Outcome />}
        </div>
        <DialogFooter>
          {step > 1 && step < 4 && back}
          {step < 3 && next}
          {step === 3 && (
            <Button
              type="button"
              variant={isExceeded ? 'destructive' : 'default'}
              disabled={converting.isPending}
              onClick={() => converting.mutate(asGeneral)}
            >
              {converting.isPending && <LoadingIndicator />}
              确认转换
            </Button>
          )}
          {step === 4 && (
            <>
              <Button type="button" variant="outline" onClick={onClose}>
                稍后再说
              </Button>
              <Button
                type="button"
                disabled={opening.isPending}
                onClick={() => opening.mutate({ workspaceId, year, taxpayerType: 'general' })}
              >
                {opening.isPending && <LoadingIndicator />}
                初始化会计期间
              </Button>
            </>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

const Place = ({ step }: { step: number }) => (
  <div className="grid gap-2">
    <ol className="flex flex-wrap justify-between gap-x-3 text-xs">
      {steps.map((name, place) => (
        <li
          key={name}
          aria-current={place + 1 === step ? 'step' : undefined}
          className={place < step ? 'font-medium text-primary' : 'text-muted-foreground'}
        >
          {place + 1}. {name}
        </li>
      ))}
    </ol>
    <Progress aria-label="转换进度" size="xs" value={(step / steps.length) * 100} />
  </div>
)

const Row = ({ name, children }: { name: string; children: ReactNode }) => (
  <div className="flex items-center justify-between gap-3">
    <dt className="text-muted-foreground">{name}</dt>
    <dd className="font-medium tabular-nums">{children}</dd>
  </div>
)

function PresentState({ status }: { status: RevenueStatus }) {
  const isExceeded = status.status === 'exceeded'
  const used = quotaUsed(status)
  return (
    <div className="grid gap-3">
      <dl className="grid gap-2">
        <Row name="当前纳税人类型">
          <ToneBadge>小规模纳税人</ToneBadge>
        </Row>
        <Row name="滚动12个月销售额">{inTenThousands(status)}万元</Row>
        <Row name="一般纳税人门槛">500万元</Row>
        <Row name="额度使用">
          <span className={cn(isExceeded && 'text-destructive')}>{used}%</span>
        </Row>
      </dl>
      <Progress
        aria-label="额度使用"
        size="md"
        value={Number(used)}
        className={cn(isExceeded && '[&>div]:bg-destructive')}
      />
      {isExceeded && (
        <Alert variant="destructive">
          <AlertDescription>
            您的销售额已超过500万元门槛，应在超标次月的申报期内办理一般纳税人登记，自超标当期1日起生效（国家税务总局公告2026年第2号）。
          </AlertDescription>
        </Alert>
      )}
    </div>
  )
}

const Consequences = () => (
  <div className="grid gap-3">
    <h3 className="font-semibold">转换后的主要变化</h3>
    <dl className="grid gap-2.5">
      {consequencesFor(useSmallScaleLevy(), useGeneralRates()).map(([title, text]) => (
        <div key={title}>
          <dt className="font-medium">{title}</dt>
          <dd className="text-muted-foreground">{text}</dd>
        </div>
      ))}
    </dl>
  </div>
)

const Changes = () => (
  <div className="grid gap-2">
    <p className="font-medium">确认转换后，系统将：</p>
    <ul className="grid list-disc gap-1 pl-5 text-muted-foreground">
      {changes.map((change) => (
        <li key={change}>{change}</li>
      ))}
    </ul>
  </div>
)

const Outcome = () => (
  <div role="status" className="grid justify-items-center gap-2 py-4 text-center">
    <CheckCircleIcon aria-hidden weight="duotone" className="size-10 text-success" />
    <p className="font-semibold text-base">转换成功</p>
    <p className="text-muted-foreground">
      您已成功登记为一般纳税人。
      <br />
      建议立即初始化新的月度会计期间。
    </p>
  </div>
)
