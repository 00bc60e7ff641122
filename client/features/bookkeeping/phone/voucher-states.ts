/** What is approved and waits to be posted: `approved` would bring the posted ones too. */
export const VoucherStatusFilters = [
  { value: 'all', label: '全部' },
  { value: 'draft', label: '草稿' },
  { value: 'pending_review', label: '待审核' },
  { value: 'to_post', label: '已审核' },
  { value: 'posted', label: '已过账' },
  { value: 'voided', label: '已作废' },
] as const
