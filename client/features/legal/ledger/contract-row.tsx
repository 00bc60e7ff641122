import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import type { ComponentProps } from 'react'
import { useToday } from '#client/core/today.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { cn } from '#client/ui/cn.ts'
import type { Column } from '#client/ui/data-table.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#client/ui/dropdown-menu.tsx'
import { RowAction, RowName } from '#client/ui/row-action.tsx'
import { ContractStatusLabels, ContractTypeLabels } from '#domain/legal/contracts/catalogues.ts'
import { endHintOf } from '#domain/legal/contracts/ends.ts'
import type { BaselineReview, ContractRow } from '#domain/legal/contracts/records.ts'
import { formatAmount } from '#domain/money.ts'

/** A type that is newer than this client is shown as it comes. */
export const typeLabel = (type: string): string => (ContractTypeLabels as Record<string, string>)[type] ?? type
export const statusLabel = (status: string): string =>
  (ContractStatusLabels as Record<string, string>)[status] ?? status

export const amountOf = ({ amount, currency }: Pick<ContractRow, 'amount' | 'currency'>): string =>
  amount === null ? '-' : formatAmount(amount, currency)

const First = ({ className, ...props }: ComponentProps<'span'>) => (
  <span className={cn('block truncate leading-5', className)} {...props} />
)
const Second = ({ className, ...props }: ComponentProps<'span'>) => (
  <span className={cn('block truncate text-muted-foreground text-xs leading-4', className)} {...props} />
)

const Baseline = ({ status, risk_count: risks = 0 }: BaselineReview) => {
  const text = status === 'done' ? `${risks} 项风险` : status === 'failed' ? '待自动重试' : '分析中'
  return <span className={cn(status === 'done' && risks > 0 && 'text-warning')}>基线审查：{text}</span>
}

const endLooks = { near: 'text-warning', over: 'text-destructive' }

interface EndsProps {
  contract: Pick<ContractRow, 'expiry_date' | 'auto_renewal' | 'status'>
  isInTwoLines?: boolean
}

export function Ends({ contract, isInTwoLines }: EndsProps) {
  const hint = endHintOf(contract, useToday())
  const look = hint ? endLooks[hint.tone] : 'text-muted-foreground'
  if (!contract.expiry_date) return <span className="text-muted-foreground">-</span>
  return (
    <span className={cn('tabular-nums', look)}>
      <span className={cn(isInTwoLines && 'block leading-5')}>{contract.expiry_date}</span>
      {hint && <span className={cn('text-xs', isInTwoLines && 'block leading-4')}> {hint.text}</span>}
    </span>
  )
}

/** Nearly all are in force, so only the others say what they are. */
const Status = ({ status }: Pick<ContractRow, 'status'>) =>
  status !== 'active' && (
    <ToneBadge tone={status === 'expired' ? 'destructive' : 'neutral'}>{statusLabel(status)}</ToneBadge>
  )

const percent = (share: number): string => `${Math.round(share * 100)}%`

function Settled({ progress }: ContractRow) {
  if (!progress || progress.settled === null) return null
  const isLate = (progress.next?.days_late ?? 0) > 0
  return (
    <span className="flex h-5 items-center gap-2">
      <span className="h-1.5 min-w-12 flex-1 overflow-hidden rounded-pill bg-secondary">
        <span
          className={cn('block h-full rounded-pill', isLate ? 'bg-destructive/70' : 'bg-chart-1/60')}
          style={{ width: percent(progress.settled) }}
        />
      </span>
      <span className="w-9 text-right text-muted-foreground text-xs tabular-nums">{percent(progress.settled)}</span>
    </span>
  )
}

function NextPayment({ progress, currency }: ContractRow) {
  if (!progress || progress.settled === null) return <Second>-</Second>
  if (!progress.next) return <Second>已结清</Second>
  const { direction, amount, due_date: due, days_late: late } = progress.next
  const text = `${direction === 'receivable' ? '应收' : '应付'} ${formatAmount(amount, currency)}`
  return late > 0 ? (
    <Second className="text-destructive">
      逾期 {late} 天 · {text}
    </Second>
  ) : (
    <Second>
      {due} {text}
    </Second>
  )
}

export const contractColumns: Column<ContractRow>[] = [
  {
    title: '合同标题',
    value: ({ title }) => title,
    show: (contract) => (
      <span className="block align-middle">
        <First>{contract.title}</First>
        <Second>
          {contract.contract_number && <span className="@max-3xl:hidden">{contract.contract_number}</span>}
          <span className="@3xl:hidden">{contract.party_b}</span>
          {contract.baseline_review && (
            <>
              {contract.contract_number && ' · '}
              <Baseline {...contract.baseline_review} />
            </>
          )}
        </Second>
      </span>
    ),
  },
  {
    title: '类型',
    value: ({ contract_type }) => typeLabel(contract_type),
    isQuiet: true,
    width: 'w-21',
    isWideOnly: true,
  },
  { title: '乙方', value: ({ party_b }) => party_b, width: 'w-50', isWideOnly: true },
  {
    title: '金额',
    value: ({ amount }) => amount ?? '',
    // Each in its own currency.
    show: amountOf,
    isAmount: true,
    width: 'w-32',
  },
  {
    title: '收付进度',
    value: ({ progress }) => (progress?.settled ? percent(progress.settled) : ''),
    show: (contract) => (
      <>
        <Settled {...contract} />
        <NextPayment {...contract} />
      </>
    ),
    width: 'w-48',
    isWideOnly: true,
  },
  {
    title: '到期日',
    value: ({ expiry_date }) => expiry_date ?? '-',
    show: (contract) => <Ends contract={contract} isInTwoLines />,
    width: 'w-27',
  },
  {
    title: '状态',
    value: ({ status }) => statusLabel(status),
    show: (contract) => <Status {...contract} />,
    width: 'w-18',
  },
]

interface RowActionsProps {
  contract: ContractRow
  onOpen: () => void
  /** Without it the person may not. */
  onDelete?: (() => void) | undefined
}

export const ContractRowActions = ({ contract: { title }, onOpen, onDelete }: RowActionsProps) => (
  <DropdownMenu>
    <DropdownMenuTrigger asChild>
      <RowAction icon={DotsThreeIcon} aria-label={`更多操作：${title}`} />
    </DropdownMenuTrigger>
    <DropdownMenuContent align="end">
      <DropdownMenuItem aria-label={`查看合同 ${title}`} onSelect={onOpen}>
        查看
      </DropdownMenuItem>
      {onDelete && (
        <DropdownMenuItem aria-label={`删除合同 ${title}`} className="text-destructive" onSelect={onDelete}>
          删除
        </DropdownMenuItem>
      )}
    </DropdownMenuContent>
  </DropdownMenu>
)

export const ContractCard = ({ contract, onOpen }: { contract: ContractRow; onOpen: () => void }) => (
  <div className="grid gap-1">
    <div className="flex items-baseline justify-between gap-3">
      <RowName className="font-medium" onClick={onOpen}>
        {contract.title}
      </RowName>
      {contract.amount !== null && <AmountText className="font-semibold" amount={amountOf(contract)} />}
    </div>
    <div className="flex items-center justify-between gap-3 text-xs">
      <Second>{contract.party_b}</Second>
      <span className="shrink-0">
        {contract.status === 'active' ? <Ends contract={contract} /> : <Status {...contract} />}
      </span>
    </div>
    {contract.progress && contract.progress.settled !== null && (
      <div className="flex items-center justify-between gap-3">
        <NextPayment {...contract} />
        <div className="w-24 shrink-0">
          <Settled {...contract} />
        </div>
      </div>
    )}
  </div>
)
