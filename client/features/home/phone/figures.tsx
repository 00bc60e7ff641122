import { ArrowDownIcon } from '@phosphor-icons/react/ArrowDown'
import { ArrowUpIcon } from '@phosphor-icons/react/ArrowUp'
import { Link } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { cashLabelOf, type HomeFigures } from '#domain/dashboard/cash.ts'
import { monthNumberOf } from '#domain/dates.ts'
import { formatAmount, formatCompactAmount, toCents } from '#domain/money.ts'

interface FiguresProps {
  kpis: HomeFigures | undefined
  isPending: boolean
}

interface FigureProps {
  amount: string | undefined
  isPending: boolean
  write: (amount: string) => string
  className?: string | undefined
}

/** Longer figures are written smaller, so that each stays whole in its half of the screen. */
const longestAtFullSize = 14

/** What couldn't be read isn't zero. */
function Figure({ amount, isPending, write, className }: FigureProps) {
  if (amount !== undefined) {
    const text = write(amount)
    return <AmountText amount={text} className={cn(text.length > longestAtFullSize && 'text-sm', className)} />
  }
  return isPending ? <Skeleton className="my-1 h-5 w-20" /> : <span className="text-muted-foreground">—</span>
}

/** What came in, what of it was spent, and what is left: the bar says it before the figures are read. */
export function MonthCard({ kpis, isPending }: FiguresProps) {
  const currency = useBookCurrency()
  const month = monthNumberOf(useToday())
  const balance = kpis?.profit.net
  const isLoss = balance !== undefined && toCents(balance) < 0n
  const [income, spending] = [kpis?.revenue.current, kpis?.expenses.current].map((amount) =>
    Math.max(0, Number(toCents(amount ?? '0'))),
  ) as [number, number]
  const share = (Math.min(income, spending) / Math.max(income, spending, 1)) * 100
  const column = (name: string, amount: string | undefined, dot: string, look?: string) => (
    <div className="grid gap-0.5">
      <dt className="flex items-center gap-1.5 text-muted-foreground text-xs">
        {name}
        {dot && <span aria-hidden className={cn('size-1.5 rounded-full', dot)} />}
      </dt>
      <dd className="font-semibold text-xl leading-7">
        <Figure
          amount={amount}
          isPending={isPending}
          write={(figure) => formatCompactAmount(figure, currency)}
          className={look}
        />
      </dd>
    </div>
  )
  const rest = isLoss ? 'bg-destructive' : 'bg-success'
  const isGain = balance !== undefined && toCents(balance) > 0n
  const balanceLook = isLoss ? 'text-destructive' : isGain ? 'text-success first-letter:text-success' : ''
  return (
    <Card>
      <div className="flex h-11 items-center justify-between pl-3">
        <h2 className="font-semibold text-base">本月收支概览</h2>
        <Link to="/reports" className="focus-ring flex h-11 items-center rounded-button px-3 text-primary text-sm">
          {month}月 ›
        </Link>
      </div>
      <dl className="grid grid-cols-3 gap-2 px-3">
        {column('收入', kpis?.revenue.current, isLoss ? 'bg-chart-1' : '')}
        {column('支出', kpis?.expenses.current, isLoss ? '' : 'bg-chart-1')}
        {column('结余', balance, rest, balanceLook)}
      </dl>
      <div aria-hidden className="mx-3 mt-2 mb-3 flex h-1.5 gap-0.5 overflow-hidden rounded-pill bg-muted">
        {income + spending > 0 && (
          <>
            <span className="bg-chart-1" style={{ width: `${share}%` }} />
            <span className={cn('flex-1', rest)} />
          </>
        )}
      </div>
    </Card>
  )
}

function Change({ percent }: { percent: number }) {
  const ChangeIcon = percent > 0 ? ArrowUpIcon : ArrowDownIcon
  return (
    <span className={cn('inline-flex items-center gap-0.5', percent > 0 ? 'text-success' : 'text-destructive')}>
      <ChangeIcon aria-hidden className="size-3" />
      {percent > 0 && '+'}
      {Math.abs(percent) < 1000 ? `${percent.toFixed(1)}%` : `${percent < 0 ? '-' : ''}999%以上`}
    </span>
  )
}

export function KeyFigures({ kpis, isPending }: FiguresProps) {
  const currency = useBookCurrency()
  const margin = kpis?.profit.margin_percent ?? 0
  const figures = [
    { name: cashLabelOf(kpis), amount: kpis?.cash.balance, change: kpis?.cash.change_percent, to: '/ledger' },
    { name: '本月营收', amount: kpis?.revenue.current, change: kpis?.revenue.change_percent, to: '/reports' },
    { name: '本月支出', amount: kpis?.expenses.current, to: '/reports' },
    {
      name: '毛利润',
      amount: kpis?.profit.gross,
      note: margin > 0 && `利润率 ${margin.toFixed(1)}%`,
      to: '/reports',
    },
  ]
  return (
    <Card className="grid grid-cols-[repeat(auto-fit,minmax(max(10rem,34%),1fr))] gap-px bg-border">
      {figures.map(({ name, amount, change, note, to }) => (
        <Link
          key={name}
          to={to}
          aria-label={`查看${name}`}
          className="focus-ring grid content-center gap-0.5 bg-card px-3 py-2.5 -outline-offset-2 active:bg-accent"
        >
          <span className="flex items-center justify-between gap-1 text-muted-foreground text-xs tabular-nums">
            <span>{name}</span>
            {change ? <Change percent={change} /> : note && <span>{note}</span>}
          </span>
          <span className="font-semibold text-lg">
            <Figure amount={amount} isPending={isPending} write={(figure) => formatAmount(figure, currency)} />
          </span>
        </Link>
      ))}
    </Card>
  )
}
