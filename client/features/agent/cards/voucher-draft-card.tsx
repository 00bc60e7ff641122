import { PaperclipIcon } from '@phosphor-icons/react/Paperclip'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { type FormEvent, useState } from 'react'
import { AttachmentLink } from '#client/core/attachments/attachment-link.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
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
  onInspect?: (() => void) | undefined
  /** Has the draft made anew with these facts; absent where the conversation has gone on. */
  onCompleteInformation?: ((values: VoucherProposal) => void) | undefined
  onOpenWorkspace?: (() => void) | undefined
  onOpenInvoiceEntry?: (() => void) | undefined
  hasPendingActionPlan?: boolean
  /** An answer is on its way. */
  isBusy?: boolean
}

const shownLines = 2

/** A voucher as accountants write it, and below it only what it still lacks. */
export function VoucherDraftCard({ card, hasPendingActionPlan = false, isBusy = false, ...on }: VoucherDraftCardProps) {
  const { title, summary, entries, totalDebit, totalCredit, missingFields, attachments } = card
  const isMissing = missingFields.length > 0
  return (
    <Card className="@container" role="group" aria-label={title}>
      <CardBar
        title={<span className="text-sm">{title}</span>}
        className="min-h-10 py-1 [&>div:last-child]:ml-auto"
        note={summary}
      >
        <span title={AI_DISCLAIMER_GENERAL} className="text-muted-foreground text-xs @max-md:hidden">
          {AI_GENERATED_LABEL}
        </span>
        <ToneBadge tone={isMissing ? 'warning' : 'info'}>{isMissing ? '缺失信息' : '待确认'}</ToneBadge>
      </CardBar>
      <VoucherLines entries={entries.slice(0, shownLines)} />
      {entries.length > shownLines && (
        <p className="px-table-cell-x pb-2 text-muted-foreground text-xs">另有 {entries.length - shownLines} 条分录</p>
      )}
      <dl className="flex h-table-total items-center justify-end gap-6 border-input border-t bg-sidebar px-table-cell-x font-semibold text-sm">
        <Total name="借方合计" cents={totalDebit} />
        <Total name="贷方合计" cents={totalCredit} />
      </dl>
      {attachments.length > 0 && <Papers files={attachments} />}
      <Completion card={card} hasPendingActionPlan={hasPendingActionPlan} isBusy={isBusy} {...on} />
    </Card>
  )
}

const Total = ({ name, cents }: { name: string; cents: Cents }) => (
  <div className="flex items-baseline gap-3">
    <dt className="font-normal text-muted-foreground text-xs">{name}</dt>
    <dd className="text-right tabular-nums @min-lg:min-w-20">{formatFigure(cents)}</dd>
  </div>
)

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

type CompletionProps = Omit<VoucherDraftCardProps, 'isBusy' | 'hasPendingActionPlan'> & {
  isBusy: boolean
  hasPendingActionPlan: boolean
}

function Completion({ card, isBusy, hasPendingActionPlan, onCompleteInformation, ...on }: CompletionProps) {
  const { entryDate, description, attachmentCount, missingFields, attachments, voucherCount } = card
  const [voucher, setVoucher] = useState<VoucherProposal>({
    ...(entryDate && { entryDate }),
    ...(description && { description }),
    ...(attachmentCount !== undefined && { attachmentCount }),
  })
  const canComplete = onCompleteInformation !== undefined && voucherCount === 1 && !hasPendingActionPlan
  const isAsking = canComplete && missingFields.length > 0
  const complete = (event: FormEvent) => {
    event.preventDefault()
    const { description: typed, ...values } = voucher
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
      <div className="flex flex-wrap items-center gap-x-1 gap-y-2">
        {on.onInspect && (
          <RowAction className="-ml-1.5 max-md:-ml-3" onClick={on.onInspect}>
            查看详情
          </RowAction>
        )}
        {on.onOpenInvoiceEntry && attachments.length === 0 && (
          <RowAction onClick={on.onOpenInvoiceEntry}>补充发票</RowAction>
        )}
        {on.onOpenWorkspace && <RowAction onClick={on.onOpenWorkspace}>展开填写</RowAction>}
        {isAsking && (
          <span className="ml-auto text-muted-foreground text-xs @max-lg:hidden">
            仅更新草稿并重新校验，不会直接写入凭证。
          </span>
        )}
        {canComplete && (
          <Button type="submit" size="sm" className="ml-2 @max-lg:ml-auto" disabled={isBusy}>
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
