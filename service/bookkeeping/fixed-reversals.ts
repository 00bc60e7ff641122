import type { Db } from '../core/database/database.ts'
import { whenever } from '../core/events.ts'
import { refuse } from '../core/refusal.ts'
import { type VoucherNews, voucherChanged, voucherReversed, voucherUnposted } from './events.ts'

interface TakenBack {
  /** What the reversal did: "冲销了报销单 BX-202612-0001 的付款". */
  what: string
  /** How the record gets into the books again. */
  instead: string
}

/**
 * Keeps reversals as they are where records followed them: with other amounts they would no longer undo what they take
 * back, and undone they would book the first voucher again, but not its records.
 */
export function fixReversals(takenBackBy: (db: Db, reversedEntryId: string) => Promise<TakenBack | undefined>): void {
  const refuseTo =
    (act: string, advice?: string) =>
    async (db: Db, { entryNumber, reversesEntryId }: VoucherNews) => {
      const found = reversesEntryId ? await takenBackBy(db, reversesEntryId) : undefined
      if (!found) return
      const { what, instead } = found
      throw refuse(409, 'REVERSAL_FIXED', `凭证 ${entryNumber} ${what}，不能${act}；${advice ?? instead}`)
    }
  whenever(voucherChanged, refuseTo('修改', '不需要冲销时请直接删除'))
  whenever(voucherUnposted, refuseTo('反过账'))
  whenever(voucherReversed, refuseTo('再次冲销'))
}
