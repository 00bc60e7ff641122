/*
 * Lets somebody on a phone write an expense claim line by line and save it as a draft. One kept
 * claim holds the head, the items already added and at most one opened line; edits go to the
 * opened line and reach the items only once it is kept. The invoice scan works on both, since an
 * upload may end after its line was closed. Saving checks the title, then waiting invoices, then
 * the lines, and only after the service has taken the claim is the kept one dropped, a new form
 * begun and the list shown.
 */
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useNavigate } from 'react-router'
import { showSuccess, showWarning } from '#client/core/errors/report.ts'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { useToday } from '#client/core/today.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { errorIdOf, FieldError } from '#client/ui/field.tsx'
import { ForbiddenState } from '#client/ui/forbidden-state.tsx'
import { NamedInput } from '#client/ui/named-control.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { PageFoot } from '#client/ui/page-foot.tsx'
import { type ExpenseCategory, expenseClaimsApi } from '#domain/expenses/api.ts'
import {
  amountOf,
  dropBlankClaimItems,
  formatClaimAmount,
  isBlankClaimItem,
  validateExpenseClaim,
} from '#domain/expenses/claim.ts'
import { sumOf, toDecimal } from '#domain/money.ts'
import { type DraftClaimItem, isBlankLine, newDraftClaimItem, writtenLine } from '../draft-items.ts'
import { useCreateExpenseClaim, useExpenseCategories, useFirstCategories } from '../expenses.ts'
import { emptyHead, isTouched, useClaimTurn, useKeptClaim, type WrittenClaim, withLine } from '../kept-claim.ts'
import { useInvoiceScan } from '../use-invoice-scan.ts'
import { ClaimAmount } from './claim-amount.tsx'
import { ClaimItemPanel, scanWords } from './claim-item-panel.tsx'
import { Receipt } from './receipt.tsx'

const longestSubject = 100

/**
 * Permission is settled here, before NewClaim mounts, so that nobody who may not create a claim
 * starts its hooks for categories, scanning and unsaved changes.
 */
export default function MobileNewExpenseClaim() {
  const mayCreate = usePermissions().may(expenseClaimsApi.create)
  const { form, turn, beginAnew } = useClaimTurn(true)
  // A changed key makes React mount a fresh NewClaim. Without it, local state such as a told field
  // problem or an upload's progress would carry over from the saved claim into the next one.
  return mayCreate ? (
    <NewClaim key={turn} form={form} onSaved={beginAnew} />
  ) : (
    <PageContainer>
      <Card>
        <ForbiddenState act="新建" what="报销单" />
      </Card>
    </PageContainer>
  )
}

/** The page's form begins with an empty line, which is none here. */
const begin = ({ head, items, opened }: WrittenClaim = { head: emptyHead, items: [] }): WrittenClaim => ({
  head,
  items: items.filter((line) => !isBlankLine(line)),
  opened,
})

