/*
 * Shows at the foot of a claim the step that its status and the user allow. ClaimActions only
 * chooses between three parts: the applicant's own draft, the decision on a submitted claim and
 * the payment of an approved one. Each part holds its own mutations from expenses.ts. None of them
 * changes the status locally, so the next part appears only once the parent passes a claim with
 * the new status.
 */
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useId, useState } from 'react'
import { useNavigate } from 'react-router'
import { showWarning } from '#client/core/errors/report.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { Button, type ButtonProps } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageFoot } from '#client/ui/page-foot.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import type { ExpenseClaimDetail } from '#domain/expenses/api.ts'
import {
  useApproveExpenseClaim,
  useDeleteExpenseClaim,
  useReimburseExpenseClaim,
  useRejectExpenseClaim,
  useSubmitExpenseClaim,
} from '../expenses.ts'

interface StepButtonProps extends ButtonProps {
  isPending: boolean
  busy?: string
}

/**
 * A pending button is disabled and shows `busy` in place of its children. The other props are
 * spread after `disabled`, so a caller who passes `disabled` replaces that lock.
 */
const StepButton = ({ isPending, busy = '处理中...', children, ...props }: StepButtonProps) => (
  <Button type="button" disabled={isPending} {...props}>
    {isPending && <LoadingIndicator label={busy} />}
    {isPending ? busy : children}
  </Button>
)

/** The next step of a claim, for whoever may take it. */
export function ClaimActions({
  claim: { id, status, applicant_id, can_decide: canDecide },
}: {
  claim: ExpenseClaimDetail
}) {
  // Without a current member this compares undefined with the applicant, so the claim doesn't
  // count as one's own.
  const isOwn = useWorkspace().currentMember?.user_id === applicant_id
  // Being the applicant matters for a draft only. The later steps go by `can_decide`, which comes
  // with the claim, so applicants who may not decide see no buttons once they have submitted.
  if (status === 'draft' && isOwn) return <OwnDraft id={id} />
  if (status === 'submitted' && canDecide) return <ClaimDecision id={id} />
  if (status === 'approved' && canDecide) return <Payment id={id} />
  return null
}

function OwnDraft({ id }: { id: string }) {
  const navigate = useNavigate()
  const submission = useSubmitExpenseClaim('已提交审批')
  const removal = useDeleteExpenseClaim('已删除')
  const [isAsking, setAsking] = useState(false)
  const params = { id }
  // Navigation waits for the deletion: if it fails, the error leaves this function through the
  // promise given to ConfirmDialog, and the user stays on the claim. `replace` takes the deleted
  // claim's page out of the history, so that going back doesn't lead to it.
  const remove = async () => {
    await removal.mutateAsync({ params })
    void navigate('/expense-claims', { replace: true })
  }
  return (
    <PageFoot>
      <Button
        type="button"
        variant="outline"
        aria-label="删除"
        className="max-w-14 text-destructive"
        disabled={removal.isPending}
        onClick={() => setAsking(true)}
      >
        <TrashIcon aria-hidden />
      </Button>
      <StepButton isPending={submission.isPending} busy="提交中..." onClick={() => submission.mutate({ params })}>
        提交审批
      </StepButton>
      {isAsking && (
        <ConfirmDialog title="删除报销单" action="删除" onConfirm={remove} onClose={() => setAsking(false)}>
          确定删除此报销单？
        </ConfirmDialog>
      )}
    </PageFoot>
  )
}

/** To reject takes a reason; what was typed is still there when the panel is opened again. */
function ClaimDecision({ id }: { id: string }) {
  // Ties the label to the text field and lets `reject` find that field again to focus it.
  const field = useId()
  const approval = useApproveExpenseClaim('已批准')
  const rejection = useRejectExpenseClaim('已驳回')
  const [isRejecting, setRejecting] = useState(false)
  const [reason, setReason] = useState('')
  // The reason lives in this component and not in the panel, so it outlasts a press on cancel. It
  // therefore counts as unsaved while the panel is closed, too.
  useUnsavedChanges(reason.trim() !== '')
  const params = { id }
  const reject = () => {
    // Blanks alone are no reason: '  ' trims to an empty text, which brings the warning and the
    // focus but sends nothing. Otherwise the trimmed text is sent.
    const words = reason.trim()
    if (!words) {
      showWarning('请输入驳回原因')
      return document.getElementById(field)?.focus()
    }
    rejection.mutate({ params, body: { reason: words } })
  }
  // Both views belong to one component, and switching between them changes only `isRejecting`.
  // Approving is offered in this one alone, so it can't be pressed beside a half-written
  // rejection.
  if (!isRejecting) {
    return (
      <PageFoot>
        <Button type="button" variant="outline" disabled={approval.isPending} onClick={() => setRejecting(true)}>
          驳回
        </Button>
        <StepButton isPending={approval.isPending} onClick={() => approval.mutate({ params, body: {} })}>
          通过
        </StepButton>
      </PageFoot>
    )
  }
  return (
    <PageFoot
      summary={
        <div className="grid gap-1 text-sm">
          <Label htmlFor={field}>驳回原因</Label>
          <Textarea
            id={field}
            autoFocus
            maxLength={500}
            placeholder="请输入驳回原因..."
            value={reason}
            onChange={({ target }) => setReason(target.value)}
          />
        </div>
      }
    >
      <Button type="button" variant="outline" disabled={rejection.isPending} onClick={() => setRejecting(false)}>
        取消
      </Button>
      <StepButton variant="destructive" isPending={rejection.isPending} onClick={reject}>
        确认驳回
      </StepButton>
    </PageFoot>
  )
}

/**
 * One press sends the payment, with no question in between as there is for a deletion. While it is
 * pending the button is disabled, which keeps a second press from sending it again.
 */
function Payment({ id }: { id: string }) {
  const payment = useReimburseExpenseClaim('已确认付款')
  return (
    <PageFoot>
      <StepButton isPending={payment.isPending} onClick={() => payment.mutate({ params: { id } })}>
        确认付款
      </StepButton>
    </PageFoot>
  )
}
