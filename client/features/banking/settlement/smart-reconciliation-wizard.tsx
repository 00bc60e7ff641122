/*
 * Leads through a reconciliation in a dialog: choose the days, wait while the run prepares and
 * matches, then read the summary or try again after an error. The stage from useReconciliationRun
 * decides which of these views is drawn, and the views hand their actions back to that hook. The
 * days belong to the caller, whereas the direction is only passed along into the request.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { CircleIcon } from '@phosphor-icons/react/Circle'
import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useToday } from '#client/core/today.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { DateRangePresetSelect } from '#client/ui/date-range-preset-select.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { LoadingIndicator, LoadingLine } from '#client/ui/loading-indicator.tsx'
import { Progress } from '#client/ui/progress.tsx'
import type { InvoiceDirection } from '#domain/banking/invoices/invoice.ts'
import type { SmartReconciliationResult } from '#domain/banking/settlement/api.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { formatAmount } from '#domain/money.ts'
import { AbnormalCollectionWarnings } from './abnormal-collection-warnings.tsx'
import { formatRate } from './collection-rate.tsx'
import { Figures } from './shown-amount.tsx'
import { type OnComplete, type ReconciliationRequest, useReconciliationRun } from './use-reconciliation-run.ts'

/** The page's wizards share the days. */
export interface ReconciledDays {
  /**
   * Either end may be an empty string while somebody is still editing it; whoever sends the days
   * has to check for that first.
   */
  days: DateRange
  onDays: (days: DateRange) => void
}

interface SmartReconciliationWizardProps extends ReconciledDays {
  open: boolean
  onOpenChange: (open: boolean) => void
  onComplete: OnComplete
  /**
   * Set by the caller and sent with the request; the wizard offers no choice of it.
   */
  direction: InvoiceDirection
}

/** What it holds outlives its closing, so a summary can be looked at again. */
export function SmartReconciliationWizard({
  open,
  onOpenChange,
  onComplete,
  direction,
  days,
  onDays,
}: SmartReconciliationWizardProps) {
  // Held here and not inside the dialog's content, so closing the dialog resets neither the stage
  // nor the result. A run that is under way can finish while the dialog is closed.
  const { stage, result, run, begin, markHandled } = useReconciliationRun(onComplete)
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>智能对账向导</DialogTitle>
          <DialogDescription>选择日期范围，系统将自动匹配发票与银行流水</DialogDescription>
        </DialogHeader>
        {stage === 'idle' && <Choices days={days} onDays={onDays} direction={direction} onStart={run} />}
        {(stage === 'preparing' || stage === 'matching') && <Running isMatching={stage === 'matching'} />}
        {stage === 'completed' && result && (
          <Summary result={result} onHandled={markHandled} onAgain={begin} onClose={() => onOpenChange(false)} />
        )}
        {stage === 'error' && (
          <>
            <Alert variant="destructive">
              <AlertDescription>对账过程中发生错误，请重试</AlertDescription>
            </Alert>
            <DialogFooter>
              <Button type="button" onClick={begin}>
                重试
              </Button>
            </DialogFooter>
          </>
        )}
      </DialogContent>
    </Dialog>
  )
}

interface ChoicesProps extends ReconciledDays {
  direction: InvoiceDirection
  /**
   * Called only once both days are filled in.
   */
  onStart: (request: ReconciliationRequest) => void
}

/**
 * Drawn only in the idle stage, so it is mounted afresh after every run, and errors from an
 * earlier attempt do not come back with it.
 */
