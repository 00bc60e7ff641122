/*
 * Leads somebody from a chosen file to imported opening balances. useOpeningFile yields the parsed
 * rows, usePlacedRows maps them to the company's chart, and the preview shows the result.
 * Confirming first asks the service what is present, puts a question if something would be
 * replaced, and then runs the import. An answer that lists missing accounts swaps the preview for
 * that list, and the next press repeats the import with leave to open them. Closing keeps the
 * state; only a successful import or the reset button clears it.
 */
import { FileArrowUpIcon } from '@phosphor-icons/react/FileArrowUp'
import { InfoIcon } from '@phosphor-icons/react/Info'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { useState } from 'react'
import { reportError, showWarning } from '#client/core/errors/report.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { notPossible } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Field, FieldName } from '#client/ui/field.tsx'
import { FileButton } from '#client/ui/file-button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { addMonths, type Day, firstOfMonth, isDay } from '#domain/dates.ts'
import { ownWords } from '#domain/failures.ts'
import { type OpeningSet, openingBalancesApi } from '#domain/ledgers/api.ts'
import type { NewAccountOfFile } from '#domain/ledgers/new-accounts.ts'
import { useImportOpeningBalances } from './import-opening-balances.ts'
import { GapQuestion, PlaceQuestions } from './import-questions.tsx'
import { NewAccounts } from './new-accounts.tsx'
import { OpeningBalancePreview, totalsOf } from './opening-balance-preview.tsx'
import { createOpeningBalanceTemplate } from './opening-balance-template.ts'
import { type Placed, usePlacedRows } from './placed-rows.ts'
import { useOpeningFile } from './use-opening-file.ts'

export interface OpeningBalanceImportDialogProps {
  open: boolean
  /**
   * Also called with false by the form itself after an import that succeeded, so the owner must
   * really close it then.
   */
  onOpenChange: (open: boolean) => void
  /**
   * Sent with the import; the lazy dialog also uses it as key, so another company starts with an
   * empty form.
   */
  workspaceId: string
  /**
   * Runs before the dialog is closed and emptied, and not at all after a refusal or an error.
   */
  onSuccess?: () => void
}

