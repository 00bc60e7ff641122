import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { lazy, Suspense, useState } from 'react'
import { useNavigate } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { DateRangePresetSelect } from '#client/ui/date-range-preset-select.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { FilterBar, FilterDay } from '#client/ui/filter-bar.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { LoadingSkeleton, Skeleton } from '#client/ui/skeleton.tsx'
import type { BusinessVatInvoiceStatistics } from '#domain/banking/invoices/api.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { RegisterOnly } from '../foreign-company-notice.tsx'
import { useBusinessVatInvoiceStatistics } from './invoice-data.ts'
import { PayableCard, RatesCard, SmallScalePayableCard, SummaryCard } from './statistics-cards.tsx'

const TrendChart = lazy(async () => ({ default: (await import('./trend-chart.tsx')).TrendChart }))

const allDays: DateRange = { startDate: '', endDate: '' }

export default function BusinessVatInvoiceStatisticsPage() {
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <RegisterOnly>
        <StatisticsOfDays />
      </RegisterOnly>
    </PageContainer>
  )
}

function StatisticsOfDays() {
  const [applied, setApplied] = useState(allDays)
  const statistics = useBusinessVatInvoiceStatistics({
    date_from: applied.startDate || undefined,
    date_to: applied.endDate || undefined,
  })
  const isAll = applied.startDate === '' && applied.endDate === ''
  return (
    <>
      <RangeFilter onApply={setApplied} />
      <ListState list={statistics} what="发票统计" loading={<LoadingSkeleton count={2} />}>
        {(statistics) => (isAll && isEmpty(statistics) ? <EmptyRegister /> : <Statistics {...statistics} />)}
      </ListState>
    </>
  )
}

/** Typed days count once they are applied, so that no half-typed range is summed up. */
function RangeFilter({ onApply }: { onApply: (days: DateRange) => void }) {
  const today = useToday()
  const [days, setDays] = useState(allDays)
  const apply = (chosen: DateRange) => {
    setDays(chosen)
    onApply(chosen)
  }
  return (
    <FilterBar
      actions={
        <>
          <Button type="button" variant="outline" onClick={() => apply(allDays)}>
            重置
          </Button>
          <Button type="button" onClick={() => apply(days)}>
            应用筛选
          </Button>
        </>
      }
    >
      <FilterDay label="开始日期" value={days.startDate} onChange={(startDate) => setDays({ ...days, startDate })} />
      <FilterDay label="结束日期" value={days.endDate} onChange={(endDate) => setDays({ ...days, endDate })} />
      <DateRangePresetSelect {...days} today={today} onChange={apply} />
    </FilterBar>
  )
}

const isEmpty = ({ summary }: BusinessVatInvoiceStatistics): boolean => !summary.output && !summary.input

function EmptyRegister() {
  const navigate = useNavigate()
  return (
    <EmptyState
      icon={ChartBarIcon}
      title="暂无统计数据"
      description="还没有录入发票记录。请先录入发票后再查看统计分析。"
      action={{ label: '去录入发票', onClick: () => void navigate('/invoices') }}
    />
  )
}

function Statistics({ summary: { output, input }, trend, tax_rate_distribution }: BusinessVatInvoiceStatistics) {
  const isSmallScale = useWorkspace().currentWorkspace?.taxpayer_type === 'small_scale'
  return (
    <>
      <div className="@container">
        <div className="grid @min-2xl:grid-cols-2 @min-5xl:grid-cols-3 gap-3 @min-2xl:[&>:nth-child(3)]:@max-5xl:col-span-2">
          <SummaryCard direction="output" totals={output} />
          <SummaryCard direction="input" totals={input} />
          {isSmallScale
            ? output && <SmallScalePayableCard outputTax={output.total_tax} />
            : output && input && <PayableCard outputTax={output.total_tax} inputTax={input.total_tax} />}
        </div>
      </div>
      {trend.length > 0 && (
        <Card>
          <CardBar title="月度趋势" note="最近 12 个月的发票金额趋势" />
          <div className="px-3 py-4">
            <Suspense fallback={<Skeleton className="h-75" />}>
              <TrendChart trend={trend} />
            </Suspense>
          </div>
        </Card>
      )}
      {tax_rate_distribution.length > 0 && <RatesCard rates={tax_rate_distribution} />}
    </>
  )
}
