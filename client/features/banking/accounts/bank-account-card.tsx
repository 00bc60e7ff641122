import { PencilSimpleIcon } from '@phosphor-icons/react/PencilSimple'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { amountLook } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { Moment } from '#client/ui/moment.tsx'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import { formatAccountAmount } from '../bank-data.ts'

/** A button appears only with what it does. */
export interface BankAccountActs {
  onMatch?: (account: BankAccount) => void
  onSync?: (account: BankAccount) => void
  onView?: (account: BankAccount) => void
  onEdit?: (account: BankAccount) => void
  onRemove?: (account: BankAccount) => void
}

interface BankAccountCardProps extends BankAccountActs {
  account: BankAccount
  /** There are accounts below its ledger account now, so that nothing can be booked there any more. */
  isOutgrown: boolean
}

export function BankAccountCard({ account, isOutgrown, ...acts }: BankAccountCardProps) {
  const { canReconcile } = usePermissions()
  const { account_name, bank_name, account_number, currency, last_sync_at, unmatched_count } = account
  const balance = formatAccountAmount(account.current_balance, currency)
  const isPending = unmatched_count > 0 || !last_sync_at
  const { onMatch, onSync, onView, onEdit, onRemove } = acts
  return (
    <Card className="flex h-full flex-col gap-3 p-4">
      <div className="flex items-start justify-between gap-2">
        <div className="min-w-0">
          <h3 className="truncate font-semibold text-base" title={account_name}>
            {account_name}
          </h3>
          <div className="mt-0.5 flex flex-wrap items-center gap-x-2 gap-y-1 text-muted-foreground text-sm">
            {bank_name}
            <span className="tabular-nums">{account_number}</span>
          </div>
        </div>
        <ToneBadge tone={isPending ? 'warning' : 'success'}>{isPending ? '待对账' : '已同步'}</ToneBadge>
      </div>
      <div>
        <p className="text-muted-foreground text-xs">账户余额</p>
        <p className={cn('truncate font-semibold text-xl', amountLook(balance))}>{balance}</p>
      </div>
      <dl className="grid gap-1 text-sm">
        <div className="flex items-center justify-between gap-2">
          <dt className="text-muted-foreground">最后同步</dt>
          <dd>
            <Moment at={last_sync_at} form="plainTime" none="未同步" />
          </dd>
        </div>
        {unmatched_count > 0 && (
          <div className="flex items-center justify-between gap-2 text-warning">
            <dt>待匹配流水</dt>
            <dd>
              <ToneBadge tone="warning">{unmatched_count} 笔</ToneBadge>
            </dd>
          </div>
        )}
      </dl>
      {isOutgrown && <p className="text-sm text-warning">对应科目已有下级科目，请编辑账户并改选它自己的明细科目。</p>}
      <div className="mt-auto flex flex-wrap items-center gap-1.5">
        {onMatch && unmatched_count > 0 && (
          <Button type="button" size="sm" disabled={!canReconcile} onClick={() => onMatch(account)}>
            自动匹配
          </Button>
        )}
        {onSync && (
          <Button type="button" size="sm" variant="outline" disabled={!canReconcile} onClick={() => onSync(account)}>
            同步
          </Button>
        )}
        {onView && (
          <Button type="button" size="sm" variant="outline" onClick={() => onView(account)}>
            查看
          </Button>
        )}
        <span className="-mr-1.5 ml-auto flex">
          {onEdit && (
            <Button
              type="button"
              size="icon-sm"
              variant="ghost"
              title="编辑"
              aria-label={`编辑 ${account_name}`}
              disabled={!canReconcile}
              onClick={() => onEdit(account)}
            >
              <PencilSimpleIcon aria-hidden />
            </Button>
          )}
          {onRemove && (
            <Button
              type="button"
              size="icon-sm"
              variant="ghost"
              title="删除"
              aria-label={`删除 ${account_name}`}
              disabled={!canReconcile}
              onClick={() => onRemove(account)}
            >
              <TrashIcon aria-hidden className="text-destructive" />
            </Button>
          )}
        </span>
      </div>
    </Card>
  )
}