/** Keeps what was chosen while it is closed. */
export function OpeningBalanceImportForm({
  open,
  onOpenChange,
  workspaceId,
  onSuccess,
}: OpeningBalanceImportDialogProps) {
  // Without this right the file button and the confirm button are disabled, while the template can
  // still be downloaded.
  const { canEdit } = usePermissions()
  const today = useToday()
  const chosen = useOpeningFile()
  const { file, rows, isReading } = chosen
  // The rows keep their own codes in useOpeningFile; the places and answers live in this hook, so
  // both have to be cleared together.
  const { placed, forget } = usePlacedRows(rows)
  const [baseDate, setBaseDate] = useState('')
  // Not null while the question about replacing is shown; it holds the count and the day that the
  // question names.
  const [replaced, setReplaced] = useState<OpeningSet | null>(null)
  // Filled from the service's answer. While it isn't empty, the preview and its questions are
  // hidden, and the confirm button opens these accounts.
  const [lacking, setLacking] = useState<readonly NewAccountOfFile[]>([])
  const importing = useImportOpeningBalances()
  // Worked out anew on each render, so the field's error and the disabled button can't disagree.
  const dayProblem = problemOfDay(baseDate, today)

  // Needed after success because the form stays mounted when closed: otherwise the next opening
  // would show the file just imported.
  const reset = () => {
    chosen.clear()
    forget()
    setLacking([])
    setBaseDate('')
  }
  const run = async (opensAccounts = false) => {
    if (!placed) return
    // Takes away the sentence left by an earlier attempt, so that a second failure isn't mistaken
    // for the first.
    chosen.tell('')
    // Without a day the month before this one counts: on 2026-01-15 this gives the first of
    // December 2025, hence year 2025 and month 12. Starting from the first of the month keeps the
    // length of the months out of it.
    const month = baseDate || addMonths(firstOfMonth(today), -1)
    // A stated '2025-12-31' splits into three numbers, of which the day is dropped here; it
    // travels whole in asOfDate.
    const [year = 0, monthOfYear = 0] = month.split('-').map(Number)
    if (!baseDate) warnOfDefault(year, monthOfYear)
    try {
      // An empty field becomes undefined, so the request carries no day at all instead of an empty
      // text.
      const asOfDate = baseDate || undefined
      const asked = { workspaceId, year, month: monthOfYear, asOfDate, balances: rowsToSend(placed), opensAccounts }
      const { success, new_accounts = [] } = await importing.mutateAsync(asked)
      // Stored before success is looked at, because a refusal is what brings the list. An answer
      // without one empties it, which brings the preview back.
      setLacking(new_accounts)
      if (!success) return
    } catch (error) {
      // The dialog stays open with file, places and day untouched, so the same lines can be sent
      // again.
      return chosen.tell(ownWords(error, '导入失败'))
    }
    onSuccess?.()
    onOpenChange(false)
    reset()
  }
  /** What a colleague has typed isn't replaced without a question. */
  const confirming = useWork(
    async () => {
      // Asked at the moment of the press, since colleagues may have entered balances after this
      // dialog was opened. Nothing is imported until the question is answered.
      const present = await call(openingBalancesApi.present)
      if (present.accounts > 0) setReplaced(present)
      else void run()
    },
    { action: '导入期初余额' },
  )
  // The preview gains a column for the places or two for the year in these cases, and needs the
  // wider dialog.
  const isWide = placed?.isMoved || placed?.rows.some(({ yearDebit }) => yearDebit)
  // Covers both the look at what is present and the import itself; meanwhile the dialog can't be
  // closed, and neither file nor day can be changed.
  const isBusy = importing.isPending || confirming.isPending

  return (
    <Dialog open={open} onOpenChange={(next) => !isBusy && onOpenChange(next)}>
      <DialogContent className={isWide ? 'sm:max-w-5xl' : 'sm:max-w-2xl'}>
        <DialogHeader>
          <DialogTitle>导入期初余额</DialogTitle>
          <DialogDescription>上传 .xlsx 或 CSV 文件以导入期初余额数据</DialogDescription>
        </DialogHeader>
        <TemplateNotice />
        <Field label="建账基准日" error={dayProblem} hint={<BaseDateHint />}>
          <DayInput label="建账基准日" max={today} value={baseDate} disabled={isBusy} onChange={setBaseDate} />
        </Field>
        <div className="grid gap-1.5">
          <FieldName label="选择文件" />
          <div className="flex flex-wrap items-center gap-2">
            <FileButton
              label="选择文件"
              accept=".xlsx,.csv"
              disabled={!canEdit || isReading || isBusy}
              onFile={(next) => {
                // Missing accounts and answers about places belong to the former file's codes and
                // would be wrong for the next one.
                setLacking([])
                forget()
                chosen.choose(next)
              }}
            >
              <FileArrowUpIcon aria-hidden />
              <span className="truncate">{file?.name ?? '选择 .xlsx 或 CSV 文件'}</span>
            </FileButton>
            {file && !rows && (
              <Button type="button" disabled={isReading} onClick={() => void chosen.read(file)}>
                {isReading ? '解析中...' : '解析文件'}
              </Button>
            )}
            {file && (
              <Button type="button" size="sm" variant="ghost" disabled={isBusy} onClick={reset}>
                重置
              </Button>
            )}
          </div>
        </div>
        {chosen.problem && (
          <Alert variant="destructive">
            <WarningIcon aria-hidden />
            <AlertDescription>{chosen.problem}</AlertDescription>
          </Alert>
        )}
        {placed && lacking.length === 0 && (
          <>
            {placed.doubts.length > 0 && <PlaceQuestions {...placed} />}
            {placed.gap && <GapQuestion gap={placed.gap} holder={placed.gapHolder} onName={placed.nameGapHolder} />}
            <OpeningBalancePreview placed={placed} />
          </>
        )}
        {lacking.length > 0 && <NewAccounts accounts={lacking} />}
        {importing.isPending && (
          <Alert>
            <LoadingIndicator label="正在导入" />
            <AlertDescription>正在导入期初余额数据,请稍候...</AlertDescription>
          </Alert>
        )}
        <DialogFooter>
          <Button type="button" variant="outline" disabled={isBusy} onClick={() => onOpenChange(false)}>
            取消
          </Button>
          <Button
            type="button"
            disabled={
              !placed ||
              placed.open > 0 ||
              isBusy ||
              !canEdit ||
              dayProblem !== undefined ||
              !totalsOf(placed.rows).isBalanced
            }
            onClick={() => (lacking.length > 0 ? void run(true) : confirming.mutate())}
          >
            {importing.isPending
              ? '导入中...'
              : lacking.length > 0
                ? `创建 ${lacking.length} 个科目并导入`
                : '确认导入'}
          </Button>
        </DialogFooter>
        {replaced && (
          <ConfirmDialog
            title="替换现有的期初余额？"
            action="替换并导入"
            onConfirm={() => void run()}
            onClose={() => setReplaced(null)}
          >
            现有 {replaced.accounts} 个科目已录入期初余额（截至 {replaced.as_of_date}
            ），导入后将全部由文件中的余额替换。
          </ConfirmDialog>
        )}
      </DialogContent>
    </Dialog>
  )
}

