import { ArrowsClockwiseIcon } from '@phosphor-icons/react/ArrowsClockwise'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { ProhibitIcon } from '@phosphor-icons/react/Prohibit'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { CheckSeverity, CheckStatus, ClosePreflight, ClosePreflightCheck } from '#domain/period/closing.ts'

const severities: Record<CheckSeverity, { label: string; tone: Tone; box: string }> = {
  info: { label: '信息', tone: 'neutral', box: 'bg-muted/40' },
  warning: { label: '警告', tone: 'warning', box: 'border-warning/30 bg-warning/5' },
  blocker: { label: '阻断', tone: 'destructive', box: 'border-destructive/30 bg-destructive/5' },
}

const results: Record<CheckStatus, { label: string; tone: Tone }> = {
  pass: { label: '通过', tone: 'success' },
  fail: { label: '未通过', tone: 'destructive' },
  waived: { label: '已豁免', tone: 'neutral' },
}

interface PreflightCardProps {
  preflight: ClosePreflight
  isRunning: boolean
  onRun: () => unknown
}

export function PreflightCard({ preflight, isRunning, onRun }: PreflightCardProps) {
  const { checks, canClose: isReady } = preflight
  return (
    <Card role="region" aria-label="关账预检清单" className="@container">
      <CardBar title="关账预检清单" note="关账前自动检查试算、过账、对账、证据和税务复核状态" />
      <div className="grid gap-2 p-3">
        <Button type="button" variant="outline" disabled={isRunning} onClick={() => void onRun()}>
          {isRunning ? <LoadingIndicator label="正在运行预检" /> : <ArrowsClockwiseIcon aria-hidden />}
          重新运行预检
        </Button>
        {checks.length === 0 && <p className="py-2 text-muted-foreground text-sm">当前暂无预检结果，请先运行预检。</p>}
        {checks.length > 0 && (
          <ul className="grid gap-1.5 @min-xl:grid-cols-2">
            {checks.map((check) => (
              <Check key={check.checkKey} {...check} />
            ))}
          </ul>
        )}
        <Alert>
          {isReady ? (
            <CheckCircleIcon aria-hidden weight="duotone" className="text-success" />
          ) : (
            <ProhibitIcon aria-hidden className="text-destructive" />
          )}
          <AlertTitle>{isReady ? '可以关账' : '不可关账'}</AlertTitle>
          <AlertDescription>
            {isReady ? '预检已通过，可以继续关闭当前会计期间。' : '存在未处理的阻断项，请处理后重新运行预检。'}
          </AlertDescription>
        </Alert>
      </div>
    </Card>
  )
}

const Check = ({ checkKey, message, severity, status }: ClosePreflightCheck) => (
  <li className={cn('rounded-button border px-2.5 py-1.5 text-sm', status === 'fail' && severities[severity].box)}>
    <div className="flex flex-wrap items-center justify-between gap-x-2 gap-y-0.5">
      <span>{message}</span>
      <span className="flex gap-1">
        <ToneBadge tone={status === 'fail' ? severities[severity].tone : 'neutral'}>
          {severities[severity].label}
        </ToneBadge>
        <ToneBadge tone={results[status].tone}>{results[status].label}</ToneBadge>
      </span>
    </div>
    <p className="truncate font-mono text-muted-foreground text-xs leading-4">{checkKey}</p>
  </li>
)
