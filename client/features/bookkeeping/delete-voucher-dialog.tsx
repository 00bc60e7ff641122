import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'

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
