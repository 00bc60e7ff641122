/*
 * Draws the voucher form and hands each edit to the host through callbacks, keeping no typed value
 * itself. The totals are worked out from the lines on each render, and their difference decides
 * whether the warning shows and whether the voucher can be saved. Enter walks through the inputs
 * of the lines in document order. On the last one it asks the host for another line, which an
 * effect focuses once it is rendered.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { type KeyboardEvent, useEffect, useRef } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardFooter, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { isComposing } from '#client/ui/composing.ts'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { Account } from '#domain/bookkeeping/api.ts'
import { totalsOf } from '#domain/bookkeeping/vouchers.ts'
import { formatAmount, formatFigure } from '#domain/money.ts'
import { AccountPicker } from './account-picker.tsx'
import { AmountInput } from './amount-input.tsx'
import type { LineField, ManualEntry, ManualEntryLine } from './manual-entry.ts'

interface ManualEntryFormProps {
  /**
   * While it is null or empty, a loading text stands in its place.
   */
  entryNumber: string | null
  entry: ManualEntry
  accounts: readonly Account[]
  /**
   * Labels the totals and formats the difference; no amount is converted with it.
   */
  functionalCurrency?: string
  isSaving: boolean
  onEntryDateChange: (date: string) => void
  onDescriptionChange: (text: string) => void
  onAddLine: () => void
  onRemoveLine: (id: string) => void
  onUpdateLine: (id: string, field: LineField, value: string) => void
  onSave: () => void
  onCancel: () => void
}

/** The one form in which a person types a voucher; its host holds what is typed and saves it. */
export function ManualEntryForm({
  entryNumber,
  entry,
  accounts,
  functionalCurrency = 'CNY',
  isSaving,
  onEntryDateChange,
  onDescriptionChange,
  onAddLine,
  onRemoveLine,
  onUpdateLine,
  onSave,
  onCancel,
}: ManualEntryFormProps) {
  const { debit, credit } = totalsOf(entry.lines)
  // The gap without its sign, since the message doesn't say which side is short: 300n against 500n
  // gives 200n, and so does 500n against 300n. Bigints keep it exact, so comparing with 0n is
  // reliable.
  const difference = debit > credit ? debit - credit : credit - debit
  const lines = useRef<HTMLDivElement>(null)
  // Tells a line opened by Enter from one added with the button, which must not pull the focus
  // away. It is a ref because changing it needs no render.
  const isEntering = useRef(false)

  // Waits for the number of lines to change, because the new inputs exist only after the host's
  // state has been rendered. With three lines there are 12 inputs, and at(-4) is index 8, the
  // first field of the third line. Removing a line runs this too, but finds the flag unset.
  useEffect(() => {
    // A line that Enter has opened is there to be filled in at once.
    if (isEntering.current && entry.lines.length > 0) fieldsOf(lines.current).at(-fieldsPerLine)?.focus()
    // Cleared after each run, or the next line added with the button would take the focus as well.
    isEntering.current = false
  }, [entry.lines.length])

  // Sits on the container and receives the key presses that bubble up, so lines that come and go
  // need no handlers of their own.
  const moveOnWithEnter = (event: KeyboardEvent<HTMLDivElement>) => {
    // Enter during text composition is left to the input. Buttons are no input elements, so Enter
    // on a delete button still presses it.
    if (event.key !== 'Enter' || isComposing(event) || !(event.target instanceof HTMLInputElement)) return
    event.preventDefault()
    const fields = fieldsOf(lines.current)
    // On the last field the index runs past the end and gives undefined: with 8 fields, index 7
    // looks up index 8. That is the case in which a line is added.
    const next = fields[fields.indexOf(event.target) + 1]
    if (next) return next.focus()
    // Has to be set by the time the new line is rendered, as the effect reads it then.
    isEntering.current = true
    onAddLine()
  }

  return (
    <Card>
      <CardHeader>
        <CardTitle>手动编辑分录</CardTitle>
        <p className="text-muted-foreground text-sm">凭证号: {entryNumber || '加载中...'}</p>
      </CardHeader>
      <CardContent className="grid gap-4">
        <div className="grid gap-4 sm:grid-cols-[12rem_1fr]">
          <div className="grid gap-1.5">
            <Label htmlFor="entry-date">日期</Label>
            <Input
              id="entry-date"
              type="date"
              value={entry.date}
              onChange={(event) => onEntryDateChange(event.target.value)}
            />
          </div>
          <div className="grid gap-1.5">
            <Label htmlFor="entry-description">摘要</Label>
            <Input
              id="entry-description"
              placeholder="业务摘要"
              value={entry.description}
              onChange={(event) => onDescriptionChange(event.target.value)}
            />
          </div>
        </div>

        {/* biome-ignore lint/a11y/noStaticElementInteractions: only moves the focus from field to field */}
        <div ref={lines} onKeyDown={moveOnWithEnter} className="grid gap-3 md:gap-1.5">
          <div aria-hidden className={`${columns} hidden px-1 font-medium text-muted-foreground text-xs md:grid`}>
            <span>科目</span>
            <span>摘要</span>
            <span className="text-right">借方金额</span>
            <span className="text-right">贷方金额</span>
          </div>
          {entry.lines.map((line, position) => (
            <EntryLine
              key={line.id}
              line={line}
              position={position + 1}
              accounts={accounts}
              isFixed={entry.lines.length <= 2}
              onRemove={onRemoveLine}
              onUpdate={onUpdateLine}
            />
          ))}
          <div className={`${columns} items-center border-t px-1 pt-2.5 font-medium text-sm tabular-nums`}>
            <span className="md:col-span-2">合计（{functionalCurrency}）</span>
            <span className="text-right">
              <span className="md:hidden">借 </span>
              {formatFigure(debit)}
            </span>
            <span className="text-right">
              <span className="md:hidden">贷 </span>
              {formatFigure(credit)}
            </span>
          </div>
        </div>
      </CardContent>
      <CardFooter className="flex-wrap justify-between gap-3">
        <Button type="button" variant="outline" onClick={onAddLine}>
          <PlusIcon aria-hidden />
          添加分录行
        </Button>
        <div className="flex flex-wrap items-center gap-3">
          {difference !== 0n && (
            <p role="status" className="font-medium text-destructive text-sm tabular-nums">
              差额: {formatAmount(difference, functionalCurrency)}
            </p>
          )}
          <Button type="button" variant="outline" onClick={onCancel}>
            取消
          </Button>
          <Button type="button" disabled={isSaving || difference !== 0n} onClick={onSave}>
            {isSaving && <LoadingIndicator label="正在保存" />}
            保存凭证
          </Button>
        </div>
      </CardFooter>
    </Card>
  )
}

