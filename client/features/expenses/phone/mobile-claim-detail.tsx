/*
 * Shows one expense claim on a phone. The id comes from the query, the claim is fetched by it, and
 * RecordState hands the loaded record on to the content. That runs down the page from the summary
 * through the expenses and the decisions taken to a link to the journal entry and the actions. The
 * summary and the decisions take their colours from one table of tones.
 */
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import type { ReactNode } from 'react'
import { Link, useNavigate, useSearchParams } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { RecordState } from '#client/shell/phone/record-state.tsx'
import { goBackTo } from '#client/shell/phone/way-back.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { Moment } from '#client/ui/moment.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { AI_DISCLAIMER_GENERAL, AI_DISCLAIMER_OCR, AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import type { ExpenseApprovalRecord, ExpenseClaimDetail, ExpenseClaimItem } from '#domain/expenses/api.ts'
import { ApprovalActions, ExpenseClaimStatusLabels } from '#domain/expenses/statuses.ts'
import { labelOf } from '#domain/options.ts'
import { toneOfState } from '#domain/states.ts'
import { approvalIcons, ClaimFile, statusIcons } from '../claim-looks.tsx'
import { useExpenseClaim } from '../expenses.ts'
import { ClaimActions } from './claim-actions.tsx'
import { ClaimAmount } from './claim-amount.tsx'
import { Receipt } from './receipt.tsx'

/**
 * The key on the claim's id makes React start a fresh Claim when the query moves on to another
 * one, so no component state below it carries over between claims.
 */
export default function MobileExpenseClaimDetail() {
  const navigate = useNavigate()
  const [parameters] = useSearchParams()
  // Both parameter names are accepted, and id wins when both are present. With neither, the id is
  // undefined, and the hook and RecordState are still called with that.
  const id = parameters.get('id') ?? parameters.get('claim_id') ?? undefined
  const claim = useExpenseClaim(id)
  return (
    <RecordState
      record={claim}
      entity="报销单"
      id={id}
      requestPath={claim.requestPath ?? undefined}
      onBack={() => goBackTo('/expense-claims', navigate)}
    >
      {(data) => <Claim key={data.id} claim={data} />}
    </RecordState>
  )
}

/** Somebody who decides reads from above: how much, from whom, what for, and each expense with its receipt. */
function Claim({ claim }: { claim: ExpenseClaimDetail }) {
  // The link to the journal entry needs both an entry id on the claim and the permission to read
  // one entry; if one of them is lacking, the card is left out.
  const { may } = usePermissions()
  // The currency belongs to the claim and is handed down to each item. The expenses section is
  // drawn even when there are no items, whereas the approval section needs at least one record.
  const { items, approval_records: records, journal_entry_id: entryId, currency } = claim
  return (
    <PageContainer className="flex min-h-full max-w-xl flex-col gap-3">
      <Summary claim={claim} />
      <Section title="费用明细">
        <ul className="divide-y">
          {items.map((item) => (
            <Item key={item.id} item={item} currency={currency} />
          ))}
        </ul>
      </Section>
      {records.length > 0 && (
        <Section title="审批记录">
          <ul className="divide-y">
            {records.map((record) => (
              <Decision key={record.id} {...record} />
            ))}
          </ul>
        </Section>
      )}
      {entryId && may(journalEntriesApi.one) && (
        <Card>
          <Link
            to={`/journal-entries?id=${encodeURIComponent(entryId)}`}
            className="focus-ring flex h-12 items-center justify-between px-3 text-base -outline-offset-2 active:bg-accent"
          >
            查看会计凭证
            <CaretRightIcon aria-hidden className="size-4 text-muted-foreground" />
          </Link>
        </Card>
      )}
      <ClaimActions claim={claim} />
    </PageContainer>
  )
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid grid-cols-1 gap-1.5">
    <h2 className="px-1 text-muted-foreground text-sm">{title}</h2>
    <Card>{children}</Card>
  </section>
)

/**
 * Classes by tone, written out in full because Tailwind finds class names as literal text in the
 * source; a name put together at run time would get no style. The lookups have no fallback, so a
 * tone that toneOfState or ApprovalActions can give needs its key here.
 */
const tints = {
  neutral: { frame: '', text: 'text-muted-foreground' },
  primary: { frame: 'border-primary/30 bg-primary/6', text: 'text-primary' },
  info: { frame: 'border-info/30 bg-info/6', text: 'text-info' },
  warning: { frame: 'border-warning/30 bg-warning/6', text: 'text-warning' },
  success: { frame: 'border-success/30 bg-success/6', text: 'text-success' },
  destructive: { frame: 'border-destructive/30 bg-destructive/6', text: 'text-destructive' },
  plain: { frame: 'border-info/30 bg-info/6', text: 'text-info' },
}

