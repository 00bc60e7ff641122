/*
 * Draws a drafted voucher as a card: title and state, lines, totals, papers and, at the foot,
 * either the plan that would book it or a form for the facts it lacks. VoucherDraftCard makes the
 * quiet actions once and hands them to whichever foot is shown. Completion keeps what is typed in
 * its own state and passes it on only when submitted; nothing here books or saves by itself.
 * ReplacedDraft is the reduced form for an answer whose voucher appears again later.
 */
import { PaperclipIcon } from '@phosphor-icons/react/Paperclip'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { type FormEvent, type ReactNode, useState } from 'react'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { RowAction } from '#client/ui/row-action.tsx'
import type { VoucherProposal } from '#domain/agent/conversations/records.ts'
import { VoucherFieldLabels } from '#domain/agent/drafts/slots.ts'
import { AI_DISCLAIMER_GENERAL, AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import { type Cents, formatFigure } from '#domain/money.ts'
import { formatAttachmentSize, type VoucherDraftCardData } from './build-result-cards.ts'
import { VoucherHeadFields } from './voucher-head-fields.tsx'
import { VoucherLines } from './voucher-lines.tsx'

interface VoucherDraftCardProps {
  card: VoucherDraftCardData
  /**
   * The optional handlers also decide what is seen, as an action without its handler is not drawn.
   */
  onInspect?: (() => void) | undefined
  /** Has the draft made anew with these facts; absent where the conversation has gone on. */
  onCompleteInformation?: ((values: VoucherProposal) => void) | undefined
  onOpenWorkspace?: (() => void) | undefined
  /**
   * Offered only while the card has no attachments.
   */
  onOpenInvoiceEntry?: (() => void) | undefined
  /**
   * Only the completion form uses this: it takes away the button for checking again and shows a
   * disabled one that says the plan awaits its decision.
   */
  hasPendingActionPlan?: boolean
  /** A form of its own asks for what else is missing. */
  hasSlotForm?: boolean
  /** The plan that would book just this voucher, at the foot of the card, with what else can be done there. */
  renderPlan?: ((acts: ReactNode) => ReactNode) | undefined
  /** An answer is on its way. */
  isBusy?: boolean
  /** No model has taken part. */
  isByRules?: boolean
}

/**
 * Lines shown while there is no plan to confirm in the card. Of five entries two appear, with a
 * note that 3 more exist. With two or fewer, or with renderPlan, the note is left out.
 */
const shownLines = 2

/** A voucher as accountants write it, and below it only what it still lacks. */
export function VoucherDraftCard({
  card,
  hasPendingActionPlan = false,
  hasSlotForm = false,
  renderPlan,
  isByRules = false,
  ...on
}: VoucherDraftCardProps) {
  // The totals come ready with the card and are not summed from the visible lines, so they do not
  // change when lines are held back.
  const { title, summary, entries, totalDebit, totalCredit, missingFields, attachments } = card
  // Missing fields, like a separate slot form, turn the badge into a warning. They also hide the
  // head line, which would otherwise show gaps. A draft of several vouchers has no head line
  // either, since one date and description could not stand for all of them.
  const isMissing = missingFields.length > 0
  // Whoever confirms sees every line.
  const shown = renderPlan ? entries : entries.slice(0, shownLines)
  // The same element goes to the plan or to the completion form, never to both. The form is also
  // the fallback if renderPlan returns null.
  const acts = <Acts card={card} {...on} />
  return (
    <Card className="@container" role="group" aria-label={title}>
      <CardBar
        title={<span className="text-sm">{title}</span>}
        className="min-h-10 py-1 [&>div:last-child]:ml-auto"
        note={summary}
      >
        {!isByRules && (
          <span title={AI_DISCLAIMER_GENERAL} className="text-muted-foreground text-xs @max-md:hidden">
            {AI_GENERATED_LABEL}
          </span>
        )}
        <ToneBadge tone={isMissing || hasSlotForm ? 'warning' : 'info'}>
          {isMissing || hasSlotForm ? '缺失信息' : '待确认'}
        </ToneBadge>
      </CardBar>
      {!isMissing && card.voucherCount === 1 && <Head card={card} />}
      <VoucherLines entries={shown} about={card.description} isWhole={renderPlan !== undefined} />
      {entries.length > shown.length && (
        <p className="px-table-cell-x pb-2 text-muted-foreground text-xs">
          另有 {entries.length - shown.length} 条分录
        </p>
      )}
      <dl className="flex h-table-total items-center justify-end gap-6 border-input border-t bg-sidebar px-table-cell-x font-semibold text-sm">
        <Total name="借方合计" cents={totalDebit} />
        <Total name="贷方合计" cents={totalCredit} />
      </dl>
      {attachments.length > 0 && <Papers files={attachments} />}
      {renderPlan?.(acts) ?? <Completion card={card} hasPendingActionPlan={hasPendingActionPlan} acts={acts} {...on} />}
    </Card>
  )
}

/** A draft of which a later answer has a newer state. */
export const ReplacedDraft = ({
  card: { title, summary },
  onInspect,
}: Pick<VoucherDraftCardProps, 'card' | 'onInspect'>) => (
  <Card role="group" aria-label={title} className="shadow-none">
    <CardBar
      title={<span className="font-normal text-muted-foreground text-sm">{title}</span>}
      className="min-h-10 border-b-0 py-1"
      note={`${summary} · 已更新`}
    >
      {onInspect && <RowAction onClick={onInspect}>查看详情</RowAction>}
    </CardBar>
  </Card>
)

/**
 * Drawn only when nothing is missing and the draft has one voucher, so it does no checks of its
 * own.
 */
const Head = ({ card: { entryDate, description, attachmentCount } }: { card: VoucherDraftCardData }) => (
  <p className="flex flex-wrap gap-x-3 px-table-cell-x pt-2 text-sm">
    <span className="tabular-nums">{entryDate}</span>
    <span className="min-w-0 flex-1 basis-40">{description}</span>
    <span className="text-muted-foreground tabular-nums">附件 {attachmentCount} 张</span>
  </p>
)

/** Quiet ways to more of the draft. */
const Acts = ({ card, onInspect, onOpenInvoiceEntry, onOpenWorkspace }: VoucherDraftCardProps) => (
  <span className="-ml-1.5 flex flex-wrap items-center gap-x-1 max-md:-ml-3">
    {onInspect && <RowAction onClick={onInspect}>查看详情</RowAction>}
    {onOpenInvoiceEntry && card.attachments.length === 0 && (
      <RowAction onClick={onOpenInvoiceEntry}>补充发票</RowAction>
    )}
    {onOpenWorkspace && <RowAction onClick={onOpenWorkspace}>展开填写</RowAction>}
  </span>
)

/**
 * Expects an amount in cents and leaves the formatting to formatFigure. The pair sits in a div,
 * which a dl allows around its dt and dd.
 */
const Total = ({ name, cents }: { name: string; cents: Cents }) => (
  <div className="flex items-baseline gap-3">
    <dt className="font-normal text-muted-foreground text-xs">{name}</dt>
    <dd className="text-right tabular-nums @min-lg:min-w-20">{formatFigure(cents)}</dd>
  </div>
)

/**
 * The address serves as the key, so it has to be unique among the files of a card. A size of 0 is
 * not shown.
 */
const Papers = ({ files }: { files: VoucherDraftCardData['attachments'] }) => (
  <div className="flex flex-wrap items-center gap-x-4 gap-y-1 border-t px-table-cell-x py-2 text-xs">
    <span className="text-muted-foreground">原始凭证</span>
    {files.map(({ url, name, sizeBytes }) => (
      <span key={url} className="flex min-w-0 items-center gap-1.5">
        <PaperclipIcon aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />
        <AttachmentLink href={url} target="_blank" className="focus-ring truncate rounded-button hover:underline">
          {name}
        </AttachmentLink>
        {sizeBytes > 0 && (
          <span className="shrink-0 text-muted-foreground tabular-nums">{formatAttachmentSize(sizeBytes)}</span>
        )}
      </span>
    ))}
  </div>
)

interface CompletionProps
  extends Pick<VoucherDraftCardProps, 'card' | 'onCompleteInformation' | 'hasPendingActionPlan' | 'isBusy'> {
  /**
   * Built by the card and placed at the start of the bottom row, whether or not the form asks for
   * something.
   */
  acts: ReactNode
}

/**
 * The foot of a card without a plan of its own. It can ask for missing facts, offer just a new
 * check, or show nothing but the quiet actions.
 */
function Completion({ card, acts, isBusy, hasPendingActionPlan, onCompleteInformation }: CompletionProps) {
  const { entryDate, description, attachmentCount, missingFields, voucherCount } = card
  // Starts from what the draft already knows and is not updated by later props; the parent mounts
  // the card anew through its key instead. An empty date or description is left out, but an
  // attachment count of 0 is kept, because it is a valid answer and only undefined means unknown.
  const [voucher, setVoucher] = useState<VoucherProposal>({
    ...(entryDate && { entryDate }),
    ...(description && { description }),
    ...(attachmentCount !== undefined && { attachmentCount }),
  })
  // The values describe a single voucher, so a draft of several can't be completed here. A pending
  // plan blocks it too, as the draft is then waiting for a decision.
  const canComplete = onCompleteInformation !== undefined && voucherCount === 1 && !hasPendingActionPlan
  // With nothing missing the fields are hidden but the button for checking again stays, and it
  // sends the facts that the draft already has.
  const isAsking = canComplete && missingFields.length > 0
  // preventDefault keeps the browser from submitting the form itself and loading the page anew.
  const complete = (event: FormEvent) => {
    event.preventDefault()
    // The description is sent trimmed: ' 办公用品 ' becomes '办公用品', and one of blanks alone is left
    // out, so it does not pass for a given fact.
    const { description: typed, ...values } = voucher
    // Nothing is sent while an answer is on its way, and what was typed stays in the state.
    if (!isBusy) onCompleteInformation?.({ ...values, ...(typed?.trim() && { description: typed.trim() }) })
  }
  return (
    <form aria-label="补全凭证信息" className="grid gap-2.5 border-t p-3" onSubmit={complete}>
      {isAsking && (
        <fieldset disabled={isBusy} className="grid min-w-0 gap-2.5">
          <p className="flex flex-wrap items-center gap-x-3 text-sm">
            <span className="flex items-center gap-1.5 font-medium text-warning">
              <WarningIcon aria-hidden className="size-icon" />
              保存前请补充：{missingFields.map((field) => VoucherFieldLabels[field]).join('、')}
            </span>
            <span className="text-muted-foreground text-xs">AI 不会以今天日期或 0 张附件替代未确认的信息。</span>
          </p>
          <VoucherHeadFields
            voucher={voucher}
            missing={missingFields}
            onChange={(field, value) => setVoucher((before) => ({ ...before, [field]: value }))}
          />
        </fieldset>
      )}
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        {acts}
        {isAsking && (
          <span className="ml-auto text-muted-foreground text-xs @max-lg:hidden">
            仅更新草稿并重新校验，不会直接写入凭证。
          </span>
        )}
        {canComplete && (
          <Button type="submit" size="sm" className={cn(!isAsking && 'ml-auto', '@max-lg:ml-auto')} disabled={isBusy}>
            重新校验
          </Button>
        )}
        {hasPendingActionPlan && (
          <Button type="button" size="sm" variant="outline" className="ml-auto" disabled>
            等待确认
          </Button>
        )}
      </div>
    </form>
  )
}
