import type { MemberPermissionFlags } from '#client/core/workspace/permissions.ts'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { isEditable, type VoucherStatus } from '#domain/bookkeeping/vouchers.ts'

type Flags = Pick<MemberPermissionFlags, 'canEdit' | 'canDelete' | 'canApprove' | 'canPost'>

const gates = {
  submit: ({ canEdit }, status) => canEdit && status === 'draft',
  approve: ({ canApprove }, status) => canApprove && status === 'pending_review',
  reject: ({ canApprove }, status) => canApprove && status === 'pending_review',
  post: ({ canPost }, status) => canPost && status === 'approved',
  unpost: ({ canPost }, status) => canPost && status === 'posted',
  reverse: ({ canPost }, status) => canPost && status === 'posted',
  edit: ({ canEdit }, status) => canEdit && isEditable(status),
  remove: ({ canDelete }, status) => canDelete && isEditable(status),
} satisfies Record<string, (flags: Flags, status: VoucherStatus) => boolean>
export type VoucherAction = keyof typeof gates

/** Whether a member may do this with the voucher as it stands. */
export const mayTake = (
  action: VoucherAction,
  flags: Flags,
  voucher: Pick<JournalEntry, 'status' | 'voucher_type' | 'is_reversed' | 'is_fixed' | 'reverses_entry_id'>,
): boolean => !isRefused(action, voucher) && gates[action](flags, voucher.status)

/** What the service would refuse to everybody. */
function isRefused(action: VoucherAction, voucher: Parameters<typeof mayTake>[2]): boolean {
  // A transfer of profit is made again instead.
  const isKept = voucher.voucher_type === 'closing' || voucher.is_fixed
  if (action === 'edit') return isKept
  if (action === 'unpost') return isKept || voucher.is_reversed
  return action === 'reverse' && voucher.is_fixed && voucher.reverses_entry_id !== null
}
