import { ArrowDownLeftIcon } from '@phosphor-icons/react/ArrowDownLeft'
import { ArrowUpRightIcon } from '@phosphor-icons/react/ArrowUpRight'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { Link } from 'react-router'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { Skeleton } from '#client/ui/skeleton.tsx'
import type { JournalEntry, JournalEntryList } from '#domain/bookkeeping/api.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import { SectionHead } from './section-head.tsx'

interface RecentVouchersProps {
  vouchers: { data: JournalEntryList | undefined; isPending: boolean }
}

export const RecentVouchers = ({ vouchers: { data, isPending } }: RecentVouchersProps) => (
  <Card>
    <SectionHead title="最近凭证" />
    {isPending && <Skeleton className="m-3 h-40" />}
    {data?.entries.length === 0 && <p className="py-6 text-center text-muted-foreground text-sm">暂无凭证记录</p>}
    <ul className="divide-y">
      {data?.entries.map((voucher) => (
        <li key={voucher.id}>
          <RecentVoucherItem voucher={voucher} />
        </li>
      ))}
    </ul>
    <Link
      to="/journal-entries"
      className="focus-ring flex h-12 items-center justify-center border-t text-primary text-sm -outline-offset-2"
    >
      查看全部
    </Link>
  </Card>
)

/** Every voucher balances: what it did to cash and deposits tells whether money came or went. */
function RecentVoucherItem({ voucher }: { voucher: JournalEntry }) {
  const { id, description, lines, entry_number, entry_date, cash_effect, total_debit } = voucher
  const currency = useBookCurrency()
  const cents = toCents(cash_effect)
  const isIncoming = cents > 0n
  const WayIcon = cents === 0n ? ReceiptIcon : isIncoming ? ArrowDownLeftIcon : ArrowUpRightIcon
  return (
    <Link
      to={`/journal-entries?id=${id}`}
      className="focus-ring flex h-15 items-center gap-3 px-3 -outline-offset-2 active:bg-accent"
    >
      <span
        className={cn(
          'flex size-8 shrink-0 items-center justify-center rounded-full',
          isIncoming ? 'bg-success/10 text-success' : 'bg-muted text-muted-foreground',
        )}
      >
        <WayIcon aria-hidden className="size-4" />
      </span>
      <span className="min-w-0 flex-1">
        <span className="block truncate text-base">{description || '未命名凭证'}</span>
        <span className="block truncate text-muted-foreground text-xs tabular-nums">
          {lines[0]?.account.name ?? entry_number} · {entry_date.slice(5)}
        </span>
      </span>
      <span
        className={cn(
          'shrink-0 font-medium text-base tabular-nums',
          isIncoming && 'text-success',
          cents === 0n && 'font-normal text-muted-foreground',
        )}
      >
        {isIncoming && '+'}
        {formatAmount(cents === 0n ? total_debit : cash_effect, currency)}
      </span>
    </Link>
  )
}
