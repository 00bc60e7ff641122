import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import type { MatchCandidate } from '#domain/banking/matching/api.ts'
import { formatBankAmount } from '../bank-data.ts'

export function LineCard({ line }: { line: BankTransaction }) {
  const currency = useBookCurrency()
  const isPaid = line.transaction_type === 'debit'
  return (
    <>
      <span className="grid min-w-0 flex-1 gap-0.5">
        <span className="flex items-center gap-2">
          <ToneBadge tone={isPaid ? 'destructive' : 'primary'}>{isPaid ? '借' : '贷'}</ToneBadge>
          <span className="text-muted-foreground text-sm tabular-nums">{line.transaction_date.slice(0, 10)}</span>
        </span>
        <span className="truncate" title={line.description}>
          {line.description}
        </span>
        {line.counterparty && (
          <span className="truncate text-muted-foreground text-xs">交易对手: {line.counterparty}</span>
        )}
      </span>
      <span className="shrink-0 font-medium tabular-nums">
        {formatBankAmount(line.amount, line.currency || currency)}
      </span>
    </>
  )
}

export function VoucherCard({ entry }: { entry: MatchCandidate }) {
  const currency = useBookCurrency()
  return (
    <span className="flex min-w-0 flex-1 items-center gap-x-3 gap-y-0.5 max-sm:flex-wrap">
      <span className="grid min-w-0 flex-1 gap-0.5 max-sm:basis-full">
        <span className="flex items-center gap-2">
          <ToneBadge>{entry.entry_number}</ToneBadge>
          <span className="text-muted-foreground text-sm tabular-nums">{entry.entry_date}</span>
        </span>
        <span className="truncate" title={entry.description}>
          {entry.description}
        </span>
      </span>
      <span className="flex shrink-0 gap-x-4 gap-y-0.5 text-right text-sm tabular-nums max-sm:basis-full sm:flex-col">
        <span>借: {formatBankAmount(entry.total_debit, currency)}</span>
        <span>贷: {formatBankAmount(entry.total_credit, currency)}</span>
      </span>
    </span>
  )
}
