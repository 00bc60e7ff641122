import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import { useDeleteBankAccount } from '../bank-data.ts'

export function RemoveBankAccountDialog({ account, onClose }: { account: BankAccount; onClose: () => void }) {
  const { deleteAccountAsync } = useDeleteBankAccount()
  return (
    <ConfirmDialog
      title="确认删除银行账户？"
      action="确认删除"
      onConfirm={() => deleteAccountAsync(account.id)}
      onClose={onClose}
    >
      <p>
        确定要删除账户 <strong>{account.account_name}</strong> 吗？
      </p>
      <p className="mt-3">这将同时删除该账户的所有银行流水记录和对账记录。此操作无法撤销！</p>
    </ConfirmDialog>
  )
}
