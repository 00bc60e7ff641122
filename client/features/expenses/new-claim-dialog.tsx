/*
 * Draws the dialog in which an expense claim is written, with one form for a new claim and for a
 * saved draft. NewClaim and EditExpenseClaimDialog each own the claim's state, the first starting
 * from the kept draft and the second from the claim it is given. Both pass it to ClaimDialog,
 * which changes it through updater functions, checks it and hands it to useClaimSaving. A new
 * claim closes without a question because its text is kept, whereas a changed draft asks first.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { showWarning } from '#client/core/errors/report.ts'
import { useToday } from '#client/core/today.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { Button } from '#client/ui/button.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { Field, FieldError } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import type { ExpenseCategory, ExpenseClaimDetail } from '#domain/expenses/api.ts'
import { amountOf, dropBlankClaimItems, formatClaimAmount, validateExpenseClaim } from '#domain/expenses/claim.ts'
import { sumOf, toDecimal } from '#domain/money.ts'
import { ClaimItemCard } from './claim-item-card.tsx'
import { type DraftClaimItem, draftItemOf, newDraftClaimItem, writtenLine } from './draft-items.ts'
import {
  emptyHead,
  isTouched,
  type KeptClaim,
  useClaimTurn,
  useKeptClaim,
  type WrittenClaim,
  withLine,
} from './kept-claim.ts'
import { useClaimSaving } from './use-claim-saving.ts'
import { useInvoiceScan } from './use-invoice-scan.ts'

interface ClaimDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  categories: readonly ExpenseCategory[]
}

/**
 * Null turns into an empty text here, because the inputs need a string and isTouched trims every
 * text of the head.
 */
const headOf = ({ title, department, description }: ExpenseClaimDetail): typeof emptyHead => ({
  title,
  department: department ?? '',
  description: description ?? '',
})

/** Closed without saving, a new claim keeps what was typed for the next time. */
export function NewExpenseClaimDialog(props: ClaimDialogProps) {
  const { form, turn, beginAnew } = useClaimTurn(props.open)
  // A new `turn` mounts NewClaim afresh, so its state is built again from what is kept. That
  // happens after a save, and when this form comes to the front after the phone's was used.
  return <NewClaim key={turn} {...props} form={form} onSaved={beginAnew} />
}

function NewClaim({ form, onSaved, ...props }: ClaimDialogProps & { form: string; onSaved: () => void }) {
  const today = useToday()
  // Builds the state that the form starts with. This form has no opened line, so one left open on
  // a phone is put among the others: in place of the line with the same key, or at the end. An
  // empty list gets one blank line with today's date, so there is a card to fill in.
  const begin = ({ head, items, opened }: WrittenClaim = { head: emptyHead, items: [] }): WrittenClaim => {
    const lines = opened ? withLine(items, opened) : items
    return { head, items: lines.length > 0 ? lines : [newDraftClaimItem(today)] }
  }
  const kept = useKeptClaim(form, begin)
  const { claim, setClaim } = kept
  // Opened for the first time on a later day.
  if (!props.open && !isTouched(claim) && claim.items[0]?.expense_date !== today) setClaim(begin())
  // The draft has to be dropped first: `onSaved` mounts the form anew, and that form begins with
  // whatever is still kept.
  const finish = () => {
    kept.drop()
    onSaved()
  }
  return <ClaimDialog {...props} claim={claim} onChange={setClaim} kept={kept} onSaved={finish} />
}

/** A saved draft to go on with. Render it while that is edited. */
export function EditExpenseClaimDialog({ draft, ...props }: ClaimDialogProps & { draft: ExpenseClaimDetail }) {
  // Taken once, on mounting. When `draft` is read again meanwhile, it neither overwrites what is
  // being typed nor moves the state that `isChanged` compares with.
  const [start] = useState(() => ({ head: headOf(draft), items: draft.items.map(draftItemOf) }))
  const [claim, setClaim] = useState<WrittenClaim>(start)
  // Compared by content, so a letter typed and deleted again leaves the claim unchanged and
  // closing asks nothing.
  const isChanged = JSON.stringify(claim) !== JSON.stringify(start)
  return <ClaimDialog {...props} claim={claim} onChange={setClaim} draft={draft} isChanged={isChanged} />
}

