import { happening } from '../core/events.ts'
import type { vouchers } from './tables.ts'

/** What other areas learn of a voucher. */
export interface VoucherNews {
  workspaceId: string
  entryId: string
  entryNumber: string
  bankTransactionId: string | null
  /** The voucher that this one takes back. */
  reversesEntryId: string | null
  userId: string
  now: Date
}

type Told = Pick<
  typeof vouchers.$inferSelect,
  'workspaceId' | 'id' | 'entryNumber' | 'bankTransactionId' | 'reversesEntryId'
>

export const newsOf = (
  { workspaceId, id: entryId, entryNumber, bankTransactionId, reversesEntryId }: Told,
  userId: string,
  now: Date,
): VoucherNews => ({ workspaceId, entryId, entryNumber, bankTransactionId, reversesEntryId, userId, now })

interface Proposed {
  workspaceId: string
  userId: string
  vouchers: readonly { description: string; lines: readonly { account_id: string; account_code: string }[] }[]
  /** What those who answer have to say of them, for the person who confirms. */
  remarks: string[]
}
export const vouchersProposed = happening<Proposed>()
/** Whoever knows notes which of these accounts hold money in another currency than that of the books. */
export const moneyNamed = happening<{ accountIds: readonly string[]; foreign: Set<string> }>()
export const voucherCreated = happening<VoucherNews & { invoiceId: string | undefined; isPosted: boolean }>()
/** Its lines are new ones: what was written on the old ones has to be written again. */
export const voucherChanged = happening<VoucherNews>()
/** Told first, for areas that have rows to lock: posting holds the sums of the books, for which others may wait. */
export const voucherComesToBooks = happening<VoucherNews>()
export const voucherPosted = happening<VoucherNews>()
export const voucherUnposted = happening<VoucherNews>()
export const voucherReversed = happening<VoucherNews & { reversalId: string }>()
/** Told before the voucher goes, so that an area whose record points at it can refuse. */
export const voucherDeleted = happening<VoucherNews>()