function Choices({ days, onDays, direction, onStart }: ChoicesProps) {
  const today = useToday()
  const [isChecked, setChecked] = useState(false)
  const form = useRef<HTMLFormElement>(null)
  const { startDate, endDate } = days
  // Gives props to spread into a Field. Before the first attempt there is no error even for an
  // empty day; after it, the error goes as soon as that day is filled in.
  const missing = (day: string) => (isChecked && !day ? { error: '请选择日期' } : {})
  const start = () => {
    // With 2026-01-01 and 2026-01-31 the request goes out at once; with the end empty, nothing is
    // sent and the lines below mark the field.
    if (startDate && endDate) return onStart({ date_from: startDate, date_to: endDate, direction })
    // The errors must be in the DOM before the next line looks for an invalid field. An ordinary
    // state update would be drawn only after this handler, and the first attempt would find
    // nothing to focus.
    flushSync(() => setChecked(true))
    // Takes the first match in document order, so with both days missing the focus goes to the
    // start day.
    form.current?.querySelector<HTMLElement>('[aria-invalid=true]')?.focus()
  }
  return (
    <form
      ref={form}
      noValidate
      className="grid gap-4"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault()
        start()
      }}
    >
      <div className="grid gap-3 sm:grid-cols-2">
        <Field label="开始日期" {...missing(startDate)}>
          <DayInput value={startDate} onChange={(startDate) => onDays({ ...days, startDate })} />
        </Field>
        <Field label="结束日期" {...missing(endDate)}>
          <DayInput value={endDate} onChange={(endDate) => onDays({ ...days, endDate })} />
        </Field>
        <DateRangePresetSelect {...days} today={today} onChange={onDays} className="w-full sm:col-span-2" />
      </div>
      <Button type="submit">🤖 开始智能对账</Button>
    </form>
  )
}

/**
 * The percentages are fixed marks for the two stages, 30 while preparing and 60 while matching,
 * and not a measure of the work done.
 */
function Running({ isMatching }: { isMatching: boolean }) {
  // The keys are there because the elements stand in an array literal. One waiting mark can serve
  // several steps, as an element is just a description of what to draw.
  const [done, waiting] = [
    <CheckCircleIcon key="done" aria-label="已完成" className="size-icon text-success" />,
    <CircleIcon key="waiting" aria-hidden className="size-icon text-muted-foreground" />,
  ]
  const steps = [
    { label: '1. 提取发票数据', mark: done },
    { label: '2. 匹配银行流水', mark: isMatching ? <LoadingIndicator label="进行中" /> : waiting },
    { label: '3. 生成对账报告', mark: waiting },
  ]
  return (
    <div className="grid gap-4">
      <LoadingLine label={isMatching ? '正在智能匹配...' : '正在准备数据...'} />
      <Progress value={isMatching ? 60 : 30} aria-label="对账进度" />
      <ol className="grid gap-2 text-sm">
        {steps.map(({ label, mark }) => (
          <li key={label} className="flex items-center gap-2">
            {mark}
            {label}
          </li>
        ))}
      </ol>
    </div>
  )
}

interface SummaryProps {
  result: SmartReconciliationResult
  /**
   * Warnings are told apart by the customer's name, so that is all the handler gets.
   */
  onHandled: (customer: string) => void
  onAgain: () => void
  onClose: () => void
}

/**
 * The two buttons leave it differently. Starting again discards the result and returns to the
 * choice of days, while closing keeps it, so the next opening shows this summary once more.
 */
const Summary = ({ result: { summary, abnormal }, onHandled, onAgain, onClose }: SummaryProps) => (
  <div className="grid gap-4">
    <p className="flex items-center gap-2 font-medium">
      <CheckCircleIcon aria-hidden className="size-5 text-success" />
      对账完成
    </p>
    <section className="overflow-hidden rounded-card border [&>div]:border-b-0">
      <h3 className="border-b bg-muted/40 px-table-cell-x py-2 font-medium text-sm">汇总</h3>
      <Figures
        figures={[
          { label: '净应收', value: formatAmount(summary.total_net) },
          { label: '实收', value: formatAmount(summary.total_received), tone: 'success' },
          { label: '未收', value: formatAmount(summary.unpaid), tone: 'destructive' },
          { label: '回款率', value: formatRate(summary.rate) },
        ]}
      />
    </section>
    <AbnormalCollectionWarnings warnings={abnormal} onHandled={onHandled} />
    <DialogFooter>
      <Button type="button" variant="outline" onClick={onAgain}>
        重新对账
      </Button>
      <Button type="button" onClick={onClose}>
        查看详情
      </Button>
    </DialogFooter>
  </div>
)
