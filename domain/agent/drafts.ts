import type { DraftVoucher, ReplyFields } from './records.ts'

/** The vouchers that a reply gives, whether it gives one or several. */
export function draftVouchersOf(reply: ReplyFields): DraftVoucher[] {
  const { draft_vouchers: several, draft_entry_id: id, voucher = {}, entries = [] } = reply
  return several ?? (id ? [{ draft_entry_id: id, voucher, entries }] : [])
}
