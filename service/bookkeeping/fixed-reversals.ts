import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import type { VoucherNews } from './events.ts'

interface TakenBack {
  /** What the reversal did: "冲销了报销单 BX-202612-0001 的付款". */
  what: string
  /** How the record gets into the books again. */
  instead: string
}

/** What of an area's records followed a reversal. */
export type TakenBackBy = (db: Db, reversedEntryId: string) => Promise<TakenBack | undefined>

/**
 * Keeps reversals as they are where records followed them: with other amounts they would no longer undo what they take
 * back, and undone they would book the first voucher again, but not its records.
 */
export function fixedReversals(...takenBackBy: readonly TakenBackBy[]) {
  const refuseTo =
    (act: string, advice?: string) =>
    async (db: Db, { entryNumber, reversesEntryId }: VoucherNews): Promise<void> => {
      if (!reversesEntryId) return
      for (const findIn of takenBackBy) {
        const found = await findIn(db, reversesEntryId)
        if (!found) continue
        const { what, instead } = found
        throw refuse(409, 'REVERSAL_FIXED', `凭证 ${entryNumber} ${what}，不能${act}；${advice ?? instead}`)
      }
    }
  return {
    refuseChange: refuseTo('修改', '不需要冲销时请直接删除'),
    refuseUnposting: refuseTo('反过账'),
    refuseReversal: refuseTo('再次冲销'),
  }
}
