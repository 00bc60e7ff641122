/*
 * Draws the panel in which a phone user fills in one expense, by hand or from a photo of the
 * invoice. It holds no copy of the line: each field sends a change with the line's key through
 * `onChange`, and the parent passes the new line back in. Photos and files go to `scan` under the
 * same key. Saving checks the line and either calls `onSave` or marks the field at fault.
 */
import { useRef, useState } from 'react'
import { reportError, showSuccess, showWarning } from '#client/core/errors/report.ts'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { photoFrom } from '#client/core/files/upload.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { ChoiceTiles } from '#client/ui/choice-tiles.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { errorIdOf, FieldError } from '#client/ui/field.tsx'
import { FileChooser } from '#client/ui/file-button.tsx'
import { FullPanel } from '#client/ui/full-panel.tsx'
import { LoadingLine } from '#client/ui/loading-indicator.tsx'
import { NamedInput } from '#client/ui/named-control.tsx'
import { toast } from '#client/ui/toaster.tsx'
import type { AgentChatReply } from '#domain/agent/api.ts'
import { AI_DISCLAIMER_OCR, AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import type { ExpenseCategory } from '#domain/expenses/api.ts'
import { type ExpenseClaimIssue, validateExpenseClaimItem } from '#domain/expenses/claim.ts'
import { isUserCancellation } from '#domain/failures.ts'
import { type DraftClaimItem, isBlankLine, writtenLine } from '../draft-items.ts'
import { type InvoiceScan, readableInvoices, type ScanWords } from '../use-invoice-scan.ts'
import { ItemPhotos } from './item-photos.tsx'
import { type PhotoWay, PhotoWays } from './photo-ways.tsx'

/** Digits and one point, whatever was typed or pasted. */
export function cleanAmount(text: string): string {
  // Other characters go first, then each point after the first: '¥1,234.5.6' is reduced to
  // '1234.5.6', split into '1234', '5' and '6', and joined as '1234.56'. A point at the end stays,
  // so '12.' can be typed on to '12.5'. A minus sign is lost, so '-5' becomes '5'.
  const [whole = '', ...rest] = text.replace(/[^\d.]/g, '').split('.')
  return rest.length > 0 ? `${whole}.${rest.join('')}` : whole
}

const failed = '发票识别失败，请手动填写'

/**
 * What a phone says about the outcome of a scan: read, answered but not read, or failed. The last
 * two share one message, to which an unread invoice adds the agent's answer.
 */
export const scanWords: ScanWords = {
  tellRead({ suggested_category_id: id, suggested_category_name: name }: AgentChatReply) {
    // A reply without a category id still counts as a successful reading; the user is only asked
    // to choose the category by hand. An id without a name gets a general wording.
    if (id) showSuccess(`AI 识别完成：${name || '已推荐类别'}`, AI_DISCLAIMER_OCR)
    else toast('发票已识别，请手动选择类别', { description: AI_DISCLAIMER_OCR })
  },
  // Line breaks are taken out, so the answer runs on as one paragraph in the warning.
  tellUnread: ({ answer }) => showWarning(failed, { description: answer.replace(/\n+/g, '') }),
  tellFailure: () => showWarning(failed),
}

interface ClaimItemPanelProps {
  line: DraftClaimItem
  /** As it stands in the claim; none for a new one. */
  saved: DraftClaimItem | undefined
  /** Undefined while they are on their way. */
  categories: readonly ExpenseCategory[] | undefined
  scan: InvoiceScan
  /**
   * Names the line by its key and takes a function, so that the parent can apply the change to the
   * line as it then stands.
   */
  onChange: (key: string, change: (line: DraftClaimItem) => DraftClaimItem) => void
  onSave: () => void
  onClose: () => void
}

/** One expense. The photo stands first: it fills the fields, which are checked against it. */
export function ClaimItemPanel({ line, saved, categories, scan, onChange, onSave, onClose }: ClaimItemPanelProps) {
  const currency = useBookCurrency()
  const chooser = useRef<HTMLInputElement>(null)
  const [isChoosing, setChoosing] = useState(false)
  // A line already in the claim is compared by content with its saved state, so undoing an edit by
  // hand makes it unchanged again. A new line has nothing to compare with and counts as changed
  // once it holds an invoice number or isn't blank.
  const isChanged = saved
    ? JSON.stringify(line) !== JSON.stringify(saved)
    : line.invoice_number !== '' || !isBlankLine(line)
  const { leave, question } = useLeaveQuestion(isChanged)
  const { refuse, forget, errorAt, toldAt } = useFieldProblem<ExpenseClaimIssue['code']>()
  // An edit of any field withdraws the refusal, so a message doesn't outlast the values it was
  // about. The changes are laid over the present line, which keeps what a scan has filled in since
  // the last render.
  const set = (changes: Partial<DraftClaimItem>) => {
    forget()
    onChange(line.key, (present) => ({ ...present, ...changes }))
  }
  // The issue code doubles as the id of the field. `refuse`, `toldAt` and `problem` use the same
  // code, and that is how a message finds its input.
  const field = (code: ExpenseClaimIssue['code']) => ({ id: code, ...toldAt(code) })
  const problem = (code: ExpenseClaimIssue['code']) => (
    <FieldError id={errorIdOf(code)} className="px-1">
      {errorAt(code)}
    </FieldError>
  )

  /** Browsers open the camera only in the tap itself. */
  const take = async (way: PhotoWay) => {
    setChoosing(false)
    // Choosing a file ends here: the input's own `onFile` starts the scan later. The other ways
    // deliver their photo to the call below.
    if (way === 'file') return chooser.current?.click()
    try {
      // photoFrom is called before anything is awaited, which keeps it within the tap. An await
      // placed ahead of it would break that.
      await scan.scan(line.key, await photoFrom(way))
    } catch (error) {
      // Backing out of the camera is a choice, not a failure, so nothing is said about it.
      if (!isUserCancellation(error)) reportError(error, { action: '拍照识别' })
    }
  }
  // The button is disabled while `scan.stateOf` reports something for this line, so this doesn't
  // run in the middle of a scan. An incomplete line passes only when it has invoices waiting.
  const save = () => {
    const [issue] = validateExpenseClaimItem(writtenLine(line))
    // Once the invoice has arrived, it fills what is missing.
    if (!issue || line.waiting.length > 0) return onSave()
    showWarning(issue.message)
    // The message goes to its field as well, where it stays until the next edit calls `forget`.
    refuse(issue.code, issue.message)
  }
  // Both the cancel button and the panel's own closing go through this, so neither skips the
  // question about unsaved changes.
  const cancel = () => leave(onClose)

  return (
    <FullPanel
      title="添加费用"
      above="新建报销"
      buttons={
        <>
          <Button type="button" variant="outline" onClick={cancel}>
            取消
          </Button>
          <Button type="button" disabled={scan.stateOf(line.key) !== undefined} onClick={save}>
            保存
          </Button>
        </>
      }
      onClose={cancel}
      className="grid grid-cols-1 content-start gap-2.5 *:mx-auto *:w-full *:max-w-xl"
    >
      <ItemPhotos
        line={line}
        scan={scan}
        onAdd={() => setChoosing(true)}
        onRemove={(url) => set({ files: line.files.filter((file) => file.url !== url) })}
      />
      <FileChooser
        ref={chooser}
        label="选择发票文件"
        accept={readableInvoices}
        onFile={(file) => void scan.scan(line.key, file)}
      />
      {(line.invoice_metadata || line.ai_suggested_category_id) && (
        <p className="flex flex-wrap items-center gap-1.5 text-muted-foreground text-xs">
          {line.isReadByRules ? (
            '由内置规则从文件中读取，请核对后采用。'
          ) : (
            <>
              <ToneBadge tone="primary">{AI_GENERATED_LABEL}</ToneBadge>
              {AI_DISCLAIMER_OCR}
            </>
          )}
        </p>
      )}
      <div className="@container">
        <div className="grid grid-cols-1 gap-2 @min-[20rem]:grid-cols-[7fr_9fr]">
          <NamedInput
            {...field('ITEM_AMOUNT_INVALID')}
            label={`金额 ${currency}`}
            placeholder="0.00"
            inputMode="decimal"
            value={line.amount}
            onChange={({ target }) => set({ amount: cleanAmount(target.value) })}
            className="[&_input]:text-right [&_input]:font-semibold"
          />
          <DayInput
            {...field('ITEM_DATE_REQUIRED')}
            label="费用日期"
            caption="费用日期"
            value={line.expense_date}
            onChange={(expense_date) => set({ expense_date })}
          />
        </div>
      </div>
      {problem('ITEM_AMOUNT_INVALID')}
      {problem('ITEM_DATE_REQUIRED')}
      {categories ? (
        <Category
          {...field('ITEM_CATEGORY_REQUIRED')}
          line={line}
          categories={categories}
          onChange={(category_id) => set({ category_id })}
        />
      ) : (
        <LoadingLine label="加载中..." />
      )}
      {problem('ITEM_CATEGORY_REQUIRED')}
      <NamedInput
        label="发票号"
        placeholder="选填"
        maxLength={50}
        value={line.invoice_number}
        onChange={({ target }) => set({ invoice_number: target.value })}
      />
      <NamedInput
        label="费用说明"
        placeholder="请描述费用详情..."
        maxLength={500}
        value={line.description}
        onChange={({ target }) => set({ description: target.value })}
      />
      <Reading line={line} />
      {isChoosing && <PhotoWays onChoose={(way) => void take(way)} onClose={() => setChoosing(false)} />}
      {question}
    </FullPanel>
  )
}

interface CategoryProps {
  id: string
  'aria-describedby'?: string
  line: DraftClaimItem
  categories: readonly ExpenseCategory[]
  onChange: (id: string) => void
}

/**
 * `id` and `aria-describedby` come from `field` in the panel and are passed on to the tiles, so
 * that a refused category is announced there.
 */
function Category({ id, line: { category_id, ...line }, categories, onChange, ...told }: CategoryProps) {
  // A suggested id that isn't among the categories finds nothing, and then neither the note nor
  // the button appears. While another category is chosen the button offers the suggestion, with a
  // confidence of 0.876 shown as 88% and a missing one as 0%. Once it is adopted, the note takes
  // the button's place.
  const proposed = categories.find(({ id }) => id === line.ai_suggested_category_id)
  return (
    <div className="grid grid-cols-1 justify-items-start gap-1.5 *:first:w-full">
      <ChoiceTiles
        id={id}
        aria-describedby={told['aria-describedby']}
        label="费用类别"
        value={category_id}
        options={categories.map(({ id, name, display_name }) => ({ value: id, label: display_name || name }))}
        onChange={onChange}
      />
      {proposed && proposed.id === category_id && <p className="px-1 text-success text-xs">已采用 AI 推荐</p>}
      {proposed && proposed.id !== category_id && (
        <Button type="button" variant="outline" className="text-warning" onClick={() => onChange(proposed.id)}>
          AI 推荐：{proposed.display_name} ({Math.round((line.ai_confidence ?? 0) * 100)}%)
        </Button>
      )}
    </div>
  )
}

/**
 * Draws nothing until an invoice has been read. The values are shown for comparison and can't be
 * edited here; changes are made in the fields above.
 */
function Reading({ line: { invoice_metadata: read } }: { line: DraftClaimItem }) {
  if (!read) return null
  // An empty value is spelled out as not recognized, so that it isn't taken for a gap in the
  // display.
  const known = (text: string) => text || '未识别'
  return (
    <section className="grid grid-cols-1 gap-1 break-words rounded-card bg-muted/60 p-3 text-sm">
      <h3 className="font-medium">发票识别结果（待确认）</h3>
      <p>销售方：{known(read.seller_name)}</p>
      <p>购买方：{known(read.buyer_name)}</p>
      <p>
        税率：{known(read.tax_rate)} / 税额：{known(read.tax_amount)}
      </p>
      <p>价税合计：{known(read.total_amount)}</p>
    </section>
  )
}
