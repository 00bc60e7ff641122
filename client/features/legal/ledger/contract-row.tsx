/*
 * Turns one contract into table cells and into a card for narrow screens, built from the same
 * small parts. The columns pair a plain value with what is drawn, and the parts behind them tell
 * progress that is unknown from progress of zero. The next step of a row is chosen here as well:
 * the tab hands in callbacks for editing and collecting, and the contract's state decides which of
 * them, if any, becomes a button.
 */
import { useToday } from '#client/core/today.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { cn } from '#client/ui/cn.ts'
import type { Column } from '#client/ui/data-table.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { RowName } from '#client/ui/row-action.tsx'
import { type RowAct, RowActs } from '#client/ui/row-acts.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { ContractStatusLabels, ContractTypeLabels } from '#domain/legal/contracts/catalogues.ts'
import { endHintOf } from '#domain/legal/contracts/ends.ts'
import type { BaselineReview, ContractRow } from '#domain/legal/contracts/records.ts'
import { formatAmount, wholePercent } from '#domain/money.ts'
import { labelOf } from '#domain/options.ts'

export const typeLabel = (type: string): string => labelOf(ContractTypeLabels, type)
export const statusLabel = (status: string): string => labelOf(ContractStatusLabels, status)

/**
 * An amount of null is unknown and gives a dash; `'0.00'` is not null and is formatted.
 * `'10000.00'` in USD becomes `US$10,000.00`.
 */
export const amountOf = ({ amount, currency }: Pick<ContractRow, 'amount' | 'currency'>): string =>
  amount === null ? '-' : formatAmount(amount, currency)

/**
 * A status other than `done` and `failed` reads as still running. The count defaults to 0 when it
 * is missing, and matters only once the review is done.
 */
const Baseline = ({ status, risk_count: risks = 0 }: BaselineReview) => {
  const text = status === 'done' ? `${risks} 项风险` : status === 'failed' ? '待自动重试' : '分析中'
  return <span className={cn(status === 'done' && risks > 0 && 'text-warning')}>基线审查：{text}</span>
}

/**
 * Keyed by the tone of `endHintOf`. The day and the hint look up the same table with the same
 * date, so their colours agree.
 */
const endLooks = { near: 'text-warning', over: 'text-destructive' }

type Ending = Pick<ContractRow, 'expiry_date' | 'auto_renewal' | 'status'>

/** When a contract ends, in the colour of what that asks for. */
export function EndDay({ contract }: { contract: Ending }) {
  const hint = endHintOf(contract, useToday())
  return (
    <Moment at={contract.expiry_date} form="day" className={hint ? endLooks[hint.tone] : 'text-muted-foreground'} />
  )
}

export function EndHint({ contract }: { contract: Ending }) {
  const hint = endHintOf(contract, useToday())
  return hint && <span className={cn('text-xs', endLooks[hint.tone])}>{hint.text}</span>
}

/** Nearly all are in force, so only the others say what they are. */
const Status = ({ status }: Pick<ContractRow, 'status'>) =>
  status !== 'active' && <StateBadge>{statusLabel(status)}</StateBadge>

function Settled({ progress }: ContractRow) {
  // Unknown progress gets a dash. A share of 0 passes this test and draws an empty bar.
  if (!progress || progress.settled === null) return <span className="text-muted-foreground">-</span>
  const isLate = (progress.next?.days_late ?? 0) > 0
  // The same text is the label and the CSS width of the bar, so `wholePercent` has to return
  // something that CSS accepts as a percentage.
  return (
    <span className="flex h-5 items-center gap-2">
      <span className="h-1.5 min-w-12 flex-1 overflow-hidden rounded-pill bg-secondary">
        <span
          className={cn('block h-full rounded-pill', isLate ? 'bg-destructive/70' : 'bg-chart-1/60')}
          style={{ width: wholePercent(progress.settled) }}
        />
      </span>
      <span className="w-9 text-right text-muted-foreground text-xs tabular-nums">
        {wholePercent(progress.settled)}
      </span>
    </span>
  )
}

function NextPayment({ progress, currency }: ContractRow) {
  // Without a next payment the contract counts as settled only if its share is known; otherwise
  // nothing is shown.
  if (!progress?.next) return progress && progress.settled !== null && '已结清'
  const { direction, amount, due_date: due, days_late: late } = progress.next
  const text = `${direction === 'receivable' ? '应收' : '应付'} ${formatAmount(amount, currency)}`
  // For 9.00 receivable and 9 days late this gives 逾期 9 天, then 应收 and the amount. If nothing is
  // late, the due date stands in front instead.
  return late > 0 ? (
    <span className="text-destructive">
      逾期 {late} 天 · {text}
    </span>
  ) : (
    `${due} ${text}`
  )
}

