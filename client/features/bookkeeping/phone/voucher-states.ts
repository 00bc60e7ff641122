import type { Tone } from '#client/ui/badge.tsx'
import type { VoucherStatus } from '#domain/bookkeeping/vouchers.ts'

interface VoucherState {
  label: string
  tone?: Tone
}

/** What phones call a voucher's state; only what asks for something has a colour. */
const VoucherStatusLabels: Readonly<Record<VoucherStatus, VoucherState>> = {
  draft: { label: '草稿', tone: 'neutral' },
  pending_review: { label: '待审核', tone: 'warning' },
  approved: { label: '已审核', tone: 'info' },
  posted: { label: '已过账' },
  rejected: { label: '已驳回', tone: 'destructive' },
  voided: { label: '已冲销' },
}

export const voucherStateOf = (status: VoucherStatus): VoucherState =>
  VoucherStatusLabels[status] ?? { label: status, tone: 'neutral' }

/** What is approved and waits to be posted: `approved` would bring the posted ones too. */
export const VoucherStatusFilters = [
  { value: 'all', label: '全部' },
  { value: 'draft', label: '草稿' },
  { value: 'pending_review', label: '待审核' },
  { value: 'to_post', label: '已审核' },
  { value: 'posted', label: '已过账' },
  { value: 'voided', label: '已冲销' },
] as const