/**
 * The applicant's name gives way to the email address and then to 未知. As this uses ||, an empty
 * string is passed over just like null.
 */
function Summary({ claim }: { claim: ExpenseClaimDetail }) {
  const { status, claim_number, total_amount, currency, title, description, created_at } = claim
  const label = labelOf(ExpenseClaimStatusLabels, status)
  // The tone is worked out from the label and not from the status, so rewording a label can change
  // the colours of the card.
  const { frame, text } = tints[toneOfState(label)]
  // A status without an icon of its own gets that of a draft.
  const StatusIcon = statusIcons[status] ?? statusIcons.draft
  return (
    <Card className={cn('grid grid-cols-1 p-3 shadow-none', frame)}>
      <p className={cn('flex flex-wrap items-center gap-x-1.5 text-sm', text)}>
        <StatusIcon aria-hidden className="size-4" />
        <span className="font-medium">{label}</span>
        <span className="ml-auto text-muted-foreground tabular-nums">{claim_number}</span>
      </p>
      <ClaimAmount value={total_amount} currency={currency} className="font-semibold text-3xl leading-10" />
      <p className="mt-1 break-words font-medium text-base">{title}</p>
      {description && <p className="whitespace-pre-wrap break-words text-muted-foreground text-sm">{description}</p>}
      <p className="mt-1 flex flex-wrap gap-x-2 text-sm">
        {claim.applicant_name || claim.applicant_email || '未知'}
        <Moment at={created_at} form="day" className="text-muted-foreground" />
      </p>
    </Card>
  )
}

/**
 * The description is the heading if there is one, and the category then moves to a badge below.
 * Without a description the category becomes the heading and the badge is dropped, so that it
 * isn't shown twice. For example, 住宿 in 差旅费 gives the heading 住宿 with the badge 差旅费, and an empty
 * description gives 差旅费 alone.
 */
function Item({ item, currency }: { item: ExpenseClaimItem; currency: string }) {
  // The first file stands as the receipt on the left and is listed again below with the others;
  // without attachments the receipt gets an undefined url. Names are numbered only from two files
  // on: two read 发票附件 1 and 发票附件 2, a single one just 发票附件. The AI note depends on a suggested
  // category, and invoice metadata decides which disclaimer goes with it.
  const { amount, category_name, description, expense_date, invoice_number, attachment_urls: files } = item
  return (
    <li className="flex gap-3 px-3 py-2.5">
      <Receipt url={files[0]} />
      <div className="grid min-w-0 flex-1 grid-cols-1 content-center gap-0.5">
        <p className="flex flex-wrap items-baseline gap-x-2 text-base">
          <span className="min-w-24 flex-1 break-words">{description || category_name}</span>
          <ClaimAmount value={amount} currency={currency} className="font-medium" />
        </p>
        <p className="flex flex-wrap items-center gap-x-2 text-muted-foreground text-xs tabular-nums">
          {description && category_name && <ToneBadge>{category_name}</ToneBadge>}
          {expense_date}
          {invoice_number && <span className="min-w-0 break-all">{invoice_number}</span>}
        </p>
        {item.ai_suggested_category_id && (
          <>
            <p className="text-warning text-xs">AI 推荐 · {AI_GENERATED_LABEL}</p>
            <p className="text-muted-foreground text-xs">
              {item.invoice_metadata ? AI_DISCLAIMER_OCR : AI_DISCLAIMER_GENERAL}
            </p>
          </>
        )}
        {files.length > 0 && (
          <p className="flex flex-wrap gap-x-4">
            {files.map((url, place) => (
              <ClaimFile key={url} url={url} name={files.length > 1 ? `发票附件 ${place + 1}` : '发票附件'} />
            ))}
          </p>
        )}
      </div>
    </li>
  )
}

function Decision({ action, approver_name, approver_email, comment, created_at }: ExpenseApprovalRecord) {
  // An action that the table lacks takes the label and tone of a rejection. The icon on the next
  // line falls back in the same way, and the two must stay in step or the mark would contradict
  // the text.
  const { label, tone } = ApprovalActions[action] ?? ApprovalActions.reject
  const Mark = approvalIcons[action] ?? approvalIcons.reject
  return (
    <li className="flex gap-2 px-3 py-2.5 text-sm">
      <Mark aria-hidden className={cn('mt-0.5 size-4 shrink-0', tints[tone].text)} />
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap justify-between gap-x-2">
          <span>
            {label} — {approver_name || approver_email}
          </span>
          <Moment at={created_at} form="timeOfYear" none="" className="text-muted-foreground text-xs" />
        </p>
        {comment && <p className="whitespace-pre-wrap break-words text-muted-foreground">{comment}</p>}
      </div>
    </li>
  )
}
