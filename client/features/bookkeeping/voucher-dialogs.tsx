import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { LongTextField } from '#client/ui/form-fields.tsx'

interface DeleteVoucherDialogProps {
  entryNumber: string
  onConfirm: () => Promise<unknown>
  onClose: () => void
}

export const DeleteVoucherDialog = ({ entryNumber, ...dialog }: DeleteVoucherDialogProps) => (
  <ConfirmDialog title="确认删除" action="确认删除" {...dialog}>
    确定要删除凭证 <strong className="text-foreground">{entryNumber}</strong> 吗？此操作无法撤销。
  </ConfirmDialog>
)

const Rejection = z.object({ reason: z.string() })

interface RejectVoucherDialogProps {
  description: string
  onConfirm: (reason: string) => Promise<unknown>
  onClose: () => void
}

export const RejectVoucherDialog = ({ description, onConfirm, onClose }: RejectVoucherDialogProps) => (
  <FormDialog
    title="拒绝凭证"
    description={description}
    schema={Rejection}
    start={{ reason: '' }}
    save={({ reason }) => onConfirm(reason)}
    action="确认拒绝"
    variant="destructive"
    isReady={({ reason }) => reason.trim() !== ''}
    onClose={onClose}
  >
    {({ control }) => (
      <LongTextField
        control={control}
        name="reason"
        label="拒绝原因"
        rows={4}
        placeholder="请输入拒绝原因..."
        className="col-span-full"
      />
    )}
  </FormDialog>
)
