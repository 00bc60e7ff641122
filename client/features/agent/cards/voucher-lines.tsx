import { cn } from '#client/ui/cn.ts'
import type { VoucherLineProposal } from '#domain/agent/conversations/records.ts'
import { formatFigure } from '#domain/money.ts'
import { centsOf } from './build-result-cards.ts'

interface VoucherLinesProps {
  entries: readonly VoucherLineProposal[]
  /** What the whole voucher is for; lines that say the same needn't. */
  about?: string | undefined
  /** Whoever confirms reads every word. */
  isWhole?: boolean
}

/** 借 and 贷 stand before their accounts, the credited ones set in, as on paper. */
export const VoucherLines = ({ entries, about, isWhole = false }: VoucherLinesProps) => (
  <ul className="py-1 text-sm">
    {entries.map(({ account_code: code, account_name: name, description, debit_amount, credit_amount }, place) => {
      const isDebit = debit_amount > 0
      return (
        <li
          // biome-ignore lint/suspicious/noArrayIndexKey: lines have nothing but their place
          key={`${place} ${code}`}
          className={cn('flex min-h-8 items-center gap-3 px-table-cell-x', !isDebit && 'pl-9')}
        >
          <span className="text-muted-foreground text-xs">{isDebit ? '借' : '贷'}</span>
          <span title={name} className={cn('min-w-0 flex-1', isWhole ? 'wrap-anywhere py-1' : 'truncate')}>
            {name && <span className="mr-2 text-muted-foreground tabular-nums">{code}</span>}
            {name || code}
            {description && description !== about && (
              <span className="ml-2 text-muted-foreground text-xs">{description}</span>
            )}
          </span>
          <span className={cn('tabular-nums', isDebit && '@min-lg:mr-41')}>
            {formatFigure(centsOf(debit_amount || credit_amount))}
          </span>
        </li>
      )
    })}
  </ul>
)
