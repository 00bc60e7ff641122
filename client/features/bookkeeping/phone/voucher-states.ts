import { VoucherStatusLabels as labels } from '#domain/bookkeeping/vouchers.ts'

/** What is approved and waits to be posted: `approved` would bring the posted ones too. */
export const VoucherStatusFilters = [
  { value: 'all', label: '全部' },
  { value: 'draft', label: labels.draft },
  { value: 'pending_review', label: labels.pending_review },
  { value: 'to_post', label: labels.approved },
  { value: 'posted', label: labels.posted },
  { value: 'voided', label: labels.voided },
] as const
