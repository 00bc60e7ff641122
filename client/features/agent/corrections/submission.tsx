/*
 * Covers the end of a correction: the confirmation before submitting, the form for the receipt,
 * and the receipt once recorded. The submission itself is made by the person in the portal,
 * between the first two. Confirmation sends the same disclosure that it draws, and the form sends
 * the texts kept by useTyped. Both send the task's version along as the one the person was looking
 * at.
 */
import { Card, CardBar } from '#client/ui/card.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import { buildSubmissionDisclosure, taxLineOf } from '#domain/tax/corrections/disclosure.ts'
import type { SubmissionReceipt, TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { formatTaxAmount } from './amounts.ts'
import { BeforeAndAfter, Decide, Note } from './parts.tsx'
import { ScreenshotField } from './screenshot-field.tsx'
import { useDecision } from './tasks.ts'
import { useTyped } from './typed-texts.ts'

/** What the person answers for with their own submission; nothing of it is guessed. */
export function SubmissionConfirmation({ task }: { task: TaxCorrectionTask }) {
  const confirming = useDecision(taxCorrectionsApi.confirmSubmission, '提交前最终确认', '已确认，请由本人在门户提交')
  // Built from the task on each draw and used for both the card and the request, so people confirm
  // the figures they have read. Where none can be built, the button is missing and a sentence
  // gives the reason.
  const disclosure = buildSubmissionDisclosure(task)
  // May be missing although there is a disclosure; then the change in tax stands alone, without
  // the original and proposed values beneath it.
  const line = taxLineOf(task.field_mappings)
  // Once set, its time takes the place of the button, so the same task can't be confirmed again
  // from this card.
  const confirmedAt = task.submission_authorization?.confirmed_at
  // The disclosure is spread in last, so a key of the same name in it would replace
  // expected_version or confirmation_id. Each click makes a new confirmation_id.
  const confirm = () =>
    disclosure &&
    confirming.mutate({
      params: { id: task.id },
      body: { expected_version: task.version, confirmation_id: crypto.randomUUID(), ...disclosure },
    })
  return (
    <Card>
      <CardBar
        title="提交前最终确认"
        note={
          confirmedAt && (
            <>
              已于 <Moment at={confirmedAt} form="time" /> 确认
            </>
          )
        }
      >
        {disclosure && !confirmedAt && (
          <Decide decision={confirming} onClick={confirm}>
            我已核对，交由本人正式提交
          </Decide>
        )}
      </CardBar>
      {disclosure ? (
        <dl className="grid grid-cols-[repeat(auto-fit,minmax(11rem,1fr))] gap-3 p-3">
          <Fact name="税额变化">
            <strong className="tabular-nums">{formatTaxAmount(disclosure.tax_change)}</strong>
            {line && (
              <span className="block text-muted-foreground text-xs tabular-nums">
                {line.field}：{formatTaxAmount(line.original_value)} → {formatTaxAmount(line.proposed_value)}
              </span>
            )}
          </Fact>
          <Fact name="申报期间">{disclosure.filing_period}</Fact>
          <Fact name="税务机关">{disclosure.tax_authority}</Fact>
          <Fact name="申报表名称">{disclosure.form_name}</Fact>
          <Fact name="关键更正字段" isWide>
            {disclosure.key_fields.map(({ form, field }) => `${form}·${field}`).join('；')}
          </Fact>
        </dl>
      ) : (
        <p className="p-3 text-sm">底稿尚未提供可追溯的税额变化字段，Zelmora不会猜测税额或开放正式提交。</p>
      )}
    </Card>
  )
}

export function ReceiptForm({ task }: { task: TaxCorrectionTask }) {
  // Its isAllowed and isPending also disable the fieldset, which blocks the controls inside it,
  // including those of both screenshot fields, while the receipt is being sent.
  const recording = useDecision(taxCorrectionsApi.recordReceipt, '登记提交回执', '提交回执已登记')
  // The task's id is part of the key, so that what is typed for one task is kept apart from what
  // is typed for another.
  const { typed, type } = useTyped(`${task.id} receipt`, ['number', 'before', 'after'])
  const record = () =>
    recording.mutate({
      params: { id: task.id },
      body: {
        expected_version: task.version,
        receipt_number: typed.number.trim(),
        before_screenshot: typed.before.trim(),
        after_screenshot: typed.after.trim(),
      },
    })
  // Tests the trimmed texts because record sends them trimmed: a receipt number of three spaces
  // would go out as an empty string, so it leaves the button disabled.
  const isComplete = Object.values(typed).every((text) => text.trim())
  return (
    <Card className="@container">
      <CardBar title="登记提交回执">
        <Decide decision={recording} busy="登记中…" disabled={!isComplete} onClick={record}>
          登记提交回执
        </Decide>
      </CardBar>
      <fieldset disabled={!recording.isAllowed || recording.isPending} className="grid gap-4 p-3 @lg:grid-cols-2">
        <div className="col-span-full">
          <Note>
            请由本人完成正式提交后，把提交前后截图先通过当前 Agent 上传，再粘贴工作区受保护地址。Zelmora不会替您提交。
          </Note>
        </div>
        <Field label="提交回执号" isRequired className="col-span-full">
          <Input
            autoComplete="off"
            maxLength={100}
            placeholder="提交回执号"
            value={typed.number}
            onChange={({ target }) => type('number')(target.value)}
          />
        </Field>
        <ScreenshotField name="提交前截图" address={typed.before} onChange={type('before')} />
        <ScreenshotField name="提交后截图" address={typed.after} onChange={type('after')} />
      </fieldset>
    </Card>
  )
}

/**
 * Draws the addresses stored with the receipt and not those in the form, so it doesn't depend on
 * anything typed in this session.
 */
export const Receipt = ({ receipt }: { receipt: SubmissionReceipt }) => (
  <Card>
    <CardBar title="用户提交回执" note={`回执号：${receipt.receipt_number}`} />
    <div className="p-3">
      <BeforeAndAfter
        pictures={[
          { name: '提交前截图', address: receipt.before_screenshot },
          { name: '提交后截图', address: receipt.after_screenshot },
        ]}
      />
    </div>
  </Card>
)
