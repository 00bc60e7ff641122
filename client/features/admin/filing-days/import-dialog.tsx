/*
 * Lets an operator paste a year's deadlines as JSON and shows what became of them. On submit the
 * text is parsed and given a year if it has none, then sent by the import hook, whose answer goes
 * up to the page and comes back as the report prop. Faults in the text itself are told in a toast
 * and send nothing. A document refused by the service arrives as a report too, with its issues
 * listed in the dialog.
 */
import { Fragment, type ReactNode } from 'react'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { isRecord } from '#domain/records.ts'
import type { TaxCalendarImportReport } from '#domain/tax/calendar/admin-api.ts'
import { useBulkImportTaxCalendar } from './use-admin-tax-calendar.ts'

/**
 * The page starts its text with this, so it must stay valid JSON. It names its own year, and that
 * year is sent even when another is chosen on the page.
 */
export const sampleDocument = `{
  "year": 2027,
  "replace_existing": true,
  "source": "ai",
  "monthly_periods": [
    { "month": 1, "due_date": "2027-01-20", "is_quarterly": true, "note": "小规模季度申报" },
    { "month": 2, "due_date": "2027-02-25" },
    { "month": 3, "due_date": "2027-03-16" }
  ],
  "special_events": [
    { "event_key": "cit_annual", "display_name": "企业所得税汇算清缴", "start_date": "2027-01-01", "end_date": "2027-05-31" }
  ]
}`

/** Line by line, what each field takes. */
const fields = [
  { year: '：年份；', replace_existing: '：为 true 时覆盖已有非手工记录' },
  { source: '：可选 ai/official/manual；', 'monthly_periods[].month': '：1-12' },
  { 'monthly_periods[].due_date': '：必须为 YYYY-MM-DD 格式' },
  { 'special_events[].event_key': '：必须是允许的事项编码' },
]

/** The document as it was pasted, for the year at hand where it names none. */
function readDocument(text: string, year: number): Record<string, unknown> {
  // Malformed text throws a SyntaxError here, which submit turns into a toast.
  const document: unknown = JSON.parse(text)
  // Valid JSON may still be a list or a bare number. "[1]" parses, fails this check and takes the
  // same way out as malformed text.
  if (!isRecord(document)) throw new SyntaxError('需要一个 JSON 对象')
  // The year comes after the spread so that it wins over the pasted one. With || a year of 0, null
  // or an empty string counts as missing too: { "year": 0 } sent from 2027 becomes { "year": 2027
  // }. Other values go through unchanged for the service to judge.
  return { ...document, year: document.year || year }
}

/**
 * A titled box used for the hints, the result and the faults; isBad gives it the destructive look.
 */
const Notice = ({ title, isBad, children }: { title: string; isBad?: boolean; children: ReactNode }) => (
  <Alert variant={isBad ? 'destructive' : 'default'}>
    <AlertTitle>{title}</AlertTitle>
    <AlertDescription>{children}</AlertDescription>
  </Alert>
)

/**
 * Shows one of two answers: faults when ok is falsy, otherwise the counts and any reasons for
 * skipping.
 */
function ImportReport({ report }: { report: TaxCalendarImportReport }) {
  // A refusal need not carry an ok field, and a missing one counts as false. The counts are read
  // only after this return, since a refusal may lack them.
  if (!report.ok)
    return (
      <Notice title="校验失败" isBad>
        <ul>
          {report.issues?.map(({ section, index, field, message }) => {
            // Gives for instance "[monthly_periods#0] due_date: 日期有误". The index is compared with
            // null, not tested for truth, so the first entry keeps its #0; without a section a
            // question mark stands in.
            const text = `[${section ?? '?'}${index === null ? '' : `#${index}`}] ${field}: ${message}`
            return <li key={text}>{text}</li>
          })}
        </ul>
      </Notice>
    )
  const { periods_inserted, periods_updated, periods_skipped, events_inserted, events_updated, events_skipped } = report
  return (
    <Notice title="导入完成">
      <p>
        月度税期：插入 {periods_inserted}，更新 {periods_updated}，跳过 {periods_skipped}
      </p>
      <p>
        特殊事项：插入 {events_inserted}，更新 {events_updated}，跳过 {events_skipped}
      </p>
      <p>重算任务数：{report.regenerated_tasks}</p>
      {report.skipped_reasons.length > 0 && (
        <>
          <p>跳过原因：</p>
          <ul className="list-disc pl-4">
            {report.skipped_reasons.map(({ section, key, reason }) => (
              <li key={`${section}/${key}`}>
                {section}/{key}: {reason}
              </li>
            ))}
          </ul>
        </>
      )}
    </Notice>
  )
}

/**
 * The dialog keeps neither text nor report itself, only the state of the running request.
 */
interface TaxCalendarImportDialogProps {
  year: number
  /** Kept by the page, so that both are still there when the dialog opens again. */
  text: string
  onType: (text: string) => void
  report: TaxCalendarImportReport | undefined
  /**
   * Called for refused documents as well as for imported ones.
   */
  onReport: (report: TaxCalendarImportReport) => void
  onClose: () => void
}

export function TaxCalendarImportDialog({
  year,
  text,
  onType,
  report,
  onReport,
  onClose,
}: TaxCalendarImportDialogProps) {
  const importing = useBulkImportTaxCalendar()
  // Only a new answer replaces the report, so after a parsing fault the previous one remains on
  // view.
  function submit() {
    // Catches what readDocument throws. A failed request doesn't end up here, because mutate
    // doesn't throw it; the hook's tellFailure speaks for that.
    try {
      importing.mutate(readDocument(text, year), { onSuccess: onReport })
    } catch (error) {
      toast('JSON 解析失败', { variant: 'error', description: (error as Error).message })
    }
  }
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent className="max-w-2xl">
        <DialogHeader>
          <DialogTitle>批量导入年度税期 (AI 友好)</DialogTitle>
          <DialogDescription>粘贴 JSON 一次性导入全年税期。系统将自动重新计算所有工作区的待办任务。</DialogDescription>
        </DialogHeader>
        <Field label="JSON 数据">
          <Textarea
            rows={14}
            spellCheck={false}
            className="font-mono text-xs"
            value={text}
            onChange={({ target }) => onType(target.value)}
          />
        </Field>
        <Notice title="提示">
          <p>字段说明：</p>
          <ul className="text-xs leading-5">
            {fields.map((line) => (
              <li key={Object.keys(line)[0]}>
                ·{' '}
                {Object.entries(line).map(([name, meaning]) => (
                  <Fragment key={name}>
                    <code>{name}</code>
                    {meaning}
                  </Fragment>
                ))}
              </li>
            ))}
          </ul>
        </Notice>
        {report && <ImportReport report={report} />}
        <DialogFooter>
          <Button type="button" variant="outline" onClick={onClose}>
            关闭
          </Button>
          <Button type="button" disabled={importing.isPending} onClick={submit}>
            {importing.isPending && <LoadingIndicator label="正在导入" />}
            提交导入
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
