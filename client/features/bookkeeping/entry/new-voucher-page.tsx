/*
 * Lets an accountant type a voucher by hand, or start it from a bank transaction named in the
 * address, and saves it as a draft. The outer component decides whether the form is shown and,
 * through its key, when it starts afresh. The inner one joins the form's state, the kept copy, the
 * linked invoice and the request. Saving keeps the input first and then sends it; only success
 * drops the copy, empties the form and leaves for the list.
 */
import { LockKeyIcon } from '@phosphor-icons/react/LockKey'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useNavigate, useSearchParams } from 'react-router'
import type { SavedDraft } from '#client/core/offline/draft-vouchers.ts'
import { useToday } from '#client/core/today.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { Alert, AlertDescription, AlertTitle, WarningBar } from '#client/ui/alert.tsx'
import { BackArrow } from '#client/ui/back-arrow.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { ForbiddenState } from '#client/ui/forbidden-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import type { BankTransactionDetail } from '#domain/banking/lines/api.ts'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { mainlandWorkspaceId } from '#domain/jurisdictions/index.ts'
import { useAccounts } from '../accounts/accounts.ts'
import { useCreateJournalEntry, useNextVoucherNumber } from '../vouchers.ts'
import { InvoiceLinkBox } from './invoice-link-box.tsx'
import { useKeeping, useKeptVoucher } from './kept-voucher.ts'
import { blankEntry, contentOf, prefillLinesFromBankTransaction, useManualEntry } from './manual-entry.ts'
import { ManualEntryForm } from './manual-entry-form.tsx'
import { useBankTransaction, useBookedBefore } from './voucher-sources.ts'

/** The page stays open behind the others, so each voucher that is done with makes room for an empty one. */
export default function ManualJournalEntryPage() {
  // Used in the key of the form: going from `0 null` to `1 null` makes React unmount the old form
  // with all its state and mount a new one.
  const [done, setDone] = useState(0)
  const bankTransactionId = useSearchParams()[0].get('bank_transaction_id')
  const mayCreate = usePermissions().may(journalEntriesApi.create)
  // A latch: it turns true with the first render that has the right and is not set back. Losing
  // the right later only changes `mayCreate`, so the form stays mounted under a notice.
  const [wasOpened, setOpened] = useState(mayCreate)
  // Setting state while rendering makes React render again before it goes on to the children; the
  // check of `wasOpened` ends that after one round.
  if (mayCreate && !wasOpened) setOpened(true)
  // What was typed outlives the right to save it.
  if (!wasOpened)
    return (
      <PageContainer>
        <Card>
          <ForbiddenState act="新建" what="凭证" />
        </Card>
      </PageContainer>
    )
  return (
    <NewVoucher
      key={`${done} ${bankTransactionId}`}
      bankTransactionId={bankTransactionId}
      mayCreate={mayCreate}
      // The form must be gone before its tab is left, or the tab would still count as unsaved.
      onDone={() => flushSync(() => setDone(done + 1))}
    />
  )
}

interface NewVoucherProps {
  /**
   * Null for a voucher that doesn't start from a line of the statement.
   */
  bankTransactionId: string | null
  mayCreate: boolean
  /** Saved or given up. */
  onDone: () => void
}

