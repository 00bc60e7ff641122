import { type Tone, ToneBadge } from '#client/ui/badge.tsx'
import type { CustomerReconciliationRow } from '#domain/banking/settlement/api.ts'
import { isAbnormalRate, isLowRate } from '#domain/banking/settlement/customers.ts'
import { absolute, toCents } from '#domain/money.ts'

export const formatRate = (rate: number | null): string => (rate === null ? '-' : `${rate.toFixed(1)}%`)

const toneOf = (rate: number): Tone => (isAbnormalRate(rate) ? 'warning' : isLowRate(rate) ? 'destructive' : 'primary')

export const CollectionRateBadge = ({ rate }: { rate: number | null }) => (
  <ToneBadge tone={rate === null ? 'neutral' : toneOf(rate)}>{formatRate(rate)}</ToneBadge>
)

/** Red invoices that cancel the blue ones come first, then what is paid, and only then how much of it. */
export function customerReconciliationStatus({ net, unpaid, rate }: CustomerReconciliationRow): string {
  const known = rate ?? 0
  if (absolute(toCents(net)) < 1n) return '完全冲红'
  if (toCents(unpaid) === 0n) return '已收款'
  if (isAbnormalRate(known)) return '异常'
  if (isLowRate(known)) return '欠款'
  return '部分收款'
}
