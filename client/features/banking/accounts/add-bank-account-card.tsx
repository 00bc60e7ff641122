import { PlusIcon } from '@phosphor-icons/react/Plus'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { cn } from '#client/ui/cn.ts'

interface AddBankAccountCardProps {
  /** Without accounts it stands in place of the list. */
  isAlone: boolean
  onAdd: () => void
}

export function AddBankAccountCard({ isAlone, onAdd }: AddBankAccountCardProps) {
  const { canReconcile } = usePermissions()
  return (
    <button
      type="button"
      disabled={!canReconcile}
      onClick={onAdd}
      className={cn(
        'focus-ring flex min-h-11 flex-wrap items-center justify-center gap-x-2 rounded-card border border-dashed p-2 text-sm',
        'transition-colors duration-micro hover:border-primary/50 hover:bg-accent/50 disabled:cursor-not-allowed disabled:opacity-50',
        isAlone && 'min-h-40 flex-col content-center gap-y-1',
      )}
    >
      <PlusIcon aria-hidden className="size-icon text-muted-foreground" />
      <span className="font-medium">添加银行账户</span>
      <span className="text-muted-foreground text-xs">连接新的银行账户开始对账</span>
    </button>
  )
}