/**
 * Shared by the headings, the lines and the totals, so that their columns stay aligned. Narrow
 * screens get two columns; from md on there are five, the last one for the delete button.
 */
const columns = 'grid grid-cols-2 gap-2 md:grid-cols-[minmax(12rem,3fr)_minmax(8rem,3fr)_9rem_9rem_2.25rem]'
/**
 * Has to match the number of inputs that EntryLine renders: account, description, debit and
 * credit. If a field is added there and not counted here, Enter lands in the wrong field of a new
 * line.
 */
const fieldsPerLine = 4
/**
 * Inputs come in document order, which is the order Enter follows. A ref that isn't set yet gives
 * an empty array.
 */
const fieldsOf = (lines: HTMLElement | null): HTMLInputElement[] => [...(lines?.querySelectorAll('input') ?? [])]

interface EntryLineProps {
  line: ManualEntryLine
  /**
   * Counts from 1 and serves the labels alone; changes are addressed by the line's id, which stays
   * the same when lines above are removed.
   */
  position: number
  accounts: readonly Account[]
  /**
   * Set at two lines or fewer, the same limit at which removeLine of useManualEntry leaves the
   * entry as it is.
   */
  isFixed: boolean
  onRemove: (id: string) => void
  onUpdate: (id: string, field: LineField, value: string) => void
}

function EntryLine({ line, position, accounts, isFixed, onRemove, onUpdate }: EntryLineProps) {
  // Binds the field first and takes the text later, so set('debit_amount') is itself a change
  // handler for that field of this line.
  const set = (field: LineField) => (value: string) => onUpdate(line.id, field, value)
  return (
    <fieldset className={`${columns} max-md:rounded-card max-md:border max-md:p-3`}>
      <legend className="sr-only">第 {position} 行</legend>
      <div className="max-md:col-span-2">
        <AccountPicker
          aria-label={`第 ${position} 行科目`}
          accounts={accounts}
          value={line.account_id}
          onChange={set('account_id')}
        />
      </div>
      <Input
        aria-label={`第 ${position} 行摘要`}
        placeholder="行摘要"
        className="max-md:col-span-2"
        value={line.description}
        onChange={(event) => set('description')(event.target.value)}
      />
      <AmountInput
        aria-label={`第 ${position} 行借方金额`}
        placeholder="借方"
        value={line.debit_amount}
        onChange={set('debit_amount')}
      />
      <AmountInput
        aria-label={`第 ${position} 行贷方金额`}
        placeholder="贷方"
        value={line.credit_amount}
        onChange={set('credit_amount')}
      />
      <Button
        type="button"
        variant="ghost"
        size="icon"
        className="max-md:col-span-2 max-md:justify-self-end"
        disabled={isFixed}
        aria-label={`删除第 ${position} 行`}
        onClick={() => onRemove(line.id)}
      >
        <TrashIcon aria-hidden />
      </Button>
    </fieldset>
  )
}
