/*
 * Lays out a single task from top to bottom: its status, its progress, the handoff message, the
 * cards for what is asked now, and the records beneath. Everything is derived from the task passed
 * in; the panel keeps no state of its own. NowAsked picks the cards by status and by which results
 * the task already carries. A decision goes to the service through useDecision, and the panel
 * moves on when it is drawn with a changed task. The hints and marks about differences rest on the
 * same areDifferencesClosed, so they agree with each other.
 */
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { XIcon } from '@phosphor-icons/react/X'
import { apiUrl } from '#client/core/settings.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ProgressSteps } from '#client/ui/progress-steps.tsx'
import { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import { areDifferencesClosed, isReadyForDataConfirmation } from '#domain/tax/corrections/differences.ts'
import { TaxCorrectionStatusLabels, taxCorrectionProgress } from '#domain/tax/corrections/statuses.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { Acceptance, AcceptanceForm, Archive, Archiving } from './acceptance.tsx'
import { formatTaxAmount } from './amounts.ts'
import { CostItems } from './cost-items.tsx'
import { FieldMappings } from './field-mappings.tsx'
import { Handoff, useSpokenHandoff } from './handoff.tsx'
import { CardWarning, Decide, Folded, Line } from './parts.tsx'
import { PortalStep } from './portal-step.tsx'
import { PreflightCard } from './preflight-card.tsx'
import { Receipt, ReceiptForm, SubmissionConfirmation } from './submission.tsx'
import { currentActionOf, useDecision } from './tasks.ts'
import { Timeline } from './timeline.tsx'

interface TaskProps {
  task: TaxCorrectionTask
}

/** One yearly correction: how far it has come, what it now asks of the person, and below that what it rests on. */
export function TaxCorrectionTaskPanel({ task, onLeave }: TaskProps & { onLeave: () => void }) {
  useSpokenHandoff(task)
  // In this status DataConfirmation already draws the field mappings, so the folded copy further
  // down is left out; otherwise they would appear twice. The flag also gives the status badge its
  // primary tone.
  const isToConfirm = task.status === 'WAITING_FOR_DATA_CONFIRMATION'
  return (
    <section aria-label="报税更正任务" className="flex min-w-0 flex-1 flex-col bg-sidebar/40 @5xl:border-l">
      <header className="grid shrink-0 gap-0.5 border-b bg-background py-1.5 pr-2 pl-4">
        <div className="flex items-center gap-3">
          <h3 className="shrink-0 font-semibold text-sm">{task.fiscal_year} 报税更正任务</h3>
          <ToneBadge tone={isToConfirm ? 'primary' : 'neutral'}>{TaxCorrectionStatusLabels[task.status]}</ToneBadge>
          <Button
            type="button"
            variant="ghost"
            size="sm"
            className="ml-auto font-normal text-muted-foreground"
            onClick={onLeave}
          >
            返回会话
            <XIcon aria-hidden />
          </Button>
        </div>
        <p className="flex flex-wrap gap-x-4 text-muted-foreground text-xs">
          <span>{task.workbook?.file_name ?? '等待通过当前 Agent 载入唯一最新版底稿'}</span>
          <span>当前处于独立任务上下文，切换会话后自动返回普通会话。</span>
        </p>
      </header>
      <div className="@container min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <div className="grid grid-cols-1 gap-3 p-4">
          <Progress task={task} />
          {task.user_handoff && currentActionOf(task)?.status !== 'blocked' && (
            <div role="status" className="rounded-card border border-warning/40 bg-warning/10 py-2 pr-2 pl-3 text-sm">
              <Handoff message={task.user_handoff.message} />
            </div>
          )}
          <NowAsked task={task} />
          <Card className="divide-y">
            <Differences task={task} />
            {task.field_mappings.length > 0 && !isToConfirm && (
              <Folded name="填报确认" summary={<span>{task.field_mappings.length} 个门户字段</span>}>
                <FieldMappings task={task} />
              </Folded>
            )}
            <CostItems {...task} />
            <Timeline task={task} />
          </Card>
        </div>
      </div>
    </section>
  )
}

function Progress({ task }: TaskProps) {
  // The labels and the current place come from the same array, so the index always fits the
  // labels. With no current step findIndex gives -1, which marks none of them.
  const steps = taxCorrectionProgress(task.status)
  return (
    <ProgressSteps
      label="任务进度"
      steps={steps.map(({ label }) => label)}
      current={steps.findIndex(({ state }) => state === 'current')}
    />
  )
}

/** What the task waits for now, and the outcome of the steps before. */
function NowAsked({ task }: TaskProps) {
  // These results decide along with the status which cards are shown. Under SUBMITTED a receipt
  // without a result brings the acceptance form; once the result is there, the form goes and the
  // result is shown. An archive likewise takes the place of the archiving card. A receipt stays
  // visible at the bottom whatever the status.
  const { status, submission_receipt: receipt, acceptance_result: result, archive } = task
  // Has three states: null holds the archiving card back, while true and false both let it through
  // and are passed on. A plain truth test would wrongly treat false like null.
  const isQuarterlyOpen = task.quarterly_correction_available
  // The confirmation card and the receipt form can stand together: after the authorization the
  // status may still be the same, so the card remains with its time and the form joins it until
  // there is a receipt.
  const isToSubmit = status === 'WAITING_FOR_SUBMISSION_CONFIRMATION'
  return (
    <>
      {status === 'IMPORTING' && (task.workbook_source ? <PreflightCard task={task} /> : <NoWorkbook />)}
      {status === 'WAITING_FOR_DATA_CONFIRMATION' && <DataConfirmation task={task} />}
      <PortalStep task={task} />
      {isToSubmit && <SubmissionConfirmation task={task} />}
      {isToSubmit && task.submission_authorization && !receipt && <ReceiptForm task={task} />}
      {status === 'SUBMITTED' && receipt && !result && <AcceptanceForm task={task} />}
      {archive && <Archive archive={archive} />}
      {status === 'ACCEPTED' && isQuarterlyOpen !== null && !archive && (
        <Archiving task={task} isQuarterlyOpen={isQuarterlyOpen} />
      )}
      {result && <Acceptance result={result} isQuarterlyOpen={isQuarterlyOpen} />}
      {receipt && <Receipt receipt={receipt} />}
    </>
  )
}

/**
 * A plain address for a link, so the browser itself downloads the file and no query is involved.
 */
const emptyWorkbook = apiUrl(taxCorrectionsApi.emptyWorkbook.path)

/**
 * Stands in for the preflight while an importing task has no workbook source. It offers just the
 * blank workbook, because uploading and binding happen in the conversation.
 */
const NoWorkbook = () => (
  <Card>
    <CardBar title="载入底稿">
      <Button asChild variant="outline">
        <a href={emptyWorkbook} download>
          下载空白底稿
        </a>
      </Button>
    </CardBar>
    <p className="p-3 text-sm">请在此对话上传并要求 Agent 绑定唯一最新版底稿。</p>
  </Card>
)

function DataConfirmation({ task }: TaskProps) {
  // On success the person is told that the portal queue has been made; the button itself goes away
  // once the task is no longer waiting for this confirmation.
  const confirming = useDecision(taxCorrectionsApi.confirmData, '确认底稿', '底稿已确认，门户队列已生成')
  const { workbook, id, version } = task
  // Sends the workbook's hash next to the task's version, which ties the confirmation to the exact
  // file the person had before them. The test for workbook also satisfies the type, since a task
  // may have none.
  const confirm = () =>
    workbook &&
    confirming.mutate({
      params: { id },
      body: { expected_version: version, workbook_sha256: workbook.sha256, confirmation_id: crypto.randomUUID() },
    })
  // The button and the warning hang on different checks. The button also needs a workbook and
  // isReadyForDataConfirmation, so it can be missing while no warning about differences is shown.
  return (
    <Card>
      <CardBar title="填报确认（唯一当前工作簿）">
        {workbook && isReadyForDataConfirmation(task) && (
          <Decide decision={confirming} onClick={confirm}>
            确认底稿并生成门户队列
          </Decide>
        )}
      </CardBar>
      {!areDifferencesClosed(task) && (
        <CardWarning>勾稽差额尚未归零，请更正底稿，并在对话中上传后要求 Agent 重新绑定。</CardWarning>
      )}
      <FieldMappings task={task} />
    </Card>
  )
}

function Differences({ task }: TaskProps) {
  const { account_reconciliation: accounts, financial_reconciliation: books } = task
  // The const assertion keeps each entry a pair of name and value. Without it the entries would
  // widen to arrays of mixed type, and value could no longer be passed to formatTaxAmount as an
  // amount.
  const differences = [
    ['资金差额', accounts.cashDifference],
    ['销户差额', accounts.closedAccountDifference],
    ['资产桥接差额', books.assetBridgeDifference],
    ['资产负债差额', books.balanceDifference],
  ] as const
  // Worked out in any case but drawn only with a workbook. Without one the four values are shown
  // as dashes too, so that a task with nothing loaded doesn't look balanced or unbalanced.
  const mark = areDifferencesClosed(task) ? (
    <CheckCircleIcon role="img" aria-label="已对平" className="size-icon text-success" />
  ) : (
    <WarningCircleIcon role="img" aria-label="未对平" className="size-icon text-warning" />
  )
  return (
    <Line
      name="勾稽状态"
      summary={
        <>
          {task.workbook && mark}
          {differences.map(([name, value]) => (
            <span key={name}>
              {name} {task.workbook ? formatTaxAmount(value) : '—'}
            </span>
          ))}
        </>
      }
    />
  )
}
