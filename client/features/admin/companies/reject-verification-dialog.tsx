/*
 * Asks the operator for a reason and sends it with the rejection of one verification request. The
 * form's schema trims and requires the note, then the save callback hands it to the rejection
 * mutation. A request that was decided in the meantime counts as saved; other errors are thrown on
 * to the form.
 */
import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { LongTextField } from '#client/ui/form-fields.tsx'
import { REJECT_NOTE_MAX_LENGTH, type VerificationToDecide } from '#domain/admin/companies/verifications.ts'
import { isAlreadyDecided, useRejectVerification } from './use-verifications.ts'

/**
 * Trimming comes before the length check, so a note of three spaces becomes empty and is refused
 * with this message.
 */
const Typed = z.object({ note: z.string().trim().min(1, '驳回必须写明理由') })

interface RejectVerificationDialogProps {
  request: VerificationToDecide
  onClose: () => void
}

export function RejectVerificationDialog({ request, onClose }: RejectVerificationDialogProps) {
  const rejection = useRejectVerification()
  // Resolves even when the request was already decided. The warning and the new reading of the
  // queue for that case come from the mutation's own failure handler, so nothing is told here.
  const reject = ({ note }: { note: string }) =>
    rejection
      .mutateAsync({ params: { id: request.id }, body: { decision: 'reject', note } })
      .catch((error: unknown) => {
        // Somebody else has decided, so the dialog can close.
        if (!isAlreadyDecided(error)) throw error
      })
  return (
    <FormDialog
      title="驳回认证申请"
      description={`理由会原样显示给申请企业（${request.workspace_name || '未知工作区'}），请写清楚缺什么、下一步怎么做。`}
      schema={Typed}
      start={{ note: '' }}
      save={reject}
      action="确认驳回"
      busy="提交中…"
      variant="destructive"
      isReady={({ note }) => note.trim() !== ''}
      onClose={onClose}
    >
      {({ control, watch }) => (
        <LongTextField
          control={control}
          name="note"
          label="驳回理由（申请方可见）"
          rows={4}
          maxLength={REJECT_NOTE_MAX_LENGTH}
          placeholder="例如：营业执照照片模糊，请重新拍摄并确保统一社会信用代码清晰可读"
          hint={`${watch('note').trim().length}/${REJECT_NOTE_MAX_LENGTH} · 必填`}
          className="col-span-full"
        />
      )}
    </FormDialog>
  )
}
