/*
 * Lets a user pick a report type and a range of days, has the service generate that report, and
 * shows the answer. The page component settles permission and workspace, and Reports holds the
 * choices. A choice only shapes the next request: type and days go out when the button is pressed,
 * and the answer comes back through useReconciliationReports as data. Until there is an answer,
 * the looks table supplies the icon and the sentence for the empty state.
 */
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
import { Card } from '#client/ui/card.tsx'
import { DateRangeFilter } from '#client/ui/date-range-preset-select.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ForbiddenState } from '#client/ui/forbidden-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { TableSkeleton } from '#client/ui/skeleton.tsx'
import { sectionLook, sectionsRow } from '#client/ui/tabs.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import {
  type ReconciliationReportType,
  ReconciliationReportTypes,
  reconciliationReportsApi,
} from '#domain/banking/settlement/api.ts'
import { RegisterOnly } from '../foreign-company-notice.tsx'
import { ReconciliationReportView } from './reconciliation-report-view.tsx'
import { useLastPeriod } from './use-last-period.ts'
import { ReportLabels, useReconciliationReports } from './use-reconciliation-reports.ts'

/**
 * Keyed by the report type, so a type added to the domain will not compile until it has a look
 * here. The description is both a tooltip and the middle of the empty state's sentence, which adds
 * its own full stop; hence none here.
 */
const looks: Readonly<Record<ReconciliationReportType, { icon: Icon; description: string }>> = {
  input_invoice_reconciliation: { icon: ListChecksIcon, description: '查看所有进项发票的付款状态' },
  unpaid_invoices: { icon: ClockCountdownIcon, description: '识别尚未付款的发票' },
  personal_advance_analysis: { icon: HandCoinsIcon, description: '分析疑似个人垫付的发票' },
  supplier_payment_summary: { icon: BuildingsIcon, description: '按供应商统计付款情况' },
}

/** Which purchase invoices are paid, and who probably paid them. */
export default function ReconciliationReportsPage() {
  // Used as the key of Reports. Another workspace mounts it afresh, so a report generated for one
  // company, or days typed for it, cannot stay on the screen under another.
  const company = useWorkspaceId()
  // Asks about the very call that the button makes, so the page and the request depend on the same
  // permission.
  const { may } = usePermissions()
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <RegisterOnly>
        {may(reconciliationReportsApi.generate) ? (
          <Reports key={company} />
        ) : (
          <Card>
            <ForbiddenState what="对账报告" />
          </Card>
        )}
      </RegisterOnly>
    </PageContainer>
  )
}

function Reports() {
  const today = useToday()
  const isMobile = useIsMobile()
  const [type, setType] = useState<ReconciliationReportType>('input_invoice_reconciliation')
  // The name is part of the key under which the preset is kept; under another name the page would
  // forget the last choice and start from the past year.
  const [days, setDays] = useLastPeriod('reconciliation_reports')
  const { data, isLoading, generateReport } = useReconciliationReports()
  // An emptied day is an empty string and is turned into undefined, so the body names no date for
  // that side instead of sending ''.
  const generate = () =>
    generateReport({
      report_type: type,
      date_from: days.startDate || undefined,
      date_to: days.endDate || undefined,
      format: 'json',
    })
  // Built once and placed in one of two spots: beside the types on wide screens, next to the dates
  // on mobile. The two conditions exclude each other, so it is never there twice. Being disabled
  // while loading keeps a second press from starting another run.
  const button = (
    <Button type="button" disabled={isLoading} onClick={generate}>
      {isLoading && <LoadingIndicator label="正在生成" />}
      {isLoading ? '生成中...' : '生成报告'}
    </Button>
  )
  // Skeleton, report and empty state take turns. This relies on generateReport clearing data
  // before it sends; otherwise the old report would stand below the skeleton. After a failed run
  // data is still undefined, so the empty state returns.
  return (
    <>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <nav aria-label="报告类型" className={sectionsRow}>
          {ReconciliationReportTypes.map((name) => (
            <TypeButton key={name} type={name} isChosen={name === type} onChoose={() => setType(name)} />
          ))}
        </nav>
        {!isMobile && button}
      </div>
      <div className="@container">
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a look of its own */}
        <div
          role="group"
          aria-label="报告参数"
          aria-description="选择日期范围生成报告"
          className="flex flex-wrap items-center gap-2 @max-lg:grid @max-lg:grid-cols-2"
        >
          <DateRangeFilter value={days} today={today} onChange={setDays} />
          {isMobile && button}
        </div>
      </div>
      {isLoading && (
        <Card className="p-3">
          <TableSkeleton rows={8} columns={5} />
        </Card>
      )}
      {data && <ReconciliationReportView report={data} />}
      {!data && !isLoading && (
        <EmptyState
          icon={looks[type].icon}
          title="尚未生成报告"
          description={`点击“生成报告”，${looks[type].description}。`}
        />
      )}
    </>
  )
}

interface TypeButtonProps {
  type: ReconciliationReportType
  isChosen: boolean
  onChoose: () => void
}

function TypeButton({ type, isChosen, onChoose }: TypeButtonProps) {
  // Renamed with a capital because JSX takes a lower-case tag for an HTML element.
  const { icon: TypeIcon, description } = looks[type]
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      data-state={isChosen ? 'active' : undefined}
      title={description}
      className={sectionLook}
      onClick={onChoose}
    >
      <TypeIcon aria-hidden className="size-icon" />
      {ReportLabels[type]}
    </button>
  )
}
