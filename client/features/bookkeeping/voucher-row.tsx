import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import type { MemberPermissionFlags } from '#client/core/workspace/permissions.ts'
import type { useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Button } from '#client/ui/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#client/ui/dropdown-menu.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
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

export type VoucherAct = VoucherAction | 'view'

export interface VouchersProps {
  entries: readonly JournalEntry[]
  selection: ReturnType<typeof useBatchSelection<JournalEntry>>
  /** Whether something is under way with this voucher. */
  isBusy: (id: string) => boolean
  onAction: (action: VoucherAct, entry: JournalEntry) => void
  /** Tells which rows are in view, so that only their pages are kept fresh. */
  onRowsShown: (first: number, last: number) => void
}

/** The next step of a voucher's way stands first; what leads aside is quieter and keeps its own column. */
const steps: { action: VoucherAction; label: string }[] = [
  { action: 'submit', label: '提交' },
  { action: 'approve', label: '通过' },
  { action: 'post', label: '过账' },
]
const asides: { action: VoucherAction; label: string }[] = [
  { action: 'reject', label: '拒绝' },
  { action: 'edit', label: '编辑' },
]

interface RowActionsProps extends Pick<VouchersProps, 'onAction'> {
  entry: JournalEntry
  permissions: MemberPermissionFlags
  isBusy: boolean
}

export function RowActions({ entry, permissions, isBusy, onAction }: RowActionsProps) {
  const may = (action: VoucherAction) => mayTake(action, permissions, entry)
  const button = ({ action, label }: (typeof steps)[number], place: string, isNext = false) =>
    may(action) && (
      <RowAction
        key={action}
        isNext={isNext}
        className={place}
        disabled={isBusy}
        aria-label={`${label}凭证 ${entry.entry_number}`}
        // The list may have moved up meanwhile: the second click of a double one would meet another voucher.
        onClick={({ detail }) => detail < 2 && onAction(action, entry)}
      >
        {label}
      </RowAction>
    )
  return (
    <div className="flex items-center justify-end mouse:-ml-1.5 mouse:grid mouse:grid-cols-[1fr_1fr_1.5rem] mouse:justify-items-start">
      {steps.map((one) => button(one, 'mouse:row-start-1', true))}
      {asides.map((one) => button(one, 'mouse:col-start-2 mouse:row-start-1'))}
      <DropdownMenu>
        <DropdownMenuTrigger asChild>
          <Button
            type="button"
            size="icon-sm"
            variant="ghost"
            className="size-11 mouse:size-6 text-muted-foreground mouse:col-start-3 mouse:row-start-1"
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
