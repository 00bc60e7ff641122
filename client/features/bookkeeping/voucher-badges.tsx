import { cn } from '#client/ui/cn.ts'
import {
  type VoucherSource,
  VoucherSourceBadges,
  type VoucherStatus,
  VoucherStatusBadges,
} from '#domain/bookkeeping/vouchers.ts'

const tones = {
  neutral: 'bg-muted text-muted-foreground',
  warning: 'bg-warning/15 text-warning',
  success: 'bg-success/15 text-success',
  info: 'bg-info/15 text-info',
  destructive: 'bg-destructive/10 text-destructive',
}

export function VoucherStatusBadge({ status }: { status: VoucherStatus }) {
  const { label, tone } = VoucherStatusBadges[status] ?? VoucherStatusBadges.draft
  return (
    <span
      className={cn(
        'inline-flex whitespace-nowrap rounded-pill px-badge-x py-badge-y font-medium text-xs',
        tones[tone],
      )}
    >
      {label}
    </span>
  )
}

export const sourceLabel = (source: VoucherSource): string => VoucherSourceBadges[source]?.label ?? '-'
