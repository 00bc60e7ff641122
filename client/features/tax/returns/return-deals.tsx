/*
 * Lets people settle which vouchers belong to which invoices of a draft return. ReturnDealsNote
 * loads the deals of the form and shows up to three parts: open questions, answers already given,
 * and income without tax; an empty part is left out. They all answer through useAnswerDeals, with
 * the form's id and a list of answers, and give it onForm for the form that results. Picks in
 * Questions stay local until its button sends them together, whereas taking an answer back or
 * joining an invoice to a voucher is sent at once.
 */
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { VoucherPeek } from '#client/features/bookkeeping/index.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { Button } from '#client/ui/button.tsx'
import { PeekDrawer } from '#client/ui/drawer.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { NativeSelect } from '#client/ui/native-select.tsx'
import { formatAmount, formatCount } from '#domain/money.ts'
import { type ReturnDeals, type TaxFilingForm, taxFilingFormsApi } from '#domain/tax/returns/api.ts'
import { BookingChoice, summaryOf } from './booking-choice.tsx'
import { useAnswerDeals, useReturnDeals } from './tax-filing-forms.ts'

interface ReturnDealsNoteProps {
  form: TaxFilingForm
  /**
   * Classes for the box around a part. Answered does without them, as it is a plain fold-out.
   */
  look: string
  /** Generated anew with what was answered. */
  onForm: (form: TaxFilingForm) => void
}

/** What only people know of the deals that a draft counts: which voucher books an invoice, and where no tax was owed. */
export function ReturnDealsNote({ form, look, onForm }: ReturnDealsNoteProps) {
  // Id of the voucher in the drawer, or undefined while it is closed. It is kept here and not in
  // Untaxed, so the drawer does not vanish when an answer empties that part.
  const [shown, setShown] = useState<string>()
  return (
    <ListState list={useReturnDeals(form)} what="待确认的发票" failure="待确认的发票加载失败" loading={null}>
      {({ questions, answered, untaxed }) => (
        <>
          {questions.length > 0 && (
            <Questions key={form.id} form={form} questions={questions} look={look} onForm={onForm} />
          )}
          {answered.length > 0 && <Answered form={form} answered={answered} onForm={onForm} />}
          {untaxed.count > 0 && <Untaxed form={form} untaxed={untaxed} look={look} onForm={onForm} onOpen={setShown} />}
          {shown && (
            <PeekDrawer title="凭证详情" onClose={() => setShown(undefined)}>
              <VoucherPeek id={shown} />
            </PeekDrawer>
          )}
        </>
      )}
    </ListState>
  )
}

interface QuestionsProps extends ReturnDealsNoteProps {
  /**
   * Never empty here, since ReturnDealsNote leaves the part out when there is nothing to ask.
   */
  questions: ReturnDeals['questions']
}

function Questions({ form, questions, look, onForm }: QuestionsProps) {
  const { may } = usePermissions()
  const answering = useAnswerDeals(onForm)
  // Holds only what was picked by hand, by invoice id. The parent keys this component by the
  // form's id, so picks made for one return are dropped when another takes its place.
  const [chosen, setChosen] = useState<Readonly<Record<string, readonly string[]>>>({})
  // Three cases must stay apart: undefined is not answered yet, an empty list says that no voucher
  // books the invoice, and ids name the vouchers. A pick by hand wins over the proposal even when
  // it is empty. A proposal of v1 counts as picked from the start, but an empty proposal leaves
  // the question open.
  const asked = questions.map((question) => {
    const { invoice, proposed } = question
    return { question, picked: chosen[invoice.id] ?? (proposed.length > 0 ? proposed : undefined) }
  })
  // Open questions drop out, while an empty pick is sent, because an empty array is truthy. The
  // ids name the whole set and not just the new ones: with v0 booked already and v3 and v4 picked,
  // v0, v3 and v4 go out.
  const answers = asked.flatMap(({ question: { invoice, booked }, picked }) =>
    picked ? { invoice_id: invoice.id, entry_ids: [...booked.map(({ id }) => id), ...picked] } : [],
  )
  // The button's words follow the number of answers. With one of three questions answered it
  // offers to confirm 已选的, and with three of three 以上. With none it is disabled.
  return (
    <section aria-label="待确认的发票" className={look}>
      <p>
        {formatCount(questions.length)}{' '}
        张发票尚未关联凭证或金额未全部入账，但可能已由下列凭证入账。本表暂按同一笔业务计算，请确认后再申报，以免重复或漏计。
      </p>
      <ul className="mt-2 grid max-h-72 gap-2 overflow-y-auto">
        {asked.map(({ question, question: { invoice }, picked }) => (
          <li key={invoice.id} className="grid gap-1 sm:grid-cols-2 sm:items-center sm:gap-3">
            <span className="min-w-0">
              <span className="flex justify-between gap-2">
                <span className="truncate" title={invoice.about}>
                  {invoice.about}
                </span>
                <AmountText amount={formatAmount(invoice.amount)} />
              </span>
              <span className="block truncate text-muted-foreground text-xs tabular-nums">
                {momentText(invoice.day, 'day')} · {invoice.number}
              </span>
            </span>
            <BookingChoice
              question={question}
              picked={picked}
              isDisabled={!may(taxFilingFormsApi.answerDeals) || answering.isPending}
              onPick={(ids) => setChosen((before) => ({ ...before, [invoice.id]: ids }))}
            />
          </li>
        ))}
      </ul>
      {may(taxFilingFormsApi.answerDeals) && (
        <Button
          type="button"
          size="sm"
          className="mt-2"
          disabled={answering.isPending || answers.length === 0}
          onClick={() => answering.mutate({ params: { id: form.id }, body: { answers } })}
        >
          {answering.isPending && <LoadingIndicator label="正在更新申报表" />}
          确认{answers.length < questions.length ? '已选的' : '以上'}对应关系
        </Button>
      )}
    </section>
  )
}

