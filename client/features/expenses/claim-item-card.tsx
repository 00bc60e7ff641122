/*
 * Edits one line of an expense claim: its day, category, amount, description, invoice number and
 * attachments. The card holds no copy of the line; every edit goes to the caller as a partial
 * change and comes back through the line. Reading an invoice is left to the scan object, which
 * tracks its state by the line's key. A category suggestion is requested here and stored on the
 * line as a proposal, and the category itself changes when the user picks one or adopts the
 * proposal.
 */
import { ScanIcon } from '@phosphor-icons/react/Scan'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { XIcon } from '@phosphor-icons/react/X'
import { showSuccess } from '#client/core/errors/report.ts'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { Field } from '#client/ui/field.tsx'
import { FileButton } from '#client/ui/file-button.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import type { ExpenseCategory } from '#domain/expenses/api.ts'
import { ClaimFile } from './claim-looks.tsx'
import type { DraftClaimItem } from './draft-items.ts'
import { useSuggestExpenseCategory } from './expenses.ts'
import { CategoryProposal, InvoiceReading } from './line-readings.tsx'
import { type InvoiceScan, readableInvoices } from './use-invoice-scan.ts'

interface ClaimItemCardProps {
  line: DraftClaimItem
  number: number
  categories: readonly ExpenseCategory[]
  /**
   * Knows about more than this line: its isReading can be true while this line has no state of its
   * own, and the scan button is then disabled as well.
   */
  scan: InvoiceScan
  errors: { amount?: string | undefined; category?: string | undefined; date?: string | undefined }
  /**
   * Takes just the fields that change, so a caller has to merge them into the line and not replace
   * it.
   */
  onChange: (changes: Partial<DraftClaimItem>) => void
  /** The last line can't go. */
  onRemove: (() => void) | undefined
}

/**
 * Counted after trimming; a shorter description leaves the suggestion button disabled.
 */
const shortestDescription = 4

