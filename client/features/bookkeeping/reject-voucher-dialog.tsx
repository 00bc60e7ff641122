/*
 * Asks for the reason of a rejection in a form dialog and hands it to the caller, who does the
 * rejecting.
 */
import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { LongTextField } from '#client/ui/form-fields.tsx'

const Rejection = z.object({ reason: z.string() })

export interface RejectVoucherDialogProps {
  description: string
  onConfirm: (reason: string) => Promise<unknown>
  onClose: () => void
}

/**
 * The action becomes ready only when the reason holds more than spaces, but `onConfirm` gets the
 * text as typed, untrimmed. Its promise is returned to `FormDialog` as the result of saving.
 */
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
