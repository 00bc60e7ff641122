/*
 * Asks before a contract is deleted, then sends the deletion for its id. onDeleted runs only after
 * that has succeeded; a failure skips it and reaches ConfirmDialog as the rejected promise of
 * onConfirm.
 */
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import type { Contract } from '#domain/legal/contracts/records.ts'
import { useDeleteContract } from './contracts.ts'

interface DeleteContractDialogProps {
  contract: Pick<Contract, 'id' | 'title'>
  onDeleted: () => void
  onClose: () => void
}

export function DeleteContractDialog({ contract: { id, title }, onDeleted, onClose }: DeleteContractDialogProps) {
  const removal = useDeleteContract()
  return (
    <ConfirmDialog
      title="确认删除合同"
      action="删除"
      onConfirm={() => removal.mutateAsync({ params: { id } }).then(onDeleted)}
      onClose={onClose}
    >
      将永久删除合同「{title}」，此操作不可撤销。
    </ConfirmDialog>
  )
}
