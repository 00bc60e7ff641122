import { PlusIcon } from '@phosphor-icons/react/Plus'
import { type KeyboardEvent, useEffect, useEffectEvent, useId, useRef } from 'react'
import { flushSync } from 'react-dom'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { isComposing } from '#client/ui/composing.ts'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { AI_DISCLAIMER_GENERAL, AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import { totalsOf, validateManualEntry } from '#domain/bookkeeping/vouchers.ts'
import { formatFigure } from '#domain/money.ts'
import { useAccounts } from '../accounts/accounts.ts'
import { BookkeepingHelpDialog } from './bookkeeping-help-dialog.tsx'
import { useCommonAccounts } from './entry-help.ts'
import { columns, EntryLine } from './entry-line.tsx'
import type { ManualEntryState } from './manual-entry.ts'
import { TaxComplianceWarnings } from './tax-compliance-warnings.tsx'

interface ManualEntryFormProps {
  title?: string
  entryNumber: string | null
  form: ManualEntryState
  isSaving: boolean
  aiGenerated?: boolean
  onSave: () => void
  onCancel: () => void
}

const fieldsOf = (lines: HTMLElement | null): HTMLElement[] => [
  ...(lines?.querySelectorAll<HTMLElement>('[data-entry-field]') ?? []),
]

/** Whoever comes to an empty form wants to type, unless a keyboard would then cover half of a phone. */
function useFocusWhenShown<Field extends HTMLElement>(isTouched: boolean) {
  const field = useRef<Field>(null)
  const isMobile = useIsMobile()
  const begin = useEffectEvent(() => {
    if (!isMobile && !isTouched) field.current?.focus()
  })
  useEffect(() => begin(), [])
  return field
}

/** The one form in which a person types a voucher; its host holds what is typed and saves it. */
export function ManualEntryForm({
  title,
  entryNumber,
  form,
  isSaving,
  aiGenerated = false,
  onSave,
  onCancel,
}: ManualEntryFormProps) {
  const { entry } = form
  const currency = useBookCurrency()
  const chart = useAccounts().data ?? []
  const common = useCommonAccounts(chart)
  const { debit, credit } = totalsOf(entry.lines)
  const difference = debit > credit ? debit - credit : credit - debit
  const formId = useId()
  const description = useFocusWhenShown<HTMLInputElement>(form.isTouched)
  const lines = useRef<HTMLDivElement>(null)
  const saveButton = useRef<HTMLButtonElement>(null)
  const isEntering = useRef(false)
  const lineCount = entry.lines.length

  useEffect(() => {
    // A line that Enter has opened is there to be filled in at once.
    if (isEntering.current && lineCount > 0)
      fieldsOf(lines.current?.querySelector('fieldset:last-of-type') ?? null)[0]?.focus()
    isEntering.current = false
  }, [lineCount])

  const moveOnWithEnter = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key !== 'Enter' || event.ctrlKey || event.metaKey || isComposing(event)) return
    const fields = fieldsOf(lines.current)
    const place = fields.indexOf(event.target as HTMLElement)
    if (place < 0) return
    event.preventDefault()
    const next = fields[place + 1]
    if (next) return next.focus()
    if (validateManualEntry(entry.description, entry.lines).length === 0) return saveButton.current?.focus()
    isEntering.current = true
    form.addLine()
  }
  const saveWithKeys = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return
    event.preventDefault()
    // The same key press may just have chosen an account, which has to be in what is saved.
    flushSync(() => saveButton.current?.focus())
    saveButton.current?.click()
  }
  const hasBlankAccount = common.accounts.length > 0 && entry.lines.some((line) => line.account_id === '')

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a shortcut for what the button does
    <div className="@container grid gap-4" onKeyDown={saveWithKeys}>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <div>
          {title && <h2 className="font-semibold text-base">{title}</h2>}
          <p className="text-muted-foreground text-sm tabular-nums">凭证号: {entryNumber || '加载中...'}</p>
        </div>
        <BookkeepingHelpDialog />
      </div>
      <div className="grid gap-4 sm:grid-cols-[12rem_1fr]">
        <Field label="日期" htmlFor={`${formId}date`}>
          <Input
            id={`${formId}date`}
            type="date"
            value={entry.date}
            onChange={(event) => form.setDate(event.target.value)}
          />
        </Field>
        <Field label="摘要" htmlFor={`${formId}description`}>
          <Input
            id={`${formId}description`}
            ref={description}
            placeholder="业务摘要"
            value={entry.description}
            onChange={(event) => form.setDescription(event.target.value)}
            onKeyDown={(event) => event.key === 'Enter' && !event.ctrlKey && fieldsOf(lines.current)[0]?.focus()}
          />
        </Field>
      </div>
      <TaxComplianceWarnings entry={entry} />
      {hasBlankAccount && common.explanation && (
        <p className="text-muted-foreground text-sm">{common.explanation}，点选常用科目即填入对应分录行。</p>
      )}

      {/* biome-ignore lint/a11y/noStaticElementInteractions: only moves the focus from field to field */}
      <div ref={lines} onKeyDown={moveOnWithEnter} className="grid gap-3 @2xl:gap-1.5">
        <div aria-hidden className={`${columns} hidden px-1 font-medium text-muted-foreground text-xs @2xl:grid`}>
          <span>科目</span>
          <span>摘要</span>
          <span className="text-right">借方金额</span>
          <span className="text-right">贷方金额</span>
          <span>币种</span>
        </div>
        {entry.lines.map((line, position) => (
          <EntryLine
            key={line.id}
            line={line}
            position={position + 1}
            chart={chart}
            common={common.accounts}
            rates={form.rates}
            functionalCurrency={currency}
            isFixed={lineCount <= 2}
            onRemove={() => form.removeLine(line.id)}
            onChange={(change) => form.updateLine(line.id, change)}
          />
        ))}
        <div className={`${columns} items-center border-t px-1 pt-2.5 font-medium text-sm tabular-nums`}>
          <span className="col-span-2">合计（{currency}）</span>
          <span className="text-right">
            <span className="@2xl:sr-only">借 </span>
            {formatFigure(debit)}
          </span>
          <span className="text-right">
            <span className="@2xl:sr-only">贷 </span>
            {formatFigure(credit)}
          </span>
        </div>
      </div>

      {aiGenerated && (
        <p className="flex flex-wrap items-center gap-2 text-muted-foreground text-sm">
          <Badge variant="outline">{AI_GENERATED_LABEL}</Badge>
          {AI_DISCLAIMER_GENERAL}
        </p>
      )}
      <div className="flex flex-wrap items-center justify-between gap-3">
        <Button type="button" variant="outline" onClick={form.addLine}>
          <PlusIcon aria-hidden />
          添加分录行
        </Button>
        <div className="flex flex-wrap items-center gap-3">
          {difference !== 0n && (
            <p role="status" className="font-medium text-destructive text-sm tabular-nums">
              差额: {formatFigure(difference)}
            </p>
          )}
          <Button type="button" variant="outline" onClick={onCancel}>
            取消
          </Button>
          <Button
            ref={saveButton}
            type="button"
            disabled={difference !== 0n || isSaving}
            aria-keyshortcuts="Control+Enter"
            onClick={onSave}
          >
            {isSaving && <LoadingIndicator label="正在保存" />}
            保存凭证
          </Button>
        </div>
      </div>
    </div>
  )
}
