/*
 * Offers a choice of accounting period, reads that period's income statement and puts its figures
 * into the tax form on request. The read starts as soon as a period is known, whether by default
 * or by choice, so the fill button merely passes on what has already arrived. The refresh button
 * reads the books again without touching the form. Source and dates of the figures are shown
 * beneath.
 */
import { ArrowClockwiseIcon } from '@phosphor-icons/react/ArrowClockwise'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { useState } from 'react'
import { showSuccess, showWarning } from '#client/core/errors/report.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useAccountingPeriods } from '#client/features/period/index.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { FieldHint } from '#client/ui/field.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { describeFailure } from '#domain/failures.ts'
import { defaultReportPeriod } from '#domain/ledgers/report-periods.ts'
import { periodName } from '#domain/period/periods.ts'
import type { IncomeFigures } from '#domain/tax/calculations/income-tax-request.ts'
import { useIncomeStatementBasis } from './calculations.ts'

/** Takes the figures of a period's income statement into the form. */
export function FillFromBooks({ onFill }: { onFill: (figures: IncomeFigures) => void }) {
  const today = useToday()
  const periods = useAccountingPeriods(useWorkspaceId())
  const [chosen, choosePeriod] = useState<string>()
  // A choice made by hand wins over the default, and `chosen` stays `undefined` until there is
  // one, so the default can still appear once the periods have loaded. With no periods the id is
  // an empty string, which keeps the read from starting and both buttons disabled.
  const periodId = chosen ?? defaultReportPeriod(periods.data ?? [], today)?.id ?? ''
  const [isFilled, setFilled] = useState(false)
  const { data, error, isFetching, refetch } = useIncomeStatementBasis(periodId)
  // Filling is held back during a refetch too, so that figures about to be replaced are not taken
  // over.
  const isIdle = periodId !== '' && !isFetching

  function fill() {
    // The button can be pressed without data, for instance after a failed read. The warning then
    // names the reason if there is an error, and otherwise stands without a description.
    if (!data) {
      const description = error ? describeFailure(error).text : undefined
      return showWarning('无法提取数据，请检查是否有已过账的凭证', { description })
    }
    // The form receives the figures alone; the source is used just for the message and the note
    // under the buttons.
    onFill(data.figures)
    setFilled(true)
    showSuccess(`数据已从${data.source}提取`)
  }

  return (
    <section aria-label="从账簿提取数据" className="col-span-2 grid gap-2 rounded-card border p-3">
      <div className="flex items-center justify-between gap-2">
        <h3 className="font-medium text-sm">从账簿提取数据</h3>
        {isFilled && (
          <ToneBadge tone="success" className="gap-1">
            <CheckCircleIcon aria-hidden className="size-3.5" />
            已提取
          </ToneBadge>
        )}
      </div>
      <FieldHint>选择会计期间后，系统将自动从利润表提取财务数据，无需手动输入</FieldHint>
      <div className="flex gap-2">
        <Choice
          label="选择会计期间"
          className="min-w-0 flex-1"
          placeholder="请选择会计期间"
          disabled={periods.isPending}
          value={periodId}
          options={(periods.data ?? []).map((period) => ({ value: period.id, label: periodName(period) }))}
          onChange={choosePeriod}
        />
        <Button type="button" variant="outline" disabled={!isIdle} onClick={fill}>
          {isFetching && <LoadingIndicator label="正在读取利润表" />}
          提取数据
        </Button>
        <Button
          type="button"
          variant="ghost"
          size="icon"
          title="刷新数据"
          aria-label="刷新数据"
          disabled={!isIdle}
          onClick={() => void refetch()}
        >
          <ArrowClockwiseIcon aria-hidden />
        </Button>
      </div>
      {data && (
        <p className="text-muted-foreground text-xs">
          数据来源: {data.source}
          <br />
          期间: {data.start} 至 {data.end}
        </p>
      )}
    </section>
  )
}
