import type { Icon } from '@phosphor-icons/react'
import { CheckIcon } from '@phosphor-icons/react/Check'
import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import { PaperPlaneTiltIcon } from '@phosphor-icons/react/PaperPlaneTilt'
import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import { StampIcon } from '@phosphor-icons/react/Stamp'
import { XIcon } from '@phosphor-icons/react/X'
import type { MemberPermissionFlags } from '#client/core/workspace/permissions.ts'
import type { useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#client/ui/dropdown-menu.tsx'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { toCents } from '#domain/money.ts'
import { mayTake, type VoucherAction } from './voucher-actions.ts'

export const isBatchSelectableVoucher = ({ status }: JournalEntry): boolean =>
  status === 'draft' || status === 'pending_review' || status === 'approved'

export function summarizeLineAccounts(entry: JournalEntry, side: 'debit_amount' | 'credit_amount'): string {
  const names = entry.lines
    .filter((line) => toCents(line[side]) > 0n)
    .map(({ account }) => account.name || account.code)
    .filter(Boolean)
  return names.join('、') || '-'
}

export type RowAction = VoucherAction | 'view'

export interface VouchersProps {
  entries: readonly JournalEntry[]
  selection: ReturnType<typeof useBatchSelection<JournalEntry>>
  /** Acts of which one is under way somewhere on the page. */
  pending: ReadonlySet<RowAction>
  onAction: (action: RowAction, entry: JournalEntry) => void
}

const buttons: { action: VoucherAction; label: string; icon: Icon }[] = [
  { action: 'submit', label: '提交', icon: PaperPlaneTiltIcon },
  { action: 'approve', label: '通过', icon: CheckIcon },
  { action: 'post', label: '过账', icon: StampIcon },
  { action: 'reject', label: '拒绝', icon: XIcon },
  { action: 'edit', label: '编辑', icon: PencilSimpleIcon },
]

interface RowActionsProps extends Pick<VouchersProps, 'pending' | 'onAction'> {
  entry: JournalEntry
  permissions: MemberPermissionFlags
}

export function RowActions({ entry, permissions, pending, onAction }: RowActionsProps) {
  const may = (action: VoucherAction) => mayTake(action, permissions, entry)
  return (
    <div className="flex items-center justify-end gap-1">
      {buttons
        .filter(({ action }) => may(action))
        .map(({ action, label, icon: ActionIcon }) => (
          <Button
            key={action}
            type="button"
            size="sm"
            variant={action === 'reject' || action === 'edit' ? 'ghost' : 'outline'}
            className={cn('h-7 px-2 max-md:h-11 max-md:px-4', action === 'reject' && 'text-destructive')}
            disabled={action !== 'edit' && pending.has(action)}
            aria-label={`${label}凭证 ${entry.entry_number}`}
            onClick={() => onAction(action, entry)}
          >
            <ActionIcon aria-hidden className="max-md:hidden xl:hidden" />
            <span className="md:max-xl:sr-only">{label}</span>
          </Button>
        ))}
      <DropdownMenu>
        <DropdownMenuTrigger asChild>
          <Button
            type="button"
            size="icon-sm"
            variant="ghost"
            className="size-7 max-md:size-11"
            aria-label={`凭证 ${entry.entry_number} 的更多操作`}
          >
            <DotsThreeIcon aria-hidden />
          </Button>
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end">
          <DropdownMenuItem onSelect={() => onAction('view', entry)}>查看详情</DropdownMenuItem>
          {may('unpost') && <DropdownMenuItem onSelect={() => onAction('unpost', entry)}>反过账</DropdownMenuItem>}
          {may('reverse') && <DropdownMenuItem onSelect={() => onAction('reverse', entry)}>冲红</DropdownMenuItem>}
          {may('remove') && (
            <>
              <DropdownMenuSeparator />
              <DropdownMenuItem className="text-destructive" onSelect={() => onAction('remove', entry)}>
                删除
              </DropdownMenuItem>
            </>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  )
}