/**
 * Editing passes `draft` and `isChanged`; a new claim passes `kept` and `onSaved` instead.
 * ClaimDialog tells the two cases apart by `draft`.
 */
interface ClaimFormProps extends ClaimDialogProps {
  claim: WrittenClaim
  /**
   * Takes an updater rather than a finished claim, so that a change arriving late, say from a
   * scan, applies to the claim as it is by then.
   */
  onChange: (change: (claim: WrittenClaim) => WrittenClaim) => void
  draft?: ExpenseClaimDetail
  kept?: KeptClaim
  isChanged?: boolean
  onSaved?: () => void
}

function ClaimDialog({ open, onOpenChange, categories, claim, onChange, draft, kept, ...more }: ClaimFormProps) {
  // A new claim passes no `isChanged`, so anything typed in it counts as a change.
  const { isChanged = isTouched(claim), onSaved } = more
  const today = useToday()
  const currency = useBookCurrency()
  const { head, items } = claim
  const setItems = (next: (lines: DraftClaimItem[]) => DraftClaimItem[]) =>
    onChange(({ head, items }) => ({ head, items: next(items) }))
  const [isChecked, setChecked] = useState(false)
  // Finds the line by key, not by place. If lines were removed in the meantime, a late change
  // still meets its own line, or none.
  const change = (key: string, changes: (line: DraftClaimItem) => DraftClaimItem) =>
    setItems((lines) => lines.map((line) => (line.key === key ? changes(line) : line)))
  const changeEach = (changes: (line: DraftClaimItem) => DraftClaimItem) => setItems((lines) => lines.map(changes))
  const scan = useInvoiceScan({ lines: items, change, changeEach })
  const fields = useRef<HTMLFieldSetElement>(null)
  const list = useRef<HTMLElement>(null)

  // The check, the total and the save all use this one list and so see the same values, while the
  // cards draw the raw `items`.
  const lines = items.map(writtenLine)
  const { leave, question } = useLeaveQuestion(isChanged)

  // Stays empty until a save has been refused, so nobody meets errors in a form just opened. From
  // then on it is worked out at each render, and an error goes as soon as its cause does.
  const issues = isChecked ? validateExpenseClaim({ title: head.title, items: lines }) : []

  /** The next line begins below the others, perhaps out of sight. */
  const add = () => {
    // flushSync puts the new card into the page at once. Without it the last child on the next
    // line would still be the card before.
    flushSync(() => setItems((lines) => [...lines, newDraftClaimItem(today)]))
    const line = list.current?.lastElementChild
    if (line instanceof HTMLElement) line.focus()
  }

  const close = () => {
    onOpenChange(false)
    onSaved?.()
  }

  const { isStoring, isSubmitting, save } = useClaimSaving(draft, kept, close)
  const isBusy = isStoring || isSubmitting

  // Serves both buttons. The check is the same for a draft and for a submission; `isToSubmit` is
  // merely passed on to `save`.
  const checkAndSave = (isToSubmit: boolean) => {
    // While the scan answers that it is waiting, nothing is checked or saved.
    if (scan.isWaiting()) return
    // The warning tells of the first issue only, while `issues` marks the others at their fields
    // as well.
    const [issue] = validateExpenseClaim({ title: head.title, items: lines })
    // The marks have to be in the page before the query below looks for aria-invalid; otherwise
    // the first refused save would find no field to focus. Without an issue this turns the marks
    // off again.
    flushSync(() => setChecked(issue !== undefined))
    if (issue) {
      // Takes the first marked field in the order of the page, from the title down through the
      // cards.
      fields.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus()
      return showWarning(issue.message)
    }
    // Blank lines are dropped only now. The check was given the full list, so that the `itemIndex`
    // of an issue matches the place of a card on the screen.
    void save({ ...head, items: dropBlankClaimItems(lines) }, isToSubmit)
  }

  // Without a place, only issues with no `itemIndex` match, which are those of the claim as a
  // whole, such as a missing title. Places count from 0, though the cards are numbered from 1: the
  // second card asks with place 1.
  const errorOf = (code: string, place?: number) =>
    issues.find((issue) => issue.code === code && issue.itemIndex === place)?.message

  // While a save is running the dialog can't be closed. A draft goes through the leave question; a
  // new claim closes at once, as its content is kept for the next time.
  const turn = (next: boolean) => {
    if (isBusy) return
    if (draft) leave(() => onOpenChange(next))
    else onOpenChange(next)
  }

  return (
    <Dialog open={open} onOpenChange={turn}>
      <DialogContent className="max-w-3xl grid-rows-[auto_minmax(0,1fr)_auto] overflow-hidden">
        <DialogHeader>
          <DialogTitle>{draft ? `编辑报销单 ${draft.claim_number}` : '新建报销单'}</DialogTitle>
          <DialogDescription>填写费用明细后保存为草稿或直接提交审核</DialogDescription>
        </DialogHeader>
        <fieldset
          ref={fields}
          disabled={isBusy}
          className="-mx-overlay grid min-w-0 content-start gap-4 overflow-y-auto overscroll-contain px-overlay pb-4"
        >
          <Head
            head={head}
            onChange={(head) => onChange((claim) => ({ ...claim, head }))}
            titleError={errorOf('TITLE_REQUIRED')}
          />
          <section ref={list} aria-label="费用明细" className="grid gap-3">
            <div className="flex items-center justify-between">
              <h3 className="font-medium text-sm">费用明细</h3>
              <Button type="button" variant="outline" size="sm" onClick={add}>
                <PlusIcon aria-hidden />
                添加
              </Button>
            </div>
            {errorOf('ITEM_REQUIRED') && <FieldError>{errorOf('ITEM_REQUIRED')}</FieldError>}
            {items.map((line, place) => (
              <ClaimItemCard
                key={line.key}
                line={line}
                number={place + 1}
                categories={categories}
                scan={scan}
                errors={{
                  amount: errorOf('ITEM_AMOUNT_INVALID', place),
                  category: errorOf('ITEM_CATEGORY_REQUIRED', place),
                  date: errorOf('ITEM_DATE_REQUIRED', place),
                }}
                onChange={(changes) => change(line.key, (before) => ({ ...before, ...changes }))}
                onRemove={
                  items.length > 1 ? () => setItems((lines) => lines.filter(({ key }) => key !== line.key)) : undefined
                }
              />
            ))}
          </section>
        </fieldset>
        <div className="-mx-overlay -mt-overlay flex flex-wrap items-center justify-between gap-2 border-t px-overlay pt-3">
          <p className="text-sm" aria-live="polite">
            合计金额:{' '}
            <strong className="font-semibold tabular-nums">
              {formatClaimAmount(toDecimal(sumOf(lines.map(amountOf))), currency)}
            </strong>
          </p>
          <div className="flex gap-2 max-sm:w-full max-sm:[&>*]:flex-1">
            <Button
              type="button"
              variant="outline"
              disabled={isBusy || scan.isUploading}
              onClick={() => checkAndSave(false)}
            >
              {isStoring && <LoadingIndicator label="正在保存" />}
              保存草稿
            </Button>
            <Button type="button" disabled={isBusy || scan.isUploading} onClick={() => checkAndSave(true)}>
              {isSubmitting && <LoadingIndicator label="正在提交" />}
              提交审核
            </Button>
          </div>
        </div>
        {question}
      </DialogContent>
    </Dialog>
  )
}

interface HeadProps {
  head: typeof emptyHead
  onChange: (head: typeof emptyHead) => void
  titleError: string | undefined
}

function Head({ head, onChange, titleError }: HeadProps) {
  // Binds an input to one text of the head. The handler passes up a whole head with only that text
  // replaced, so the other two keep the values of the last render.
  const field = (name: keyof typeof emptyHead) => ({
    value: head[name],
    onChange: ({ target }: { target: { value: string } }) => onChange({ ...head, [name]: target.value }),
  })
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <Field label="标题" isRequired error={titleError}>
        <Input {...field('title')} maxLength={200} placeholder="例: 5月出差报销" autoComplete="off" />
      </Field>
      <Field label="部门">
        <Input {...field('department')} maxLength={100} placeholder="选填" autoComplete="off" />
      </Field>
      <Field label="说明" className="sm:col-span-2">
        <Textarea {...field('description')} rows={2} maxLength={2000} placeholder="报销事由说明（选填）" />
      </Field>
    </div>
  )
}