/** The places are sent as they were seen, unless all accounts have the same codes here. */
const rowsToSend = ({ rows, isMoved }: Placed) =>
  rows.map(({ codeInFile, accountCode, ...row }) => ({
    accountCode: codeInFile,
    ...row,
    ...(isMoved && { place: accountCode }),
  }))

/**
 * An empty day is no problem, since the month before is then used. Days are compared as text,
 * which works because year, month and day stand in that order with leading zeros: '2026-02-01' >
 * '2026-01-31'.
 */
function problemOfDay(day: string, today: Day): string | undefined {
  if (day === '') return undefined
  if (!isDay(day)) return '请选择有效的日期'
  return day > today ? '建账基准日不能晚于今天' : undefined
}

/**
 * Only tells which month was assumed; the import goes on without waiting for an answer.
 */
const warnOfDefault = (year: number, month: number) =>
  showWarning(
    `未填写建账基准日，将使用默认值：${year}年${month}月最后一天。如需使用正确的历史日期，请关闭对话框后填写建账基准日再导入。`,
    { duration: 8000 },
  )

const BaseDateHint = () => (
  <>
    就是你<strong>上一套账的最后一天</strong>。比如你从 2026 年 1 月开始用本系统， 就填 <strong>2025-12-31</strong>
    。这个日期决定了哪些数据算"期初"、 哪些算"本期发生"，填错了报表会出问题。不确定就填上一年的 12 月 31 日。
  </>
)

function TemplateNotice() {
  const download = async () => {
    // The click drops the promise, so a failure has to be caught here, including that of loading
    // the workbook writer on demand.
    try {
      downloadBlob(await createOpeningBalanceTemplate(), '期初余额导入模板.xlsx')
      toast('模板下载成功', { variant: 'success' })
    } catch {
      reportError(notPossible('模板下载失败'))
    }
  }
  return (
    <Alert>
      <InfoIcon aria-hidden />
      <AlertDescription>
        首次使用?{' '}
        <Button type="button" variant="link" className="h-auto px-0" onClick={() => void download()}>
          下载导入模板
        </Button>{' '}
        以了解正确的文件格式
      </AlertDescription>
    </Alert>
  )
}
