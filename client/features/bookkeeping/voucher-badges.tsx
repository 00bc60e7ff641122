import { StateBadge } from '#client/ui/state-badge.tsx'
import { AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import {
  type VoucherSource,
  VoucherSourceBadges,
  type VoucherStatus,
  VoucherStatusLabels,
} from '#domain/bookkeeping/vouchers.ts'
import { labelOf } from '#domain/options.ts'

export const VoucherStatusBadge = ({ status }: { status: VoucherStatus }) => (
  <StateBadge>{labelOf(VoucherStatusLabels, status)}</StateBadge>
)

/** Nearly every voucher is typed by hand, so only what a model has written stands out. */
export function VoucherSourceBadge({ source }: { source: VoucherSource | null }) {
  const known = source && VoucherSourceBadges[source]
  if (!known) return <span className="text-muted-foreground">-</span>
  return (
    <span className="whitespace-nowrap text-muted-foreground text-xs" title={known.label}>
      {known.byAi ? (
        <>
          <span className="max-lg:sr-only">{known.label} · </span>
          <span className="text-foreground">{AI_GENERATED_LABEL}</span>
        </>
      ) : (
        known.label
      )}
    </span>
  )
}