export function ClaimItemCard({ line, number, categories, scan, errors, onChange, onRemove }: ClaimItemCardProps) {
  const suggestion = useSuggestExpenseCategory()
  // Undefined when no scan is under way for this line; otherwise a text that takes the place of
  // the button's label.
  const state = scan.stateOf(line.key)
  // The trimmed text is for the length check and the request. The input keeps showing the
  // untrimmed one, or a space typed between two words would vanish at once.
  const description = line.description.trim()

  // Asks for a category that fits the description, amount and seller, and records the answer with
  // its reasoning and source. It leaves category_id alone, so a choice already made isn't
  // overwritten.
  async function suggest(): Promise<void> {
    // The seller is known only if the line carries invoice data; without it an empty text is sent.
    const seller = line.invoice_metadata?.seller_name ?? ''
    // A failed request becomes undefined here, so the click handler, which doesn't wait for the
    // promise, leaves no unhandled rejection behind.
    const found = await suggestion.mutateAsync({ description, amount: line.amount, seller }).catch(() => undefined)
    // After a failure the line keeps the proposal it had before.
    if (!found) return
    // Null for the category becomes undefined, and so does a confidence of 0. React would print a
    // bare 0 in the heading otherwise, because the badge is drawn with &&. A confidence of 0.87
    // shows as AI 87%.
    onChange({
      ai_suggested_category_id: found.suggested_category_id ?? undefined,
      ai_confidence: found.confidence || undefined,
      ai_reasoning: found.reasoning,
      ai_source: found.source,
      ai_evidence_count: found.evidence_count,
    })
    // An answer without a category name still puts its reasoning and source on the line; the
    // message then asks the user to choose by hand.
    if (found.suggested_category_name) showSuccess(`已推荐费用类别：${found.suggested_category_name}`)
    else toast('暂未找到明确的类别建议，请手动选择')
  }

  // The section can take focus from code but not by the Tab key. Attachments come in two kinds:
  // files with a URL are removed by a change to the line, while waiting ones are removed through
  // the scan, which also keeps track of them. A waiting file can't be removed once the scan
  // reports it as sent. The list disappears when both kinds are empty, and the delete button is
  // missing when the caller passes no onRemove.
  return (
    <section
      tabIndex={-1}
      aria-label={`明细 #${number}`}
      className="grid scroll-mb-4 gap-3 rounded-card border p-3 outline-none"
    >
      <div className="flex min-h-button-small items-center gap-2">
        <h4 className="font-medium text-sm">明细 #{number}</h4>
        {line.ai_confidence && <ToneBadge>AI {Math.round(line.ai_confidence * 100)}%</ToneBadge>}
        <div className="ml-auto flex items-center gap-1">
          <FileButton
            label={`明细 #${number} 的发票`}
            accept={readableInvoices}
            size="sm"
            disabled={scan.isReading || state !== undefined}
            onFile={(file) => void scan.scan(line.key, file)}
          >
            {state || scan.isReading ? <LoadingIndicator label={state ?? '正在识别'} /> : <ScanIcon aria-hidden />}
            {state ?? '扫描发票'}
          </FileButton>
          {onRemove && (
            <Button type="button" variant="ghost" size="icon-sm" aria-label={`删除明细 #${number}`} onClick={onRemove}>
              <TrashIcon aria-hidden />
            </Button>
          )}
        </div>
      </div>
      <div className="grid gap-3 sm:grid-cols-3">
        <Field label="日期" error={errors.date}>
          <DayInput value={line.expense_date} onChange={(expense_date) => onChange({ expense_date })} />
        </Field>
        <Field label="费用类别" error={errors.category}>
          <Choice
            value={line.category_id}
            placeholder="选择类别"
            options={categories.map(({ id, name, display_name }) => ({ value: id, label: display_name || name }))}
            onChange={(category_id) => onChange({ category_id })}
          />
        </Field>
        <Field label="金额" isRequired error={errors.amount}>
          <AmountInput value={line.amount} placeholder="0.00" onChange={(amount) => onChange({ amount })} />
        </Field>
        <div className="grid content-start gap-1 sm:col-span-2">
          <Field label="描述">
            <Input
              value={line.description}
              maxLength={500}
              placeholder="费用说明"
              autoComplete="off"
              onChange={({ target }) => onChange({ description: target.value })}
            />
          </Field>
          <Button
            type="button"
            variant="link"
            size="sm"
            className="justify-self-start px-0 font-normal"
            disabled={description.length < shortestDescription || suggestion.isPending}
            onClick={() => void suggest()}
          >
            {suggestion.isPending ? <LoadingIndicator label="正在推荐" /> : <SparkleIcon aria-hidden />}
            智能推荐分类
          </Button>
        </div>
        <Field label="发票号">
          <Input
            value={line.invoice_number}
            maxLength={50}
            placeholder="选填"
            autoComplete="off"
            onChange={({ target }) => onChange({ invoice_number: target.value })}
          />
        </Field>
      </div>
      {line.files.length + line.waiting.length > 0 && (
        <ul aria-label="附件" className="flex min-w-0 flex-wrap gap-2">
          {line.files.map((file) => (
            <li key={file.url} className="flex min-w-0 items-center gap-1 rounded-button bg-muted pl-2">
              <ClaimFile {...file} />
              <Button
                type="button"
                variant="ghost"
                size="icon-sm"
                aria-label={`移除${file.name}`}
                onClick={() => onChange({ files: line.files.filter(({ url }) => url !== file.url) })}
              >
                <XIcon aria-hidden />
              </Button>
            </li>
          ))}
          {line.waiting.map((file) => (
            <li key={file.id} className="flex min-w-0 items-center gap-1 rounded-button bg-muted pl-2 text-sm">
              <span className="truncate">{file.name}</span>
              <span className="whitespace-nowrap text-muted-foreground">待上传</span>
              <Button
                type="button"
                variant="ghost"
                size="icon-sm"
                aria-label={`移除${file.name}`}
                disabled={scan.sentOf(file) !== undefined}
                onClick={() => scan.forget(line.key, file)}
              >
                <XIcon aria-hidden />
              </Button>
            </li>
          ))}
        </ul>
      )}
      <CategoryProposal line={line} categories={categories} onAdopt={(category_id) => onChange({ category_id })} />
      <InvoiceReading line={line} />
    </section>
  )
}
