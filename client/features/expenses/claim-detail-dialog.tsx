import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { showWarning } from '#client/core/errors/report.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import type { ExpenseClaimDetail } from '#domain/expenses/api.ts'
import { formatClaimAmount } from '#domain/expenses/claim.ts'
import { isToReview } from '#domain/expenses/statuses.ts'
import { ApprovalRecords } from './approval-records.tsx'
import { ClaimItems } from './claim-items.tsx'
import { ExpenseClaimStatusBadge } from './claim-looks.tsx'
import {
  useApproveExpenseClaim,
  useDeleteExpenseClaim,
  useExpenseClaim,
  useReimburseExpenseClaim,
  useRejectExpenseClaim,
  useSubmitExpenseClaim,
} from './expenses.ts'

interface ExpenseClaimDetailDialogProps {
  claimId: string
  currentUserId: string | undefined
  onClose: () => void
}

/** The claim comes later than its frame, whose cross would otherwise have the focus. */
const focusFrame = (event: Event) => {
  event.preventDefault()
  if (event.currentTarget instanceof HTMLElement) event.currentTarget.focus()
}

/** Render it while a claim is looked at. */
export function ExpenseClaimDetailDialog({ claimId, currentUserId, onClose }: ExpenseClaimDetailDialogProps) {
  const claim = useExpenseClaim(claimId)
  return (
    <Dialog open onOpenChange={(next) => !next && onClose()}>
      <DialogContent className="max-w-3xl" aria-describedby={undefined} onOpenAutoFocus={focusFrame}>
        <ListState
          list={claim}
          what="报销单"
          loading={
            <>
              <DialogTitle className="sr-only">报销单</DialogTitle>
              <LoadingIndicator className="h-60" size="large" tone="muted" />
            </>
          }
        >
          {(data) => (
            <>
              <ClaimContent claim={data} />
              <ClaimSteps claim={data} isOwn={data.applicant_id === currentUserId} onDone={onClose} />
            </>
          )}
        </ListState>
      </DialogContent>
    </Dialog>
  )
}

const timeOf = (instant: string): string => new Date(instant).toLocaleString('zh-CN')

function ClaimContent({ claim }: { claim: ExpenseClaimDetail }) {
  const { applicant_name: name, applicant_email: email, description } = claim
  const times = [
    ['创建', claim.created_at],
    ['提交', claim.submitted_at],
    ['通过', claim.approved_at],
    ['报销', claim.reimbursed_at],
  ] as const
  return (
    <>
      <DialogHeader>
        <DialogTitle className="flex items-center gap-2 max-sm:justify-center">
          <ReceiptIcon aria-hidden className="size-icon text-muted-foreground" />
          {claim.claim_number}
        </DialogTitle>
        <p className="break-words text-muted-foreground text-sm">{claim.title}</p>
      </DialogHeader>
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
        {times.map(([what, instant]) => instant && <span key={what}>{`${what}: ${timeOf(instant)}`}</span>)}
      </p>
    </>
  )
}

interface ClaimStepsProps {
  claim: ExpenseClaimDetail
  isOwn: boolean
  onDone: () => void
}

function ClaimSteps({ claim, isOwn, onDone }: ClaimStepsProps) {
  const { id, status, can_decide: canDecide, journal_entry_id: entryId } = claim
  const navigate = useNavigate()
  const { canView } = usePermissions()
  const [submission, removal] = [useSubmitExpenseClaim(), useDeleteExpenseClaim()]
  const [approval, rejection, payment] = [useApproveExpenseClaim(), useRejectExpenseClaim(), useReimburseExpenseClaim()]
  const [comment, setComment] = useState('')
  const [reason, setReason] = useState<string | null>(null)
  const isBusy = [submission, removal, approval, rejection, payment].some(({ isPending }) => isPending)
  const params = { id }
  const done = { onSuccess: onDone }

  const reject = () => {
    const words = reason?.trim() ?? ''
    if (words) rejection.mutate({ params, body: { reason: words } }, done)
    else showWarning('请输入驳回原因')
  }

  if (reason !== null) {
    return (
      <div className="grid gap-3 rounded-card border p-3">
        <Field label="驳回原因">
          <Textarea
            autoFocus
            rows={2}
            maxLength={500}
            placeholder="请输入驳回原因"
            value={reason}
            disabled={isBusy}
            onChange={({ target }) => setReason(target.value)}
          />
        </Field>
        <div className="flex justify-end gap-2">
          <Button type="button" variant="outline" disabled={isBusy} onClick={() => setReason(null)}>
            取消
          </Button>
          <Button type="button" variant="destructive" disabled={isBusy} onClick={reject}>
            {rejection.isPending && <LoadingIndicator label="正在驳回" />}
            确认驳回
          </Button>
        </div>
      </div>
    )
  }

  if (isOwn && status === 'draft') {
    return (
      <DialogFooter>
        <Button
          type="button"
          variant="outline"
          className="text-destructive"
          disabled={isBusy}
          onClick={() => removal.mutate({ params }, done)}
        >
          删除
        </Button>
        <Button type="button" disabled={isBusy} onClick={() => submission.mutate({ params }, done)}>
          {submission.isPending && <LoadingIndicator label="正在提交" />}
          提交审核
        </Button>
      </DialogFooter>
    )
  }

  if (canDecide && isToReview(status)) {
    const approve = () => approval.mutate({ params, body: comment.trim() ? { comment: comment.trim() } : {} }, done)
    return (
      <>
        <Field label="审批备注（选填）">
          <Input
            placeholder="审批意见"
            maxLength={500}
            autoComplete="off"
            value={comment}
            disabled={isBusy}
            onChange={({ target }) => setComment(target.value)}
          />
        </Field>
        <DialogFooter>
          <Button type="button" variant="outline" disabled={isBusy} onClick={() => setReason('')}>
            驳回
          </Button>
          <Button type="button" disabled={isBusy} onClick={approve}>
            {approval.isPending && <LoadingIndicator label="正在审批" />}
            通过
          </Button>
        </DialogFooter>
      </>
    )
  }

  if (canDecide && status === 'approved') {
    return (
      <DialogFooter>
        <Button type="button" disabled={isBusy} onClick={() => payment.mutate({ params }, done)}>
          {payment.isPending && <LoadingIndicator label="正在报销" />}
          确认报销
        </Button>
      </DialogFooter>
    )
  }

  if (entryId && canView) {
    return (
      <DialogFooter>
        <Button type="button" variant="outline" onClick={() => void navigate(`/journal-entries/detail?id=${entryId}`)}>
          查看凭证
        </Button>
      </DialogFooter>
    )
  }
  return null
}
