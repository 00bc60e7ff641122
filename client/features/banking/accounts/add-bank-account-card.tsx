import { PlusIcon } from '@phosphor-icons/react/Plus'
import { usePermissions } from '#client/core/workspace/permissions.ts'

export function AddBankAccountCard({ onAdd }: { onAdd: () => void }) {
  const { canReconcile } = usePermissions()
  return (
    <button
      type="button"
      disabled={!canReconcile}
      onClick={onAdd}
      className="focus-ring grid min-h-32 content-center justify-items-center gap-1 rounded-card border border-dashed p-4 text-center transition-colors duration-micro hover:border-primary/50 hover:bg-accent/50 disabled:cursor-not-allowed disabled:opacity-50"
    >
      <PlusIcon aria-hidden className="size-6 text-muted-foreground" />
      <span className="font-medium">添加银行账户</span>
      <span className="text-muted-foreground text-sm">连接新的银行账户开始对账</span>
    </button>
  )
}
