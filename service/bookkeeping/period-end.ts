import { and, asc, between, inArray, ne, sum } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { Db } from '../core/database/database.ts'
import { closeCheck } from '../period/index.ts'
import { voucherCounts, vouchers } from './tables.ts'

/** Vouchers of these days that the books don't count yet. */
export async function countUnposted(db: Db, { startDate, endDate }: { startDate: Day; endDate: Day }): Promise<number> {
  const [left] = await db
    .select({ count: sum(voucherCounts.count).mapWith(Number) })
    .from(voucherCounts)
    .where(
      and(
        between(voucherCounts.entryDate, startDate, endDate),
        inArray(voucherCounts.status, ['draft', 'pending_review', 'approved']),
      ),
    )
  return left?.count ?? 0
}

/** In a closed period they could be neither edited nor posted: they would be lost to the books. */
export const unpostedVouchers = closeCheck({
  key: 'unposted_vouchers',
  severity: 'blocker',
  task: 'voucher-review',
  count: countUnposted,
  sentence: (count) =>
    count === 0 ? '凭证均已审核并过账' : `还有 ${count} 张凭证未过账，请先审核过账，或改到其他期间`,
})

/** The opening voucher stands on the eve of the books and says nothing of its own. */
export async function firstVoucherDay(db: Db): Promise<Day | undefined> {
  const [first] = await db
    .select({ day: vouchers.entryDate })
    .from(vouchers)
    .where(ne(vouchers.voucherType, 'opening'))
    .orderBy(asc(vouchers.entryDate), asc(vouchers.entryNumber))
    .limit(1)
  return first?.day
}
