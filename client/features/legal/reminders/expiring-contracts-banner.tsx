/*
 * Shows one line of status about contracts nearing their end, read with the span of days as the
 * query. Contracts that end within a week take over both the wording and the colour, and otherwise
 * the line gives the total for the whole span. A caller that passes onViewAll also gets a button
 * beside the text.
 */
import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { useRead } from '#client/core/query/use-read.ts'
import { cn } from '#client/ui/cn.ts'
import { contractsApi } from '#domain/legal/contracts/api.ts'

interface ExpiringContractsBannerProps {
  days?: number
  onViewAll?: () => void
  className?: string
}

/** Says how many contracts are about to end, and nothing while there is none. */
export function ExpiringContractsBanner({ days = 30, onViewAll, className }: ExpiringContractsBannerProps) {
  const { data } = useRead('contracts', contractsApi.expiring, { query: { days } })
  // Without data, as before the first answer, nothing is drawn, so the banner never flashes a
  // count of zero.
  if (!data || data.total === 0) return null
  const { total, within_week: urgent, contracts } = data
  // Takes the first contract as it comes, so the word for "nearest" rests on the order of the
  // answer. A total of 3 with none urgent adds the first title, while a total of 1, or any urgent
  // contract, leaves this empty.
  const nearest = urgent === 0 && total > 1 && contracts[0] ? `，最近：${contracts[0].title}` : ''
  return (
    <div
      role="status"
      className={cn('flex min-w-0 items-center gap-1.5', urgent > 0 ? 'text-destructive' : 'text-warning', className)}
    >
      <WarningIcon aria-hidden className="size-icon shrink-0" />
      <span className="truncate">
        {urgent > 0 ? `${urgent} 份合同 7 天内到期` : `${total} 份合同 ${days} 天内到期${nearest}`}
      </span>
      {onViewAll && (
        <button
          type="button"
          className="focus-ring flex shrink-0 items-center rounded-button pl-1 text-primary hover:underline max-md:min-h-11"
          onClick={onViewAll}
        >
          查看全部
          <CaretRightIcon aria-hidden className="size-3" />
        </button>
      )}
    </div>
  )
}
