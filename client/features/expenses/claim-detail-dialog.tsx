/*
 * Shows one expense claim in a side sheet, with its facts, items, approval history and the steps
 * that can be taken. The claim is loaded by id, and the sheet is already open with a loading
 * indicator while it comes. The texts typed for a step are held at the top, where the guard
 * against losing them can see them. Closing the sheet passes through that guard, whereas a
 * finished step closes it directly.
 */
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { useState } from 'react'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { Sheet, SheetContent, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import type { ExpenseClaimDetail } from '#domain/expenses/api.ts'
import { formatClaimAmount } from '#domain/expenses/claim.ts'
import { ApprovalRecords } from './approval-records.tsx'
import { ClaimItems } from './claim-items.tsx'
import { ExpenseClaimStatusBadge } from './claim-looks.tsx'
import { ClaimSteps } from './claim-steps.tsx'
import { useExpenseClaim } from './expenses.ts'

interface ExpenseClaimDetailDialogProps {
  claimId: string
  /**
   * While this is undefined, a claim with an applicant doesn't count as the user's own.
   */
  currentUserId: string | undefined
  onClose: () => void
  /**
   * Gets the claim as loaded here, so the caller needn't fetch it again.
   */
  onEdit: (draft: ExpenseClaimDetail) => void
}

/** The claim comes later than its frame, whose cross would otherwise have the focus. */
const focusFrame = (event: Event) => {
  // Stops the sheet from choosing the focus itself; otherwise its choice would compete with the
  // next line.
  event.preventDefault()
  if (event.currentTarget instanceof HTMLElement) event.currentTarget.focus()
}

/** Render it while a claim is looked at. */
export function ExpenseClaimDetailDialog({ claimId, currentUserId, onClose, onEdit }: ExpenseClaimDetailDialogProps) {
  const claim = useExpenseClaim(claimId)
  // Comment and reason live here and not in the steps below, because the question about leaving
  // depends on both.
  const [comment, setComment] = useState('')
  // Null and blank text count alike as nothing typed.
  const [reason, setReason] = useState<string | null>(null)
  // Spaces alone don't count as input. A comment of two spaces lets the sheet close at once, while
  // a single word brings up the question first.
  const { leave, question } = useLeaveQuestion(Boolean(comment.trim() || reason?.trim()))
  // The sheet is open for as long as it is rendered, so a request to close it has to reach onClose
  // for the caller to remove it. The loading state carries a hidden title because the visible one
  // arrives with the claim. A completed step calls onClose without asking, since its text has been
  // used by then.
  return (
    <Sheet open onOpenChange={(next) => !next && leave(onClose)}>
      <SheetContent className="max-sm:w-full sm:max-w-3xl" aria-describedby={undefined} onOpenAutoFocus={focusFrame}>
        <ListState
          list={claim}
          what="报销单"
          loading={
            <>
              <SheetTitle className="sr-only">报销单</SheetTitle>
              <LoadingIndicator className="h-60" size="large" tone="muted" />
            </>
          }
        >
          {(data) => (
            <>
              <ClaimContent claim={data} />
              <ClaimSteps
                claim={data}
                isOwn={data.applicant_id === currentUserId}
                comment={comment}
                onComment={setComment}
                reason={reason}
                onReason={setReason}
                onDone={onClose}
                onEdit={() => onEdit(data)}
              />
            </>
          )}
        </ListState>
        {question}
      </SheetContent>
    </Sheet>
  )
}

function ClaimContent({ claim }: { claim: ExpenseClaimDetail }) {
  const { applicant_name: name, applicant_email: email, description } = claim
  // In the order of a claim's life. A moment without a value is skipped, so a draft that was never
  // submitted shows just its creation time.
  const times = [
    ['创建', claim.created_at],
    ['提交', claim.submitted_at],
    ['通过', claim.approved_at],
    ['报销', claim.reimbursed_at],
  ] as const
  // The reason for a rejection appears only while the status is rejected; one that is still stored
  // under another status stays hidden. As with approvers, an empty applicant name gives way to the
  // email address.
  return (
    <>
      <SheetHeader>
        <SheetTitle className="flex items-center gap-2 max-sm:justify-center">
          <ReceiptIcon aria-hidden className="size-icon text-muted-foreground" />
          {claim.claim_number}
        </SheetTitle>
        <p className="break-words text-muted-foreground text-sm">{claim.title}</p>
      </SheetHeader>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-3 text-sm sm:grid-cols-4">
        <Fact name="申请人">{name || email}</Fact>
        <Fact name="部门">{claim.department}</Fact>
        <Fact name="金额">
          <span className="font-semibold tabular-nums">{formatClaimAmount(claim.total_amount, claim.currency)}</span>
        </Fact>
        <Fact name="状态">
          <ExpenseClaimStatusBadge status={claim.status} />
        </Fact>
      </dl>
      {description && (
        <dl className="text-sm">
          <Fact name="说明">
            <span className="whitespace-pre-wrap">{description}</span>
          </Fact>
        </dl>
      )}
      {claim.status === 'rejected' && claim.reject_reason && (
        <div className="rounded-card border border-destructive/40 bg-destructive/5 p-3 text-sm">
          <p className="font-medium text-destructive">驳回原因</p>
          <p className="whitespace-pre-wrap break-words">{claim.reject_reason}</p>
        </div>
      )}
      <ClaimItems claim={claim} />
      <ApprovalRecords records={claim.approval_records} />
      <p className="flex flex-wrap gap-x-4 gap-y-1 text-muted-foreground text-xs tabular-nums">
        {times.map(([what, instant]) => instant && <span key={what}>{`${what}: ${momentText(instant, 'time')}`}</span>)}
      </p>
    </>
  )
}
