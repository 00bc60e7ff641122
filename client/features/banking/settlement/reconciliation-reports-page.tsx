import type { Icon } from '@phosphor-icons/react'
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { ClockCountdownIcon } from '@phosphor-icons/react/ClockCountdown'
import { HandCoinsIcon } from '@phosphor-icons/react/HandCoins'
import { ListChecksIcon } from '@phosphor-icons/react/ListChecks'
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardTitle } from '#client/ui/card.tsx'
import { DateRangeFilter } from '#client/ui/date-range-preset-select.tsx'
import { ForbiddenState } from '#client/ui/forbidden-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { TableSkeleton } from '#client/ui/skeleton.tsx'
import {
  type ReconciliationReportType,
  ReconciliationReportTypes,
  reconciliationReportsApi,
} from '#domain/banking/settlement/api.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { ReconciliationReportView } from './reconciliation-report-view.tsx'
import { ReportLabels, useReconciliationReports } from './use-reconciliation-reports.ts'

const looks: Readonly<Record<ReconciliationReportType, { icon: Icon; description: string }>> = {
  input_invoice_reconciliation: { icon: ListChecksIcon, description: '查看所有进项发票的付款状态' },
  unpaid_invoices: { icon: ClockCountdownIcon, description: '识别尚未付款的发票' },
  personal_advance_analysis: { icon: HandCoinsIcon, description: '分析疑似个人垫付的发票' },
  supplier_payment_summary: { icon: BuildingsIcon, description: '按供应商统计付款情况' },
}

/** Which purchase invoices are paid, and who probably paid them. */
export default function ReconciliationReportsPage() {
  const company = useWorkspaceId()
  const { may } = usePermissions()
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      {may(reconciliationReportsApi.generate) ? (
        <Reports key={company} />
      ) : (
        <Card>
          <ForbiddenState what="对账报告" />
        </Card>
      )}
    </PageContainer>
  )
}

function Reports() {
  const today = useToday()
  const [type, setType] = useState<ReconciliationReportType>('input_invoice_reconciliation')
  const [days, setDays] = useState<DateRange>({ startDate: '', endDate: '' })
  const { data, isLoading, generateReport } = useReconciliationReports()
  const generate = () =>
    generateReport({
      report_type: type,
      date_from: days.startDate || undefined,
      date_to: days.endDate || undefined,
      format: 'json',
    })
  return (
    <>
      <div className="@container">
        <div className="grid grid-cols-2 gap-2 @min-4xl:grid-cols-4 @min-4xl:gap-3">
          {ReconciliationReportTypes.map((name) => (
            <TypeCard key={name} type={name} isChosen={name === type} onChoose={() => setType(name)} />
          ))}
        </div>
      </div>
      <Card className="@container">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2 pr-2 pl-table-cell-x">
          <CardTitle>报告参数</CardTitle>
          <span className="text-muted-foreground text-xs">选择日期范围生成报告</span>
          <div className="flex flex-wrap items-center gap-2 @min-4xl:ml-auto @max-lg:grid @max-lg:w-full @max-lg:grid-cols-2">
            <DateRangeFilter value={days} today={today} onChange={setDays} />
            <Button type="button" disabled={isLoading} onClick={generate}>
              {isLoading && <LoadingIndicator label="正在生成" />}
              {isLoading ? '生成中...' : '生成报告'}
            </Button>
          </div>
        </div>
      </Card>
      {isLoading && (
        <Card className="p-3">
          <TableSkeleton rows={8} columns={5} />
        </Card>
      )}
      {data && <ReconciliationReportView report={data} />}
    </>
  )
}

interface TypeCardProps {
  type: ReconciliationReportType
  isChosen: boolean
  onChoose: () => void
}

function TypeCard({ type, isChosen, onChoose }: TypeCardProps) {
  const { icon: TypeIcon, description } = looks[type]
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onClick={onChoose}
      className="focus-ring flex items-start gap-2.5 rounded-card border bg-card px-3 py-2.5 text-left shadow-sm hover:bg-accent/50 aria-pressed:border-primary aria-pressed:ring-1 aria-pressed:ring-primary"
    >
      <TypeIcon aria-hidden weight="duotone" className="mt-0.5 size-5 shrink-0 text-primary" />
      <span className="min-w-0">
        <span className="block font-medium text-sm">{ReportLabels[type]}</span>
        <span className="block text-muted-foreground text-xs">{description}</span>
      </span>
    </button>
  )
}