interface AnsweredProps extends Omit<ReturnDealsNoteProps, 'look'> {
  /**
   * An answer without vouchers is one that says the invoice is not booked yet, so it has a text of
   * its own.
   */
  answered: ReturnDeals['answered']
}

/** For second thoughts. */
function Answered({ form, answered, onForm }: AnsweredProps) {
  const { may } = usePermissions()
  const answering = useAnswerDeals(onForm)
  // Taking back sends the invoice id without entry_ids. That is not the same as an empty list,
  // which would be an answer: no voucher books this invoice.
  return (
    <details className="text-sm">
      <summary className="focus-ring w-fit cursor-pointer rounded-button text-muted-foreground">
        已确认 {formatCount(answered.length)} 张发票的入账情况
      </summary>
      <ul className="mt-1 grid gap-1">
        {answered.map(({ invoice, vouchers }) => (
          <li key={invoice.id} className="flex flex-wrap items-center justify-between gap-x-3">
            <span className="min-w-0 break-words">
              {invoice.about} {formatAmount(invoice.amount)}：
              {vouchers.length > 0
                ? `由凭证 ${vouchers.map(({ number }) => number).join('、')} 入账`
                : '尚未入账，另行计算'}
            </span>
            {may(taxFilingFormsApi.answerDeals) && (
              <Button
                type="button"
                variant="ghost"
                size="sm"
                disabled={answering.isPending}
                aria-label={`撤销对发票 ${invoice.number} 的确认`}
                onClick={() =>
                  answering.mutate({ params: { id: form.id }, body: { answers: [{ invoice_id: invoice.id }] } })
                }
              >
                撤销
              </Button>
            )}
          </li>
        ))}
      </ul>
    </details>
  )
}

interface UntaxedProps extends ReturnDealsNoteProps {
  /**
   * Here count and total can cover more vouchers than are listed. When count is above the length
   * of the list, a line below says that only the largest are shown.
   */
  untaxed: ReturnDeals['untaxed']
  /**
   * Gets the id of the voucher, which the parent then shows in its drawer.
   */
  onOpen: (voucherId: string) => void
}

function Untaxed({ form, untaxed: { count, total, vouchers, invoices }, look, onForm, onOpen }: UntaxedProps) {
  const { may } = usePermissions()
  const answering = useAnswerDeals(onForm)
  // Answers for one invoice with this single voucher, without a button to confirm. The select
  // keeps its value at the empty option, so it shows the prompt again after a pick, and choosing
  // the prompt itself is no change and sends nothing.
  const join = (invoice_id: string, entry_id: string) =>
    answering.mutate({ params: { id: form.id }, body: { answers: [{ invoice_id, entry_ids: [entry_id] }] } })
  // Anybody who sees the list can open a voucher. The select beside it needs both the permission
  // to answer and at least one invoice to offer.
  return (
    <section aria-label="没有销项税额的收入" className={look}>
      <p>
        {formatCount(count)} 张凭证共 {formatAmount(total)}{' '}
        收入既没有销项税额，也没有发票，本表未计税。出口或免税收入无需处理；已开票的请关联发票，漏记税额的请更正凭证后重新生成。
      </p>
      <ul className="mt-1 grid max-h-48 gap-1 overflow-y-auto">
        {vouchers.map((voucher) => (
          <li key={voucher.id} className="flex min-w-0 items-center gap-2">
            <button
              type="button"
              className="focus-ring min-w-0 flex-1 truncate rounded-button text-left text-xs tabular-nums underline-offset-4 hover:underline"
              onClick={() => onOpen(voucher.id)}
            >
              {summaryOf(voucher)}
            </button>
            {invoices.length > 0 && may(taxFilingFormsApi.answerDeals) && (
              <NativeSelect
                className="w-36 shrink-0"
                aria-label={`为凭证 ${voucher.number} 关联发票`}
                value=""
                disabled={answering.isPending}
                onChange={({ target }) => join(target.value, voucher.id)}
              >
                <option value="">关联发票…</option>
                {invoices.map((invoice) => (
                  <option key={invoice.id} value={invoice.id}>
                    {summaryOf(invoice)}
                  </option>
                ))}
              </NativeSelect>
            )}
          </li>
        ))}
      </ul>
      {count > vouchers.length && (
        <p className="text-muted-foreground text-xs">仅列出金额最大的 {formatCount(vouchers.length)} 张。</p>
      )}
    </section>
  )
}
