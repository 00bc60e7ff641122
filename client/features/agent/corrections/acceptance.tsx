/*
 * Covers the last steps of a tax correction task: recording the portal's verdict, showing it,
 * sealing the task and showing the seal. `AcceptanceForm` and `Archiving` write through
 * `useDecision` and send the task's version along as the one they expect; `Acceptance` and
 * `Archive` only display what the task already holds. `Decide` shows the state of a decision on
 * its button.
 */
import { Card, CardBar } from '#client/ui/card.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import type { AcceptanceResult, TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { BeforeAndAfter, Decide, Note } from './parts.tsx'
import { ScreenshotField } from './screenshot-field.tsx'
import { useDecision } from './tasks.ts'
import { useTyped } from './typed-texts.ts'

export function AcceptanceForm({ task }: { task: TaxCorrectionTask }) {
  // Besides the buttons, its `isAllowed` and `isPending` lock the whole fieldset, so the texts
  // can't change while a request is on its way.
  const recording = useDecision(taxCorrectionsApi.recordAcceptance, '登记受理结果', '受理结果已登记')
  // The task's id is part of the key, which keeps the texts typed for one task apart from those of
  // another.
  const { typed, type } = useTyped(`${task.id} acceptance`, ['number', 'before', 'after', 'reason'])
  // Trimmed first, so that a reason made of spaces counts as none: it becomes '', is left out of
  // the body, and keeps the button for a needed correction disabled.
  const reason = typed.reason.trim()
  // Gives back a click handler: `record(true)` during rendering sends nothing, and the request
  // goes out on the click. Both verdicts share one body and differ in `accepted`.
  const record = (accepted: boolean) => () =>
    recording.mutate({
      params: { id: task.id },
      body: {
        expected_version: task.version,
        acceptance_number: typed.number.trim(),
        accepted,
        before_screenshot: typed.before.trim(),
        after_screenshot: typed.after.trim(),
        ...(reason && { reason }),
      },
    })
  // The number and both screenshots are needed for either verdict. The reason isn't counted here,
  // because it is required only when the return was not accepted; that button checks it in
  // addition.
  const isComplete = [typed.number, typed.before, typed.after].every((text) => text.trim())
  return (
    <Card className="@container">
      <CardBar title="登记受理结果">
        <Decide decision={recording} variant="outline" disabled={!isComplete || !reason} onClick={record(false)}>
          登记需更正结果
        </Decide>
        <Decide decision={recording} busy="登记中…" disabled={!isComplete} onClick={record(true)}>
          登记已受理结果
        </Decide>
      </CardBar>
      <fieldset disabled={!recording.isAllowed || recording.isPending} className="grid gap-4 p-3 @lg:grid-cols-2">
        <div className="col-span-full">
          <Note>
            请在电子税务局看到受理结果后，由本人登记受理号和前后截图；未受理时请填写原因，任务会保留为需更正。
          </Note>
        </div>
        <Field label="受理号" isRequired className="col-span-full">
          <Input
            autoComplete="off"
            maxLength={100}
            placeholder="受理号"
            value={typed.number}
            onChange={({ target }) => type('number')(target.value)}
          />
        </Field>
        <ScreenshotField name="受理前截图" address={typed.before} onChange={type('before')} />
        <ScreenshotField name="受理后截图" address={typed.after} onChange={type('after')} />
        <Field label="受理结果说明" className="col-span-full">
          <Textarea
            rows={2}
            maxLength={1000}
            placeholder="未受理原因（已受理可留空）"
            value={typed.reason}
            onChange={({ target }) => type('reason')(target.value)}
          />
        </Field>
      </fieldset>
    </Card>
  )
}

interface AcceptanceProps {
  /**
   * Its `accepted` flag chooses the heading, and a reason is shown whenever there is one, even
   * with an accepted result.
   */
  result: AcceptanceResult
  /** Of the year's quarterly returns, as the portal itself has shown it. */
  isQuarterlyOpen: boolean | null
}

/**
 * Takes a plain boolean, so a caller whose value may be null has to deal with that first, as
 * `Acceptance` does.
 */
const availability = (isOpen: boolean): string => (isOpen ? '可用' : '不可用')

/**
 * Null and false differ here: null leaves out the line about quarterly returns, while false shows
 * it as 不可用.
 */
export const Acceptance = ({ result, isQuarterlyOpen }: AcceptanceProps) => (
  <Card>
    <CardBar title="受理结果" note={`${result.accepted ? '已受理' : '需更正'} · 受理号：${result.acceptance_number}`} />
    <div className="grid gap-3 p-3 text-sm">
      {result.reason && <p>原因：{result.reason}</p>}
      {isQuarterlyOpen !== null && <p>季度更正：门户实际核查为当前{availability(isQuarterlyOpen)}</p>}
      <BeforeAndAfter
        pictures={[
          { name: '受理前截图', address: result.before_screenshot },
          { name: '受理后截图', address: result.after_screenshot },
        ]}
      />
    </div>
  </Card>
)

/** Seals what the task rests on; that takes a moment, and may fail and be asked for again. */
export function Archiving({ task, isQuarterlyOpen }: { task: TaxCorrectionTask; isQuarterlyOpen: boolean }) {
  const archiving = useDecision(taxCorrectionsApi.archive, '归档审计快照')
  // Sealing can be under way without a request from this component, for instance after the page
  // was reloaded. Joining both flags keeps the button busy in that case too; `mutate` is still
  // taken from `archiving` itself.
  const decision = { ...archiving, isPending: archiving.isPending || task.is_archiving }
  return (
    <Card>
      <CardBar title="归档审计快照">
        <Decide
          decision={decision}
          busy="归档中…"
          onClick={() => archiving.mutate({ params: { id: task.id }, body: { expected_version: task.version } })}
        >
          归档审计快照
        </Decide>
      </CardBar>
      <p className="p-3 text-sm">
        年报已受理，季度申报是否开放更正已由门户实际核查为：{availability(isQuarterlyOpen)}
        。现在可以封存本任务审计快照。
      </p>
    </Card>
  )
}

/**
 * The type excludes null and undefined, so the caller must make sure that the task has an archive
 * before rendering this.
 */
export const Archive = ({ archive }: { archive: NonNullable<TaxCorrectionTask['archive']> }) => (
  <Card>
    <CardBar title="归档审计快照" />
    <dl className="grid gap-3 p-3">
      <Fact name="快照" isCode>
        {archive.snapshot_id}
      </Fact>
      <Fact name="清单散列" isCode>
        {archive.manifest_hash}
      </Fact>
    </dl>
    <div className="px-3 pb-3">
      <Note>归档封存业务证据，不产生新的工作簿版本。</Note>
    </div>
  </Card>
)
