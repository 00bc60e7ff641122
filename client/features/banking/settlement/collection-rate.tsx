import type { ComponentProps } from 'react'
import { Badge } from '#client/ui/badge.tsx'
import type { CustomerReconciliationRow } from '#domain/banking/settlement/api.ts'
import { isAbnormalRate, isLowRate } from '#domain/banking/settlement/customers.ts'
import { absolute, toCents } from '#domain/money.ts'

type Look = ComponentProps<typeof Badge>['variant']

export const formatRate = (rate: number | null): string => (rate === null ? '-' : `${rate.toFixed(1)}%`)

const lookOf = (rate: number): Look => (isAbnormalRate(rate) ? 'warning' : isLowRate(rate) ? 'destructive' : 'default')

export const CollectionRateBadge = ({ rate }: { rate: number | null }) => (
  <Badge variant={rate === null ? 'secondary' : lookOf(rate)}>{formatRate(rate)}</Badge>
)

/** Red invoices that cancel the blue ones come first, then what is paid, and only then how much of it. */
export function customerReconciliationStatus({ net, unpaid, rate }: CustomerReconciliationRow): {
  label: string
  variant: Look
} {
  const known = rate ?? 0
  if (absolute(toCents(net)) < 1n) return { label: '完全冲红', variant: 'secondary' }
  if (toCents(unpaid) === 0n) return { label: '已收款', variant: 'default' }
  if (isAbnormalRate(known)) return { label: '异常', variant: 'warning' }
  if (isLowRate(known)) return { label: '欠款', variant: 'destructive' }
  return { label: '部分收款', variant: 'default' }
}
