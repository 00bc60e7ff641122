import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { periodName, reopenedFrom } from '#domain/period/periods.ts'
import { isEnterprise } from './reopen-guidance.tsx'

interface BatchReopenDialogProps {
  from: AccountingPeriod
  periods: readonly AccountingPeriod[]
  standard: string | null
  /** Comes true when they are open; the dialog waits for it. */
  onConfirm: () => Promise<unknown>
  onClose: () => void
}

const withDays = (period: AccountingPeriod) => ({
  ...period,
  startDate: period.start_date,
  endDate: period.end_date,
})

/** The way to correct errors in closed periods: open everything since, then go forward and close one after the other. */
export function BatchReopenDialog({ from, periods, standard, onConfirm, onClose }: BatchReopenDialogProps) {
  const affected = reopenedFrom(periods.map(withDays), withDays(from)).sort((one, other) =>
    one.start_date.localeCompare(other.start_date),
  )
  return (
    <ConfirmDialog
      title="确认回溯更正"
      action={`确认回溯 ${affected.length} 个期间`}
      busy="处理中…"
      variant="default"
      onConfirm={onConfirm}
      onClose={onClose}
    >
      <div className="grid gap-3 text-left">
        <p>
          将从 <strong className="text-foreground">{periodName(from)}</strong> 开始，重新开启以下 {affected.length}{' '}
          个已结账期间
        </p>
        <ul className="flex max-h-32 flex-wrap gap-1.5 overflow-y-auto">
          {affected.map((period) => (
            <li key={period.id}>
              <ToneBadge>{periodName(period)}</ToneBadge>
            </li>
          ))}
        </ul>
        <Alert>
          <AlertDescription>
            {isEnterprise(standard) ? (
              <>
                <span className="font-medium">企业准则 — 追溯重述法：</span>重大差错须在历史期间使用「
                <strong>以前年度损益调整</strong>」科目记录更正分录，并重述比较报表。
              </>
            ) : (
              <>
                <span className="font-medium">小企业准则 — 未来适用法：</span>
                差错在对应历史期间直接更正凭证，差异计入当期损益，无需重述历史报表。
              </>
            )}
          </AlertDescription>
        </Alert>
        <div>
          <p>请按以下顺序逐期操作：</p>
          <ol className="list-decimal pl-5">
            <li>进入最早的已开启期间，修正或补录凭证</li>
            <li>完成后重新执行期末结账流程，关闭该期间</li>
            <li>
              依次向后推进 <ArrowRightIcon aria-hidden className="inline size-3.5" />
              ，直至追上当前期间
            </li>
          </ol>
        </div>
      </div>
    </ConfirmDialog>
  )
}
