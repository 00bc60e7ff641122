import { useMarkTransactionDuplicate, useRestoreTransactionUnmatched } from '#client/features/banking/index.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'

/** What somebody wishes to do with a line that came twice, or only seemed to. */
export interface BankLineAct {
  kind: 'ignore' | 'restore'
  id: string
  /** By which people know the line. */
  label: string
}

export function BankLineQuestion({ act: { kind, id, label }, onClose }: { act: BankLineAct; onClose: () => void }) {
  const marking = useMarkTransactionDuplicate()
  const restoring = useRestoreTransactionUnmatched()
  return kind === 'ignore' ? (
    <ConfirmDialog
      title="标记为重复流水？"
      action="标记为重复"
      variant="default"
      onConfirm={() => marking.mutateAsync(id)}
      onClose={onClose}
    >
      将把「{label}」标记为重复（状态改为已忽略），记录仍保留可追溯，不参与对账匹配。
    </ConfirmDialog>
  ) : (
    <ConfirmDialog
      title="恢复这条流水？"
      action="恢复为未匹配"
      variant="default"
      onConfirm={() => restoring.mutateAsync(id)}
      onClose={onClose}
    >
      将把「{label}」恢复为未匹配流水，它会重新出现在银行对账的待匹配列表里。
    </ConfirmDialog>
  )
}
