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
export function customerReconciliationStatus({ net, unpaid, rate }: CustomerReconciliationRow): {
  label: string
  tone: Tone
} {
  const known = rate ?? 0
  if (absolute(toCents(net)) < 1n) return { label: '完全冲红', tone: 'neutral' }
  if (toCents(unpaid) === 0n) return { label: '已收款', tone: 'success' }
  if (isAbnormalRate(known)) return { label: '异常', tone: 'warning' }
  if (isLowRate(known)) return { label: '欠款', tone: 'destructive' }
  return { label: '部分收款', tone: 'success' }
}