function NewClaim({ form, onSaved }: { form: string; onSaved: () => void }) {
  const navigate = useNavigate()
  const today = useToday()
  const currency = useBookCurrency()
  const { claim, setClaim, drop, headers, tellFailure } = useKeptClaim(form, begin)
  const { head, items, opened } = claim
  const creation = useCreateExpenseClaim(tellFailure)
  const categories = useExpenseCategories()
  const isPreparing = useFirstCategories(true, categories)
  const { refuse, forget, errorAt, toldAt } = useFieldProblem<'claim-title'>()
  useUnsavedChanges(isTouched(claim))

  // Counts what is in items alone. With items of 100 and 20.5 and a new line of 30 still open, the
  // heading and the save button stand at 120.5 until that line is kept.
  const total = toDecimal(sumOf(items.map(amountOf)))
  // The line also stays in items while it is open. Changes build new objects, so the item keeps
  // its former values until keep puts the opened one in its place.
  const open = (line: DraftClaimItem) => setClaim((present) => ({ ...present, opened: line }))
  // Reaches only the opened line, and only if the key still fits. Once the panel has closed or
  // shows another line, such a change does nothing; what may come later has to go through
  // changeEach.
  const change = (key: string, changes: (line: DraftClaimItem) => DraftClaimItem) =>
    setClaim((present) => (present.opened?.key === key ? { ...present, opened: changes(present.opened) } : present))
  // A line being edited can stand twice under one key, in items and as opened. Both get the
  // change: if only the item learned that its invoice had arrived, keeping the opened line would
  // bring back the old waiting entry.
  const changeEach = (changes: (line: DraftClaimItem) => DraftClaimItem) =>
    setClaim((present) => ({
      ...present,
      items: present.items.map(changes),
      opened: present.opened && changes(present.opened),
    }))
  // The opened line is joined in, so that invoices added to it are counted and sent before it is
  // kept.
  const scan = useInvoiceScan({
    lines: opened ? withLine(items, opened) : items,
    change,
    changeEach,
    words: scanWords,
  })
  // Drops the edits made since the line was opened. A new line that was never kept is gone; one
  // from items stays there as it was.
  const close = () => setClaim((present) => ({ ...present, opened: undefined }))
  // The result is built from head and items alone, so opened falls away and the panel closes in
  // the same update that stores the line.
  const keep = (line: DraftClaimItem) => setClaim(({ head, items }) => ({ head, items: withLine(items, line) }))
  const remove = (line: DraftClaimItem) =>
    setClaim((present) => ({ ...present, items: present.items.filter(({ key }) => key !== line.key) }))

  const save = async () => {
    // Trimmed, so a title of spaces is refused as well. The toast and the message at the field say
    // the same.
    if (!head.title.trim()) {
      showWarning('请输入报销主题')
      return refuse('claim-title', '请输入报销主题')
    }
    // This call does more than ask: with invoices waiting it shows its own warning and starts
    // sending them again, so nothing has to be told here.
    if (scan.isWaiting()) return
    const lines = items.map(writtenLine)
    // An empty list passes this test too, as every is true where there is nothing to check.
    if (lines.every(isBlankClaimItem)) return showWarning('请至少添加一笔费用')
    const [issue] = validateExpenseClaim({ title: head.title, items: lines })
    if (issue) {
      // An itemIndex of 2 opens the third line. An issue about the claim as a whole has no index,
      // so items[-1] gives undefined and only the warning appears. The index fits items because
      // lines was mapped one to one from it, blank ones included.
      const faulty = items[issue.itemIndex ?? -1]
      if (faulty) open(faulty)
      return showWarning(issue.message)
    }
    // Blank lines leave only now. Dropped before validation, they would shift the indexes by which
    // the faulty line is found.
    const body = { ...head, title: head.title.trim(), items: dropBlankClaimItems(lines) }
    // If this rejects, nothing below runs: the kept claim is not dropped and the page stays, so
    // saving can be tried again.
    await creation.mutateAsync({ body, headers })
    drop()
    onSaved()
    showSuccess('报销草稿已保存，提交审核后才会进入审批')
    // Replaces the form in the history, so that going back from the list does not lead to it
    // again.
    void navigate('/expense-claims', { replace: true })
  }

  return (
    <PageContainer className="flex min-h-full max-w-xl flex-col gap-3">
      <NamedInput
        {...toldAt('claim-title')}
        id="claim-title"
        label="报销主题"
        placeholder="例如：6月出差费用"
        maxLength={longestSubject}
        value={head.title}
        onChange={({ target }) => {
          forget()
          setClaim((present) => ({ ...present, head: { ...head, title: target.value } }))
        }}
      />
      <FieldError id={errorIdOf('claim-title')} className="-mt-1.5 px-1">
        {errorAt('claim-title')}
      </FieldError>
      {items.length > 0 && (
        <section className="grid grid-cols-1 gap-1.5">
          <h2 className="flex flex-wrap items-baseline justify-between gap-x-2 px-1 text-muted-foreground text-sm tabular-nums">
            已添加费用 ({items.length})
            <ClaimAmount value={total} currency={currency} className="font-medium text-foreground" />
          </h2>
          <Card>
            <ul className="divide-y">
              {items.map((line) => (
                <Line
                  key={line.key}
                  line={line}
                  category={categories.data.find(({ id }) => id === line.category_id)}
                  onOpen={() => open(line)}
                  onRemove={() => remove(line)}
                />
              ))}
            </ul>
          </Card>
        </section>
      )}
      <Button
        type="button"
        variant="ghost"
        className="h-13 border border-input/60 border-dashed text-primary"
        onClick={() => open(newDraftClaimItem(today))}
      >
        <PlusIcon aria-hidden />
        添加费用
      </Button>
      {items.length > 0 && (
        <PageFoot>
          <Button
            type="button"
            disabled={creation.isPending}
            // Whoever made the request has told of its failure; what was typed stays.
            onClick={() => void save().catch(() => undefined)}
          >
            {creation.isPending ? '保存中...' : `保存草稿 (${formatClaimAmount(total, currency)})`}
          </Button>
        </PageFoot>
      )}
      {opened && (
        <ClaimItemPanel
          key={opened.key}
          line={opened}
          saved={items.find(({ key }) => key === opened.key)}
          scan={scan}
          categories={isPreparing ? undefined : categories.data}
          onChange={change}
          onSave={() => keep(opened)}
          onClose={close}
        />
      )}
    </PageContainer>
  )
}

interface LineProps {
  line: DraftClaimItem
  /**
   * Undefined when the line's category_id matches none of the categories at hand; the row then
   * shows no category badge.
   */
  category: ExpenseCategory | undefined
  onOpen: () => void
  onRemove: () => void
}

/**
 * Opening and removing are sibling buttons, as a button must not stand inside another. Both take
 * the description into their labels, or its fallback, so a screen reader can tell the rows apart.
 */
function Line({ line, category, onOpen, onRemove }: LineProps) {
  const currency = useBookCurrency()
  // The sparkle appears only while the chosen category is still the suggested one. Both ids may be
  // empty strings, which would be equal, hence the test against an empty category_id.
  const { amount, description, files, waiting, category_id, ai_suggested_category_id } = line
  const text = description || '未填写说明'
  return (
    <li className="flex items-center pr-1">
      <button
        type="button"
        aria-label={`编辑${text}`}
        onClick={onOpen}
        className="focus-ring flex min-w-0 flex-1 items-center gap-3 py-2.5 pl-3 text-left -outline-offset-2 active:bg-accent"
      >
        <Receipt url={files[0]?.url} />
        <span className="grid min-w-0 flex-1 grid-cols-1 gap-0.5">
          <span className="flex flex-wrap items-center gap-x-1.5">
            <ClaimAmount value={amount} currency={currency} className="flex-1 font-medium text-base" />
            {category_id !== '' && category_id === ai_suggested_category_id && (
              <SparkleIcon aria-label="AI 推荐" className="size-4 text-warning" />
            )}
            {category && <ToneBadge>{category.display_name}</ToneBadge>}
            {waiting.length > 0 && <ToneBadge tone="warning">照片待上传</ToneBadge>}
          </span>
          <span className="truncate text-muted-foreground text-sm">{text}</span>
        </span>
        <CaretRightIcon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
      </button>
      <Button
        type="button"
        variant="ghost"
        size="icon"
        aria-label={`删除${text}`}
        className="text-muted-foreground"
        onClick={onRemove}
      >
        <TrashIcon aria-hidden />
      </Button>
    </li>
  )
}