function NewVoucher({ bankTransactionId, mayCreate, onDone }: NewVoucherProps) {
  const navigate = useNavigate()
  const today = useToday()
  const currency = useBookCurrency()
  const isMainland = mainlandWorkspaceId(useWorkspace().currentWorkspace) !== undefined
  // Has to come before the form and the invoice, which take what was found as their initial
  // values. A found entry also makes the form start as touched, so it counts as unsaved from the
  // first render.
  const kept = useKeptVoucher(bankTransactionId)
  const form = useManualEntry(() => blankEntry(today), kept.found?.entry)
  // A form left open overnight, with nothing in it yet, is one of the new day.
  if (!form.isTouched && !bankTransactionId && form.entry.date !== today) form.fill({ date: today })
  const [invoiceId, setInvoiceId] = useState(kept.found?.invoiceId ?? '')
  const accounts = useAccounts()
  // Asked for the date in the form, not for today, so the number on show follows a change of date.
  const nextNumber = useNextVoucherNumber(form.entry.date).data
  const creation = useCreateJournalEntry(kept.key)
  const bankLine = useBankTransaction(bankTransactionId)
  // Choosing an invoice doesn't touch the form's own state, so it has to be counted here as well.
  const isDirty = form.isTouched || invoiceId !== ''
  const { leave, question } = useLeaveQuestion(isDirty)
  // Null says that there is nothing to keep, whereas an empty string is a voucher in progress
  // without an invoice.
  useKeeping(kept, form.entry, isDirty ? invoiceId : null)
  // A voucher that was kept gets no prefill, or the bank's data would replace what was typed.
  // `fill` leaves the form untouched, so a voucher that is merely prefilled can be left without a
  // question. The date keeps its first ten characters: `2024-03-05T08:00` becomes `2024-03-05`.
  usePrefill(kept.found ? undefined : bankLine.data, (line) =>
    form.fill({ date: line.transaction_date.slice(0, 10), ...prefillLinesFromBankTransaction(line, currency) }),
  )

  const save = () => {
    const voucher = {
      ...contentOf(form.entry),
      entry_number: kept.numberToSend(nextNumber),
      attachment_count: invoiceId ? 1 : 0,
      bank_transaction_id: bankTransactionId ?? undefined,
      invoice_id: invoiceId || undefined,
    }
    // Kept before the request starts, so the input is not held by the open form alone while the
    // answer is awaited. After a failure the form stays as it is, because `onDone` is called in
    // `finish` and not by `kept.settle`.
    kept.keep(form.entry, invoiceId)
    creation.mutateAsync(voucher).then(finish, kept.settle)
  }
  const finish = (saved: SavedDraft) => {
    kept.drop()
    onDone()
    // A voucher that went through is opened by its id, a queued one leads to the plain list.
    // `replace` takes the finished form out of the history, so going back doesn't return to it.
    if (saved.isQueued) void navigate('/journal-entries', { replace: true })
    else void navigate(`/journal-entries?id=${saved.voucher.id}`, { replace: true, state: { isSaved: true } })
  }

  // Handed to `leave` rather than called directly, so that unsaved input can be asked about first.
  // The kept copy goes too, or the voucher that was given up would be found again.
  const cancel = () => {
    kept.drop()
    onDone()
    void navigate('/journal-entries')
  }

  return (
    <PageContainer className="grid grid-cols-1 gap-3 max-md:gap-2">
      <header className="flex min-h-8 items-center gap-1.5 max-md:min-h-0">
        <BackArrow label="返回凭证管理" onClick={() => void navigate('/journal-entries')} />
        <div className="flex items-baseline gap-2.5 max-md:flex-wrap max-md:gap-x-2 max-md:gap-y-0">
          <h2 className="font-semibold text-base max-md:sr-only">新建凭证</h2>
          <p className="text-muted-foreground text-xs max-md:text-foreground max-md:text-sm">人工记账</p>
          <span aria-hidden className="h-3 w-px self-center bg-border max-md:hidden" />
          <p className="text-muted-foreground text-xs">手工录入凭证信息，保存为草稿后进入凭证管理。</p>
        </div>
      </header>
      {!mayCreate && (
        <Alert variant="destructive">
          <LockKeyIcon aria-hidden />
          <AlertTitle>没有新建凭证的权限</AlertTitle>
          <AlertDescription>您的权限已变更，这张凭证暂时不能保存。已填写的内容会保留，请联系管理员。</AlertDescription>
        </Alert>
      )}
      {bankTransactionId && <BankNotice isPending={bankLine.isPending} isError={bankLine.isError} />}
      <BookedBefore line={bankLine.data} />
      {accounts.isError && (
        <ErrorState
          variant="inline"
          title="会计科目加载失败"
          error={accounts.error}
          onRetry={() => void accounts.refetch()}
        />
      )}
      <Card>
        <ManualEntryForm
          title="手动编辑分录"
          entryNumber={nextNumber ?? null}
          form={form}
          isSaving={creation.isPending}
          onSave={save}
          onCancel={() => leave(cancel)}
        >
          {isMainland && <InvoiceLinkBox value={invoiceId} onChange={setInvoiceId} />}
        </ManualEntryForm>
        {question}
      </Card>
    </PageContainer>
  )
}

/** Once per line of the statement: what is edited afterwards stays. */
function usePrefill(line: BankTransactionDetail | undefined, fill: (line: BankTransactionDetail) => void) {
  // The id of the line last filled in, not a mere flag. Fetching the same line again may give a
  // new object and run the effect, which then stops at the comparison; a line with another id
  // would be filled in.
  const prefilled = useRef('')
  // `fill` is a new function on each render. As an effect event it is called in its latest form
  // without being a dependency, so renders alone don't run the effect.
  const fillIn = useEffectEvent(fill)
  useEffect(() => {
    if (!line || line.id === prefilled.current) return
    prefilled.current = line.id
    fillIn(line)
  }, [line])
}

/** Payroll and claims book their payments before the bank tells of them, and colleagues may be doing it by hand. */
function BookedBefore({ line }: { line: BankTransactionDetail | undefined }) {
  const navigate = useNavigate()
  const { booked: voucher, waiting } = useBookedBefore(line)
  // `useBookedBefore` answers with either `booked` or `waiting`, so the order of the two checks
  // hides nothing. A waiting voucher can only be looked at, while a booked one leads on to
  // matching.
  if (waiting) {
    const { id, entry_number, entry_date, description } = waiting
    return (
      <WarningBar
        title="这笔流水可能正在记账"
        text={`凭证 ${entry_number}（${entry_date} ${description}）与它日期、金额和银行相同，还未过账；过账后匹配即可，不必重复记账。`}
      >
        <Button
          type="button"
          variant="outline"
          size="sm"
          onClick={() => void navigate('/journal-entries', { state: { openEntryId: id } })}
        >
          查看凭证
        </Button>
      </WarningBar>
    )
  }
  // Also the way out while there is no line yet or the candidates are still loading.
  if (!voucher) return null
  return (
    <WarningBar
      title="这笔流水可能已经入账"
      text={`凭证 ${voucher.entry_number}（${voucher.entry_date} ${voucher.description}）与它相符，匹配即可，不必重复记账。`}
    >
      <Button
        type="button"
        variant="outline"
        size="sm"
        onClick={() => void navigate('/reconciliation?status=unmatched')}
      >
        去匹配
      </Button>
    </WarningBar>
  )
}

/**
 * As a `status` region it lets screen readers announce the change from reading the line to having
 * filled it in, without moving the focus.
 */
function BankNotice({ isPending, isError }: { isPending: boolean; isError: boolean }) {
  const text = isPending
    ? '正在读取流水日期、摘要、方向和币种…'
    : isError
      ? '流水读取失败，请返回对账页重试。'
      : '日期、摘要和金额已带入；请选择会计科目，外币流水还需确认适用汇率。保存草稿后保留流水来源，审核并过账后才完成匹配。'
  return (
    <section role="status" className="rounded-card border bg-muted/50 px-4 py-3 text-sm">
      <p className="font-medium">正在根据银行流水填写凭证</p>
      <p className="text-muted-foreground">{text}</p>
    </section>
  )
}
