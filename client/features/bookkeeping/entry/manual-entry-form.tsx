import { PlusIcon } from '@phosphor-icons/react/Plus'
import { type KeyboardEvent, type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { flushSync } from 'react-dom'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { isComposing } from '#client/ui/composing.ts'
import { DayInput } from '#client/ui/day-input.tsx'
import { FieldError } from '#client/ui/field.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { MobileActionBar } from '#client/ui/mobile-action-bar.tsx'
import { NamedInput } from '#client/ui/named-control.tsx'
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
import { useCheckedEntry } from './use-checked-entry.ts'

interface ManualEntryFormProps {
  /** For a page of its own, where a phone keeps the buttons at its lower edge. */
  title?: string
  entryNumber: string | null
  form: ManualEntryState
  isSaving: boolean
  aiGenerated?: boolean
  /** Called once the entry can stand. */
  onSave: () => void
  onCancel: () => void
  /** What belongs to the voucher beside its lines. */
  children?: ReactNode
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
  children,
}: ManualEntryFormProps) {
  const { entry } = form
  const currency = useBookCurrency()
  const chart = useAccounts().data
  const common = useCommonAccounts(chart ?? [])
  const whole = useRef<HTMLDivElement>(null)
  const { problem, messageId, toldAt, save } = useCheckedEntry(whole, entry, onSave)
  const message = problem && (
    <FieldError id={messageId} className="px-3 pb-3">
      {problem.text}
    </FieldError>
  )
  const { debit, credit } = totalsOf(entry.lines)
  const difference = debit > credit ? debit - credit : credit - debit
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
    // The button is off then, which nobody sees who only listens.
    if (difference !== 0n && !isSaving) save()
    else saveButton.current?.click()
  }
  const firstBlank = entry.lines.find((line) => line.account_id === '')
  const isMobile = useIsMobile()
  const atLowerEdge = isMobile && title !== undefined
  const buttons = (
    <>
      {difference !== 0n && (
        <p
          role="status"
          className="mr-auto whitespace-nowrap font-semibold text-destructive text-sm tabular-nums md:mr-2"
        >
          差额: {formatFigure(difference)}
        </p>
      )}
      <Button type="button" variant="outline" className="max-md:flex-1" onClick={onCancel}>
        取消
      </Button>
      <Button
        ref={saveButton}
        type="button"
        className="max-md:flex-[1.4]"
        disabled={difference !== 0n || isSaving}
        aria-keyshortcuts="Control+Enter"
        onClick={save}
      >
        {isSaving && <LoadingIndicator label="正在保存" />}
        保存凭证
      </Button>
    </>
  )

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a shortcut for what the button does
    <div ref={whole} className="@container" onKeyDown={saveWithKeys}>
      <div className="flex min-h-11 items-center gap-3 border-b pr-2 pl-3 max-md:min-h-13 max-md:pr-1">
        <div className="flex min-w-0 flex-1 items-baseline gap-3 max-md:flex-col max-md:gap-0">
          {title && <h2 className="font-semibold text-base max-md:text-sm">{title}</h2>}
          <p className="text-muted-foreground text-xs tabular-nums">凭证号: {entryNumber || '加载中...'}</p>
        </div>
        <BookkeepingHelpDialog />
      </div>
      <div className="flex gap-2 p-3 max-md:flex-col">
        <DayInput
          label="日期"
          caption="日期"
          className="md:w-42 md:shrink-0"
          value={entry.date}
          onChange={form.setDate}
          {...toldAt('date')}
        />
        <NamedInput
          ref={description}
          data-autofocus={isMobile ? undefined : true}
          label="摘要"
          placeholder="业务摘要"
          value={entry.description}
          {...toldAt('description')}
          onChange={(event) => form.setDescription(event.target.value)}
          onKeyDown={(event) => event.key === 'Enter' && !event.ctrlKey && fieldsOf(lines.current)[0]?.focus()}
        />
      </div>
      {problem?.at !== 'lines' && message}

      {/* biome-ignore lint/a11y/noStaticElementInteractions: only moves the focus from field to field */}
      <div ref={lines} onKeyDown={moveOnWithEnter} className="grid border-t @2xl:gap-1.5">
        <div
          aria-hidden
          className={cn(
            columns,
            'hidden h-table-head items-center border-b bg-sidebar px-3 text-muted-foreground text-xs @2xl:grid',
            '*:border-transparent *:border-x *:px-control-x',
          )}
        >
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
            explanation={line === firstBlank ? common.explanation : undefined}
            rates={form.rates}
            functionalCurrency={currency}
            isFixed={lineCount <= 2}
            onRemove={() => form.removeLine(line.id)}
            onChange={(change) => form.updateLine(line.id, change)}
          />
        ))}
        <div
          className={cn(
            columns,
            'min-h-10 items-center border-t-input bg-sidebar px-3 font-semibold text-sm tabular-nums',
            '@max-2xl:py-2 @2xl:border-t @2xl:[&>span]:border-transparent @2xl:[&>span]:border-x @2xl:[&>span]:px-control-x',
          )}
        >
          <Button
            type="button"
            variant="ghost"
            size="sm"
            className="justify-self-start px-2 font-normal text-primary @max-2xl:col-span-full"
            onClick={form.addLine}
          >
            <PlusIcon aria-hidden />
            添加分录行
          </Button>
          <span className="@max-2xl:col-span-4 @2xl:text-right">合计（{currency}）</span>
          <span className="text-right @max-2xl:col-span-4">
            <span className="@2xl:sr-only">借 </span>
            {formatFigure(debit)}
          </span>
          <span className="text-right @max-2xl:col-span-4">
            <span className="@2xl:sr-only">贷 </span>
            {formatFigure(credit)}
          </span>
        </div>
      </div>

      {problem?.at === 'lines' && (
        <div role="alert" className="pt-3">
          {message}
        </div>
      )}
      <TaxComplianceWarnings entry={entry} />
      {aiGenerated && (
        <p className="flex flex-wrap items-center gap-2 border-t px-3 py-2 text-muted-foreground text-sm">
          <ToneBadge>{AI_GENERATED_LABEL}</ToneBadge>
          {AI_DISCLAIMER_GENERAL}
        </p>
      )}
      {(children || !atLowerEdge) && (
        <div className="flex flex-wrap items-center gap-3 border-t p-3">
          {children}
          {!atLowerEdge && <div className="ml-auto flex items-center gap-2 max-md:w-full">{buttons}</div>}
        </div>
      )}
      {atLowerEdge && <MobileActionBar>{buttons}</MobileActionBar>}
    </div>
  )
}
