import { KeyboardIcon } from '@phosphor-icons/react/Keyboard'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { cn } from '#client/ui/cn.ts'
import { AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import {
  type VoucherSource,
  VoucherSourceBadges,
  type VoucherStatus,
  VoucherStatusBadges,
} from '#domain/bookkeeping/vouchers.ts'

const tones = {
  neutral: 'bg-muted text-muted-foreground',
  warning: 'bg-warning/10 text-warning',
  success: 'bg-success/10 text-success',
  info: 'bg-info/10 text-info',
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

export function VoucherSourceBadge({ source }: { source: VoucherSource | null }) {
  const known = source && VoucherSourceBadges[source]
  if (!known) return <span className="text-muted-foreground">-</span>
  const Icon = known.byAi ? SparkleIcon : KeyboardIcon
  return (
    <span className="inline-flex items-center gap-1 whitespace-nowrap text-muted-foreground" title={known.label}>
      <Icon aria-hidden className="size-3.5 shrink-0" />
      <span className="max-lg:sr-only">
        {known.label}
        {known.byAi && ' · '}
      </span>
      {known.byAi && AI_GENERATED_LABEL}
    </span>
  )
}
