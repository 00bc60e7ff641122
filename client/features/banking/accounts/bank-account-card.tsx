import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { ClockCountdownIcon } from '@phosphor-icons/react/ClockCountdown'
import type { ReactNode } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { Moment } from '#client/ui/moment.tsx'
import { RowName } from '#client/ui/row-action.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { isOnRowItself } from '#client/ui/table.tsx'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import { formatAccountAmount } from '../bank-data.ts'

export interface BankAccountActs {
  onMatch: (account: BankAccount) => void
  onSync: (account: BankAccount) => void
  /** Shows the account, or its form to those who may change it. */
  onOpen: (account: BankAccount) => void
  onRemove: (account: BankAccount) => void
}

interface BankAccountCardProps extends BankAccountActs {
  account: BankAccount
  /** There are accounts below its ledger account now, so that nothing can be booked there any more. */
  isOutgrown: boolean
}

/** One account in one line, its figures below those of the others. */
export function BankAccountCard({ account, isOutgrown, onMatch, onSync, onOpen, onRemove }: BankAccountCardProps) {
  const isDisabled = !usePermissions().canReconcile
  const { account_name, bank_name, account_number, currency, last_sync_at, unmatched_count } = account
  const isPending = unmatched_count > 0 || !last_sync_at
  const act = (label: string, run: (account: BankAccount) => void) => ({ label, isDisabled, run: () => run(account) })
  return (
    <Card role="region" aria-label={account_name} className="@container">
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the name is the button for it */}
      <div
        className="grid cursor-pointer grid-cols-[minmax(0,1fr)_auto] items-center gap-x-6 gap-y-2 px-table-cell-x py-2.5 hover:bg-muted/50 @min-3xl:grid-cols-[minmax(0,1fr)_auto_7.5rem]"
        onClick={(event) => isOnRowItself(event) && onOpen(account)}
      >
        <div className="min-w-0">
          <h3 className="truncate font-semibold text-base">
            <RowName title={`查看 ${account_name}`} onClick={() => onOpen(account)}>
              {account_name}
            </RowName>
          </h3>
          <p className="truncate text-muted-foreground text-xs" title={`${bank_name} ${account_number}`}>
            {bank_name} <span className="tabular-nums">{account_number}</span>
          </p>
        </div>
        <dl className="order-last col-span-full grid grid-cols-2 gap-x-6 gap-y-2 @min-3xl:order-none @min-3xl:col-span-1 @min-lg:grid-cols-[10rem_10rem_5rem]">
          <Figure name="账户余额">
            <AmountText
              amount={formatAccountAmount(account.current_balance, currency)}
              className="font-semibold text-base"
            />
          </Figure>
          <Figure name="最后同步">
            <span className="inline-flex items-center gap-1">
              <Moment at={last_sync_at} form="time" none="未同步" />
              <SyncMark isPending={isPending} />
            </span>
          </Figure>
          {unmatched_count > 0 && (
            <Figure name="待匹配流水" className="font-medium text-warning">
              {unmatched_count} 笔
            </Figure>
          )}
        </dl>
        <RowActs
          of={account_name}
          next={unmatched_count > 0 && act('自动匹配', onMatch)}
          others={[act('同步', onSync), act('编辑', onOpen), { ...act('删除', onRemove), isRemoval: true }]}
        />
      </div>
      {isOutgrown && (
        <p className="border-t px-table-cell-x py-1.5 text-sm text-warning">
          对应科目已有下级科目，请编辑账户并改选它自己的明细科目。
        </p>
      )}
    </Card>
  )
}

const SyncMark = ({ isPending }: { isPending: boolean }) =>
  isPending ? (
    <ClockCountdownIcon aria-label="待对账" className="size-3.5 text-warning" />
  ) : (
    <CheckCircleIcon aria-label="已同步" className="size-3.5 text-success" />
  )

const Figure = ({ name, className, children }: { name: string; className?: string; children: ReactNode }) => (
  <div className="min-w-0">
    <dt className="text-muted-foreground text-xs">{name}</dt>
    <dd className={cn('flex min-h-6 items-center text-sm tabular-nums', className)}>{children}</dd>
  </div>
)