/**
 * The partner's own column is for wide tables only, so in a narrow container the name moves here
 * and the number gives way to it.
 */
const Reference = ({ contract_number: number, party_b: partner, baseline_review: review }: ContractRow) => (
  <>
    {number && <span className="@max-3xl:hidden">{number}</span>}
    <span className="@3xl:hidden">{partner}</span>
    {review && (
      <>
        {number && ' · '}
        <Baseline {...review} />
      </>
    )}
  </>
)

export const contractColumns: Column<ContractRow>[] = [
  { title: '合同标题', value: ({ title }) => title, below: (contract) => <Reference {...contract} /> },
  {
    title: '类型',
    value: ({ contract_type }) => typeLabel(contract_type),
    isQuiet: true,
    width: 'w-20',
    isWideOnly: true,
  },
  { title: '乙方', value: ({ party_b }) => party_b, width: 'w-50', isWideOnly: true },
  {
    title: '金额',
    value: ({ amount }) => amount ?? '',
    // Each in its own currency.
    show: amountOf,
    isAmount: true,
    width: 'w-30',
  },
  {
    title: '收付进度',
    // Zero and unknown both give an empty text here, while `show` tells them apart.
    value: ({ progress }) => (progress?.settled ? wholePercent(progress.settled) : ''),
    show: (contract) => <Settled {...contract} />,
    below: (contract) => <NextPayment {...contract} />,
    width: 'w-50',
    isWideOnly: true,
  },
  {
    title: '到期日',
    value: ({ expiry_date }) => expiry_date ?? '-',
    show: (contract) => <EndDay contract={contract} />,
    below: (contract) => <EndHint contract={contract} />,
    width: 'w-27',
  },
  {
    title: '状态',
    value: ({ status }) => statusLabel(status),
    show: (contract) => <Status {...contract} />,
    width: 'w-18',
  },
]

/** Somebody owes us yuan, which letters demand, and should have paid by now. */
const isOwedToUs = ({ currency, progress }: ContractRow) =>
  currency === 'CNY' && progress?.next?.direction === 'receivable' && progress.next.days_late > 0

interface NextStep {
  onEdit?: (() => void) | undefined
  onCollect?: (() => void) | undefined
}

/**
 * A draft can only be edited, even when money is owed on it. Otherwise a letter needs both the
 * debt and the callback: a receivable in CNY 9 days late offers 催款, the same in USD offers
 * nothing.
 */
const nextOf = (contract: ContractRow, { onEdit, onCollect }: NextStep): RowAct | undefined => {
  if (contract.status === 'draft') return onEdit && { label: '编辑', run: onEdit }
  return isOwedToUs(contract) && onCollect ? { label: '催款', run: onCollect } : undefined
}

interface RowActionsProps extends NextStep {
  contract: ContractRow
  onOpen: () => void
  /** Without it the person may not. */
  onDelete?: (() => void) | undefined
}

export const ContractRowActions = ({ contract, onOpen, onDelete, ...next }: RowActionsProps) => (
  <RowActs
    of={contract.title}
    next={nextOf(contract, next)}
    others={[
      { label: '查看', run: onOpen },
      onDelete !== undefined && { label: '删除', run: onDelete, isRemoval: true },
    ]}
  />
)

const quiet = 'min-w-0 truncate text-muted-foreground text-xs'

/**
 * Differs from the table in what it leaves out: no amount instead of a dash, no delete action, and
 * no progress row while the share is unknown, so the dash of `Settled` doesn't occur here. The day
 * of ending gives way to the badge unless the contract is active.
 */
export const ContractCard = ({ contract, onOpen, ...next }: Omit<RowActionsProps, 'onDelete'>) => (
  <div className="grid grid-cols-1 gap-1">
    <div className="flex items-baseline justify-between gap-3">
      <RowName className="font-medium" onClick={onOpen}>
        {contract.title}
      </RowName>
      {contract.amount !== null && <AmountText className="font-semibold" amount={amountOf(contract)} />}
    </div>
    <div className="flex items-center justify-between gap-3 text-xs">
      <span className={quiet}>{contract.party_b}</span>
      <span className="flex shrink-0 items-center gap-1 [&_button]:-my-3">
        <RowActs of={contract.title} next={nextOf(contract, next)} />
        {contract.status === 'active' ? (
          <>
            <EndDay contract={contract} />
            <EndHint contract={contract} />
          </>
        ) : (
          <Status {...contract} />
        )}
      </span>
    </div>
    {contract.progress && contract.progress.settled !== null && (
      <div className="flex items-center justify-between gap-3">
        <span className={quiet}>
          <NextPayment {...contract} />
        </span>
        <div className="w-24 shrink-0">
          <Settled {...contract} />
        </div>
      </div>
    )}
  </div>
)
