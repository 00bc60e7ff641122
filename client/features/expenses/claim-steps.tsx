import { type ComponentProps, useState } from 'react'
import { useNavigate } from 'react-router'
import { showWarning } from '#client/core/errors/report.ts'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { DayInput } from '#client/ui/day-input.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { SheetFooter } from '#client/ui/sheet.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import type { ExpenseClaimDetail } from '#domain/expenses/api.ts'
import { isToReview } from '#domain/expenses/statuses.ts'
import {
  useApproveExpenseClaim,
  useDeleteExpenseClaim,
  useReimburseExpenseClaim,
  useRejectExpenseClaim,
  useSubmitExpenseClaim,
} from './expenses.ts'

/** Stay in sight while a long claim scrolls behind them. */
const StepButtons = ({ isBelowField = false, ...props }: ComponentProps<'div'> & { isBelowField?: boolean }) => (
  <SheetFooter
    className={cn(
      'sticky -bottom-sheet z-10 -mx-sheet -mb-sheet border-t bg-popover px-sheet py-3',
      isBelowField && 'mt-0',
    )}
    {...props}
  />
)

interface ClaimStepsProps {
  claim: ExpenseClaimDetail
  isOwn: boolean
  comment: string
  onComment: (comment: string) => void
  /** Why the claim is to be rejected, as soon as somebody begins to. */
  reason: string | null
  onReason: (reason: string | null) => void
  onDone: () => void
  /** For one's own draft. */
  onEdit: () => void
}

/** What whoever looks at a claim can do with it. */
export function ClaimSteps({ claim, isOwn, comment, onComment, reason, onReason, onDone, onEdit }: ClaimStepsProps) {
  const { id, status, can_decide: canDecide, journal_entry_id: entryId } = claim
  const navigate = useNavigate()
  const { canView } = usePermissions()
  const [submission, removal] = [useSubmitExpenseClaim(), useDeleteExpenseClaim()]
  const [approval, rejection] = [useApproveExpenseClaim(), useRejectExpenseClaim()]
  const isBusy = [submission, removal, approval, rejection].some(({ isPending }) => isPending)
  const params = { id }
  const done = { onSuccess: onDone }

  const reject = () => {
    const words = reason?.trim() ?? ''
    if (words) rejection.mutate({ params, body: { reason: words } }, done)
    else showWarning('请输入驳回原因')
  }

  if (reason !== null) {
    return (
      <div className="mt-auto grid gap-3 rounded-card border p-3">
        <Field label="驳回原因">
          <Textarea
            autoFocus
            className="scroll-mb-24"
            rows={2}
            maxLength={500}
            placeholder="请输入驳回原因"
            value={reason}
            disabled={isBusy}
            onChange={({ target }) => onReason(target.value)}
          />
        </Field>
        <div className="flex justify-end gap-2">
          <Button type="button" variant="outline" disabled={isBusy} onClick={() => onReason(null)}>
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
      <StepButtons>
        <Button
          type="button"
          variant="outline"
          className="text-destructive"
          disabled={isBusy}
          onClick={() => removal.mutate({ params }, done)}
        >
          删除
        </Button>
        <Button type="button" variant="outline" disabled={isBusy} onClick={onEdit}>
          编辑
        </Button>
        <Button type="button" disabled={isBusy} onClick={() => submission.mutate({ params }, done)}>
          {submission.isPending && <LoadingIndicator label="正在提交" />}
          提交审核
        </Button>
      </StepButtons>
    )
  }

  if (canDecide && isToReview(status)) {
    const approve = () => approval.mutate({ params, body: comment.trim() ? { comment: comment.trim() } : {} }, done)
    return (
      <>
        <Field label="审批备注（选填）" className="mt-auto">
          <Input
            placeholder="审批意见"
            maxLength={500}
            autoComplete="off"
            value={comment}
            disabled={isBusy}
            onChange={({ target }) => onComment(target.value)}
          />
        </Field>
        <StepButtons isBelowField>
          <Button type="button" variant="outline" disabled={isBusy} onClick={() => onReason('')}>
            驳回
          </Button>
          <Button type="button" disabled={isBusy} onClick={approve}>
            {approval.isPending && <LoadingIndicator label="正在审批" />}
            通过
          </Button>
        </StepButtons>
      </>
    )
  }

  if (canDecide && status === 'approved') return <PaymentStep id={id} onDone={onDone} />

  if (entryId && canView) {
    return (
      <StepButtons>
        <Button type="button" variant="outline" onClick={() => void navigate(`/journal-entries/detail?id=${entryId}`)}>
          查看凭证
        </Button>
      </StepButtons>
    )
  }
  return null
}

function PaymentStep({ id, onDone }: { id: string; onDone: () => void }) {
  const today = useToday()
  const [chosen, setDay] = useState<string>()
  const day = chosen ?? today
  const payment = useReimburseExpenseClaim()
  const pay = () => payment.mutate({ params: { id }, body: { payment_date: day } }, { onSuccess: onDone })
  return (
    <>
      <Field label="付款日期" hint="凭证记入这一天。" className="mt-auto">
        <DayInput value={day} max={today} disabled={payment.isPending} onChange={setDay} />
      </Field>
      <StepButtons isBelowField>
        <Button type="button" disabled={payment.isPending || !day} onClick={pay}>
          {payment.isPending && <LoadingIndicator label="正在报销" />}
          确认报销
        </Button>
      </StepButtons>
    </>
  )
}
