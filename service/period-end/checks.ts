/*
 * Four checks that tell what is doubtful before a period is closed. A check has a count, read from
 * the database for the days of the period, and a sentence that puts this count into words, with
 * zero as the good case. None of them has the severity of a blocker.
 */
import { and, between, eq, isNull, sql } from 'drizzle-orm'
import { standsOnWrongSide } from '#domain/ledgers/books.ts'
import { vouchers } from '../bookkeeping/tables.ts'
import { accountSums } from '../ledgers/index.ts'
import { closeCheck } from '../period/index.ts'
import { duplicateVouchers } from './duplicates.ts'
import { leftOn } from './transfer.ts'

export const profitTransferred = closeCheck({
  key: 'profit_transferred',
  severity: 'warning',
  task: 'profit-transfer',
  count: async (db, { endDate }) => (await leftOn(db, endDate)).length,
  sentence: (count) => (count === 0 ? '损益已全部结转' : `还有 ${count} 个损益科目未结转，请执行“损益结转”`),
})

export const duplicates = closeCheck({
  key: 'duplicate_vouchers',
  severity: 'warning',
  // One row is enough here: the number of groups is counted over all of them before the limit
  // cuts, and stands on that row.
  count: async (db, { startDate, endDate }) => (await duplicateVouchers(db, startDate, endDate, 1)).groups,
  sentence: (count) =>
    count === 0 ? '没有发现重复凭证' : `有 ${count} 组凭证看起来重复，请到“账务核对”逐组确认，重复的请红冲`,
})

export const balanceSides = closeCheck({
  key: 'balance_sides',
  severity: 'warning',
  // No start is given, so balances count everything up to the last day, not just what the period
  // brought.
  count: async (db, { endDate }) => (await accountSums(db, { end: endDate })).filter(standsOnWrongSide).length,
  sentence: (count) =>
    count === 0 ? '科目余额方向正常' : `有 ${count} 个科目的余额在相反方向，请到“账务核对”查看明细`,
})

/**
 * Their papers are kept outside the books, so this only reminds. What was written for a record, an invoice or a bank line
 * is proven by that, and a reversal by what it takes back.
 */
export const missingEvidence = closeCheck({
  key: 'missing_evidence',
  severity: 'info',
  // All conditions must hold together: a single attachment, origin, bank line, reversed voucher or
  // invoice link takes a voucher out of the count. Both end days belong to the range.
  count: (db, { startDate, endDate }) =>
    db.$count(
      vouchers,
      and(
        between(vouchers.entryDate, startDate, endDate),
        eq(vouchers.status, 'posted'),
        eq(vouchers.voucherType, 'general'),
        eq(vouchers.attachmentCount, 0),
        eq(vouchers.attachmentUrls, []),
        isNull(vouchers.originId),
        isNull(vouchers.bankTransactionId),
        isNull(vouchers.reversesEntryId),
        sql`not exists (select from invoice_entry_links link
          where link.workspace_id = journal_entries.workspace_id and link.entry_id = journal_entries.id)`,
      ),
    ),
  sentence: (count) =>
    count === 0 ? '已过账凭证均有附件或单据' : `有 ${count} 张已过账凭证在系统中没有单据，请妥善保管其原始凭证`,
})
